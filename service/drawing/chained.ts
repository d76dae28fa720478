import { print, type Vec3 } from '../model/geometry/vector.ts';
import { groupsOf } from './groups.ts';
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

/** Leaves out short lines that hang together with no others: on a rough surface they are no edges. */
export function withoutCrumbs(lines: readonly Vec3[][], least: number): Vec3[][] {
  // Lines hang together, too, where their ends lie behind each other: the side between them leads away from the viewer.
  const spot = ([x, y]: Vec3) => print([x, y, 0]);
  const groups = groupsOf(lines.flatMap(line => line.map(point => [spot(line[0] ?? point), spot(point)])));
  const groupOf = ([start]: readonly Vec3[]) => start && groups.get(spot(start));
  const lengths = new Map<unknown, number>();
  for (const line of lines) lengths.set(groupOf(line), (lengths.get(groupOf(line)) ?? 0) + lengthOf(line));
  // A short closed line may be the rim of a small hole or pin. The very shortest come from triangles that look the wrong way.
  const isRim = (line: readonly Vec3[]) => {
    const [start, end] = [line[0], line.at(-1)].map(point => point && print(point));
    return start === end && lengthOf(line) > 0.3;
  };
  const isEdge = (line: readonly Vec3[]) => isRim(line) || (lengths.get(groupOf(line)) ?? 0) >= least;
  const edges = new Set(lines.filter(isEdge).map(groupOf));
  return lines.filter(line => edges.has(groupOf(line)));
}
