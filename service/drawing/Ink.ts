// The lines that stand on the sheet already.
import { minus, type Vec3 } from '../model/vector.ts';
import { Cells } from './Cells.ts';
import { alongPath, between, cut, lengthOf, type Path, type Stretch } from './stretches.ts';

type Segment = readonly [Vec3, Vec3];

/** In millimetres: a line that is so near to another one can't be told from it. */
export const same = 0.15;

export class Ink {
  private readonly cells = new Cells<Segment>(2);

  /** Draws what isn't there yet. A dash under a solid line would only make it uneven. */
  draw(path: Path, stretches: readonly Stretch[], distance = same): Path[] {
    const paths = stretches
      .flatMap(stretch =>
        alongPath(path, stretch, (from, to) => between(this.beside([from, to], 0, distance), [0, 1])),
      )
      .map(stretch => cut(path, stretch))
      // An edge that leads away from the viewer would leave a dot.
      .filter(piece => lengthOf(piece) > 0.05);
    for (const chord of paths.flatMap(chordsOf)) this.cells.add(chord.flat(), chord);
    return paths;
  }

  /** What keeps its distance from all that is drawn so far. */
  apart(path: Path, stretches: readonly Stretch[], distance: number): Stretch[] {
    return stretches.flatMap(stretch =>
      alongPath(path, stretch, (from, to) =>
        between(
          this.near([from, to], distance, segment => around([from, to], segment, distance)),
          [0, 1],
        ),
      ),
    );
  }

  /** Whether paths run so near to other lines for the most part. */
  isCrowded(paths: readonly Path[], distance: number): boolean {
    let [all, free] = [0, 0];
    for (const chord of paths.flatMap(chordsOf)) {
      const length = lengthOf(chord);
      all += length;
      for (const [from, to] of between(this.beside(chord, same, distance), [0, 1]))
        free += (to - from) * length;
    }
    return free < all / 2;
  }

  /** Where a line has another one beside it, at least and at most so far away. */
  private beside(line: Segment, least: number, most: number): Stretch[] {
    return this.near(line, most, segment => shared(line, segment, least, most));
  }

  private near(line: Segment, distance: number, look: (segment: Segment) => Stretch | undefined): Stretch[] {
    const found: Stretch[] = [];
    this.cells.find(widened(line, distance), segments => {
      for (const segment of segments) {
        const stretch = look(segment);
        if (stretch) found.push(stretch);
      }
      return false;
    });
    return found.sort((a, b) => a[0] - b[0]);
  }
}

const chordsOf = (path: Path): Segment[] => path.slice(1).map((to, i) => [path[i] ?? to, to] as const);

/** The corners of a strip around a line. */
function widened([from, to]: Segment, width: number): number[] {
  const [x, y] = minus(to, from);
  const share = width / (Math.hypot(x, y) || 1);
  const [outX, outY] = [-y * share, x * share];
  return [from, to, to, from].flatMap(([atX, atY], i) =>
    i < 2 ? [atX + outX, atY + outY, 0] : [atX - outX, atY - outY, 0],
  );
}

function shared(line: Segment, [one, other]: Segment, least: number, most: number): Stretch | undefined {
  const length = lengthOf(line);
  if (length === 0) return undefined;
  const [[x, y], [endX, endY]] = line;
  const [alongX, alongY] = [(endX - x) / length, (endY - y) / length];
  const along = (point: Vec3) => (point[0] - x) * alongX + (point[1] - y) * alongY;
  const away = (point: Vec3) => (point[1] - y) * alongX - (point[0] - x) * alongY;
  const [start, end] = [along(one), along(other)];
  const [from, to] = [Math.max(0, Math.min(start, end)), Math.min(length, Math.max(start, end))];
  if (from >= to) return undefined;
  const beside = away(one);
  const slope = (away(other) - beside) / (end - start);
  // A line that only crosses has another direction.
  if (Math.abs(slope) > 0.3) return undefined;
  const isNear = (at: number) => {
    const distance = Math.abs(beside + slope * (at - start));
    return distance >= least && distance < most;
  };
  return isNear(from) && isNear(to) ? [from / length, to / length] : undefined;
}

/** Where a line runs through the strip around another one. */
function around([a, b]: Segment, [from, to]: Segment, distance: number): Stretch | undefined {
  const length = lengthOf([from, to]);
  if (length === 0) return undefined;
  const [x, y] = [(to[0] - from[0]) / length, (to[1] - from[1]) / length];
  let [start, end] = [0, 1];
  for (const [wayX, wayY, far] of [
    [x, y, length],
    [-y, x, 0],
  ] as const) {
    const [one, other] = [a, b].map(point => (point[0] - from[0]) * wayX + (point[1] - from[1]) * wayY) as [
      number,
      number,
    ];
    const ends = [(-distance - one) / (other - one), (far + distance - one) / (other - one)];
    start = Math.max(start, Math.min(...ends));
    end = Math.min(end, Math.max(...ends));
  }
  return start < end ? [start, end] : undefined;
}
