// The lines that stand on the sheet already.
import { minus, type Vec3 } from '../model/vector.ts';
import { Cells } from './Cells.ts';
import { alongPath, between, cut, lengthOf, type Path, type Stretch, together, whole } from './stretches.ts';

type Segment = readonly [Vec3, Vec3];

/** In millimetres: a line that is so near to another one can't be told from it. */
export const same = 0.15;

export class Ink {
  private readonly cells = new Cells<Segment>(2);

  draw(paths: readonly Path[]): void {
    for (const chord of paths.flatMap(chordsOf)) this.cells.add(chord.flat(), chord);
  }

  /** The pieces of paths that have no line beside them within that distance. */
  free(paths: readonly Path[], distance: number): Path[] {
    const free = piecesOf(paths, chord => between(this.beside(chord, -distance, distance), [0, 1]));
    // An edge that leads away from the viewer would leave a dot.
    return free.filter(piece => lengthOf(piece) > 0.05);
  }

  /** Whether paths have a line beside them for the most part. */
  isBeside(paths: readonly Path[], distance: number): boolean {
    return sum(this.free(paths, distance)) < sum(paths) / 2;
  }

  /** Whether paths that are drawn have other lines on both sides for the most part. */
  isBetween(paths: readonly Path[], distance: number): boolean {
    const open = piecesOf(paths, chord => {
      const sides = [this.beside(chord, -distance, -same), this.beside(chord, same, distance)];
      const free = sides.flatMap(side => between(side, [0, 1]));
      return together(free, [0, 1]);
    });
    return sum(open) < sum(paths) / 2;
  }

  /** Where a line has another one beside it, between those distances to its left. */
  private beside(line: Segment, least: number, most: number): Stretch[] {
    const found: Stretch[] = [];
    this.cells.find(widened(line, Math.max(-least, most)), segments => {
      for (const segment of segments) {
        const stretch = shared(line, segment, least, most);
        if (stretch) found.push(stretch);
      }
      return false;
    });
    return found.sort((a, b) => a[0] - b[0]);
  }
}

const piecesOf = (paths: readonly Path[], ask: (chord: Segment) => readonly Stretch[]): Path[] =>
  paths.flatMap(path =>
    alongPath(path, whole(path), (from, to) => ask([from, to])).map(stretch => cut(path, stretch)),
  );

const sum = (paths: readonly Path[]): number => paths.reduce((length, path) => length + lengthOf(path), 0);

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
    const distance = beside + slope * (at - start);
    return distance > least && distance < most;
  };
  return isNear(from) && isNear(to) ? [from / length, to / length] : undefined;
}
