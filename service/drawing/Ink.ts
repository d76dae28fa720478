// The lines that stand on the sheet already.
import { print, type Vec3 } from '../model/geometry/vector.ts';
import { Cells } from './Cells.ts';
import { alongPath, between, cut, lengthOf, type Path, type Stretch, together } from './stretches.ts';

type Segment = readonly [Vec3, Vec3];
type Chord = { readonly from: Vec3; readonly to: Vec3; readonly path: Path };

/** In millimetres: a line that is nearer to another one can't be told from it. */
export const leastGap = 0.15;

export class Ink {
  private readonly cells = new Cells<Chord>(2);
  private readonly erased = new Set<Path>();

  draw(paths: readonly Path[]): void {
    for (const path of paths)
      for (const [from, to] of chordsOf(path)) this.cells.add([...from, ...to], { from, to, path });
  }

  /** Draws what isn't there yet. A dash under a solid line would only make it uneven. */
  drawNew(paths: readonly Path[]): Path[] {
    const free = this.free(paths, leastGap);
    this.draw(free);
    return free;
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
      const sides = [this.beside(chord, -distance, -leastGap), this.beside(chord, leastGap, distance)];
      const free = sides.flatMap(side => between(side, [0, 1]));
      return together(free, [0, 1]);
    });
    return sum(open) < sum(paths) / 2;
  }

  /** Takes away those paths that have longer ones beside them from end to end, and gives out the others. */
  withoutParts(paths: readonly Path[], distance: number): Path[] {
    return paths.filter(path => {
      const length = lengthOf(path);
      const isLonger = (other: Path) => other !== path && lengthOf(other) > length;
      const free = piecesOf([path], chord =>
        between(this.beside(chord, -distance, distance, isLonger), [0, 1]),
      );
      if (free.length === 0) this.erased.add(path);
      return free.length > 0;
    });
  }

  /** Whether a path that is drawn closes, or ends on other lines on both sides, up to that far from their middle. */
  isJoined(path: Path, distance: number): boolean {
    const [start, end] = [path[0], path.at(-1)];
    if (!start || !end) return false;
    return print(start) === print(end) || [start, end].every(point => this.isMet(point, path, distance));
  }

  private isMet([x, y]: Vec3, own: Path, distance: number): boolean {
    return this.cells.find([x - distance, y - distance, 0, x + distance, y + distance, 0], chords =>
      chords.some(
        ({ from, to, path }) => path !== own && !this.erased.has(path) && awayFrom(x, y, from, to) < distance,
      ),
    );
  }

  /** Where a line has another one beside it, between those distances to its left. */
  private beside(
    [from, to]: Segment,
    least: number,
    most: number,
    counts: (path: Path) => boolean = () => true,
  ): Stretch[] {
    const [wayX, wayY] = [to[0] - from[0], to[1] - from[1]];
    const length = Math.hypot(wayX, wayY);
    if (length === 0) return [];
    const [x, y] = [wayX / length, wayY / length];
    const found: Stretch[] = [];
    this.cells.find(strip(from, to, -y * least, x * least, -y * most, x * most), chords => {
      for (const { from: one, to: other, path } of chords) {
        if (this.erased.has(path)) continue;
        const start = (one[0] - from[0]) * x + (one[1] - from[1]) * y;
        const end = (other[0] - from[0]) * x + (other[1] - from[1]) * y;
        const [first, last] = [Math.max(0, Math.min(start, end)), Math.min(length, Math.max(start, end))];
        if (first >= last) continue;
        const away = (one[1] - from[1]) * x - (one[0] - from[0]) * y;
        const slope = ((other[1] - from[1]) * x - (other[0] - from[0]) * y - away) / (end - start);
        // A line that only crosses has another direction.
        if (Math.abs(slope) > 0.3) continue;
        const [there, farther] = [away + slope * (first - start), away + slope * (last - start)];
        if (Math.min(there, farther) > least && Math.max(there, farther) < most && counts(path))
          found.push([first / length, last / length]);
      }
      return false;
    });
    return found.sort((a, b) => a[0] - b[0]);
  }
}

/** The corners of a strip along a line: between the line shifted one way, and shifted another way. */
const strip = (a: Vec3, b: Vec3, x: number, y: number, toX: number, toY: number): number[] => [
  ...[a[0] + x, a[1] + y, 0, b[0] + x, b[1] + y, 0],
  ...[b[0] + toX, b[1] + toY, 0, a[0] + toX, a[1] + toY, 0],
];

const piecesOf = (paths: readonly Path[], ask: (chord: Segment) => readonly Stretch[]): Path[] =>
  paths.flatMap(path => alongPath(path, (from, to) => ask([from, to])).map(stretch => cut(path, stretch)));

const sum = (paths: readonly Path[]): number => paths.reduce((length, path) => length + lengthOf(path), 0);

const chordsOf = (path: Path): Segment[] => path.slice(1).map((to, i) => [path[i] ?? to, to] as const);

function awayFrom(x: number, y: number, from: Vec3, to: Vec3): number {
  const [wayX, wayY] = [to[0] - from[0], to[1] - from[1]];
  const share = ((x - from[0]) * wayX + (y - from[1]) * wayY) / (wayX ** 2 + wayY ** 2) || 0;
  const nearest = Math.min(Math.max(share, 0), 1);
  return Math.hypot(from[0] + nearest * wayX - x, from[1] + nearest * wayY - y);
}
