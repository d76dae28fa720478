// Stretches of a path: those that can be seen, and those that are still to be drawn.
import { add, dot, minus, size, times, unit, type Vec3 } from '../model/geometry/vector.ts';

/** From 0 at a path's beginning. Each of its chords counts one: 2.5 is the middle of the third. */
export type Stretch = readonly [from: number, to: number];
export type Path = readonly Vec3[];

export const whole = (path: Path): Stretch => [0, path.length - 1];

/** What the stretches leave of a path. */
export function between(stretches: readonly Stretch[], [start, last]: Stretch): Stretch[] {
  const left: Stretch[] = [];
  let end = start;
  for (const [from, to] of [...stretches, [last, last] as const]) {
    if (from > end + 1e-6) left.push([end, from]);
    end = Math.max(end, to);
  }
  return left;
}

/** Stretches that were found one by one, without their overlaps. */
export function together(stretches: readonly Stretch[], all: Stretch): Stretch[] {
  const sorted = [...stretches].sort((one, other) => one[0] - other[0]);
  return between(between(sorted, all), all);
}

/** Runs beside a path as the viewer sees it, on one of its sides. */
export function shifted(path: Path, distance: number): Vec3[] {
  let out: Vec3 = [0, 0, 0];
  return path.map((point, i) => {
    const [x, y] = minus(path[i + 1] ?? point, path[i - 1] ?? point);
    const across = times(unit([-y, x, 0]), distance);
    // Where the path turns back, its sides stay.
    if (size(across) > 0) out = dot(across, out) < 0 ? times(across, -1) : across;
    return add(point, out);
  });
}

/** Collects what a question about each chord finds out. The answer counts from 0 to 1 along the chord. */
export function alongPath(path: Path, ask: (from: Vec3, to: Vec3) => readonly Stretch[]): Stretch[] {
  const found: [number, number][] = [];
  for (const [i, to] of path.entries()) {
    const from = path[i - 1];
    for (const [start, end] of from ? ask(from, to) : []) {
      const before = found.at(-1);
      if (before && before[1] > i - 1 + start - 1e-6) before[1] = i - 1 + end;
      else found.push([i - 1 + start, i - 1 + end]);
    }
  }
  return found;
}

/**
 * Triangles only come near to a round surface: something may peep out between them, and a line that lies on them may
 * vanish for a moment. Whatever is shorter than `least` is taken for such a fault.
 */
export function mended(path: Path, stretches: readonly Stretch[], least: number): Stretch[] {
  const lengths = lengthsOf(path);
  const length = ([from, to]: Stretch) => reach(lengths, to) - reach(lengths, from);
  const end = path.length - 1;
  const isLasting = (stretch: Stretch, i: number) => {
    const before: Stretch = [stretches[i - 1]?.[1] ?? 0, stretch[0]];
    const after: Stretch = [stretch[1], stretches[i + 1]?.[0] ?? end];
    return length(stretch) >= Math.min(least, Math.max(length(before), length(after)));
  };
  const result: [number, number][] = [];
  for (const [from, to] of stretches.filter(isLasting)) {
    const before = result.at(-1);
    if (before && length([before[1], from]) < least) before[1] = to;
    else result.push([from, to]);
  }
  return result;
}

/** The points of a stretch. */
export const cut = (path: Path, [from, to]: Stretch): Vec3[] => [
  pointOn(path, from),
  ...path.slice(Math.floor(from) + 1, Math.ceil(to)),
  pointOn(path, to),
];

function pointOn(path: Path, at: number): Vec3 {
  const i = Math.min(Math.floor(at), path.length - 2);
  const [from, to] = [path[i] as Vec3, path[i + 1] as Vec3];
  return add(from, times(minus(to, from), at - i));
}

export const lengthOf = (path: Path): number => lengthsOf(path).at(-1) ?? 0;

/** How long the line is up to each of its points. */
function lengthsOf(path: Path): number[] {
  let length = 0;
  return path.map(([x, y], i) => {
    const [beforeX, beforeY] = path[i - 1] ?? [x, y];
    length += Math.hypot(x - beforeX, y - beforeY);
    return length;
  });
}

function reach(lengths: readonly number[], at: number): number {
  const i = Math.floor(at);
  const [here = 0, next = here] = [lengths[i], lengths[i + 1]];
  return here + (next - here) * (at - i);
}
