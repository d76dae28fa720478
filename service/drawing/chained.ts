import { print, type Vec3 } from '../model/vector.ts';
import { lengthOf } from './stretches.ts';

export type Piece = readonly [Vec3, Vec3];

/** Puts pieces that follow each other together, as far as they go. */
export function chained(all: readonly Piece[]): Vec3[][] {
  const pieces = all.filter(([from, to]) => print(from) !== print(to));
  const open = new Map<string, Set<Piece>>();
  for (const piece of pieces)
    for (const end of piece) open.set(print(end), (open.get(print(end)) ?? new Set()).add(piece));
  const take = (piece: Piece) => {
    for (const end of piece) open.get(print(end))?.delete(piece);
  };
  const follow = (line: Vec3[]): Vec3[] => {
    for (let end = line.at(-1); end; end = line.at(-1)) {
      const [next] = open.get(print(end)) ?? [];
      if (!next) break;
      take(next);
      line.push(print(next[0]) === print(end) ? next[1] : next[0]);
    }
    return line;
  };
  return pieces.flatMap(piece => {
    if (!open.get(print(piece[0]))?.has(piece)) return [];
    take(piece);
    return [follow(follow([...piece]).reverse())];
  });
}

export type Chain = { readonly points: Vec3[]; readonly isCrumb?: boolean };

/** Crumbs are short lines that lie alone. */
export function withCrumbs(lines: readonly Vec3[][], least: number): Chain[] {
  const met = new Map<string, number>();
  for (const point of lines.flat()) met.set(print(point), (met.get(print(point)) ?? 0) + 1);
  // Both ends of a closed line are the same point.
  const isAlone = (line: Vec3[]) => [line[0], line.at(-1)].every(end => end && met.get(print(end)) === 1);
  return lines.map(points => ({ points, isCrumb: isAlone(points) && lengthOf(points) < least }));
}
