// Where a surface turns away from the viewer it has an outline, though there is no edge.
import type { Triangles } from '../model/mesh.ts';
import {
  add,
  dot,
  type Frame,
  minus,
  place,
  pointAt,
  size,
  times,
  turn,
  unit,
  type Vec3,
} from '../model/vector.ts';
import { chained, type Piece, withoutCrumbs } from './chained.ts';
import { curved } from './curved.ts';
import type { Folds } from './folds.ts';
import { bulge } from './surface.ts';

/** How far outside an outline is tested, in millimetres of the sheet: along edges, and at most on a round face. */
const [beside, farthest] = [0.2, 0.5];

export type Outline = {
  readonly points: readonly Vec3[];
  /** A little outside, where the triangles that only come near to the surface don't hide it. */
  readonly tested: readonly Vec3[];
};

/** Of a round face, with points and normals as the viewer sees them. */
export function outlinesOf({ V: points, N: normals, I }: Triangles): Outline[] {
  /** What is seen exactly from the side counts as the front. */
  const isFront = (corner: number) => (normals[3 * corner + 2] ?? 0) > -1e-6;
  const pieces: Piece[] = [];
  const outward = new Map<Vec3, Vec3>();
  let off = 0.02;
  for (let at = 0; at < I.length; at += 3) {
    const [a, b, c] = [I[at] as number, I[at + 1] as number, I[at + 2] as number];
    const sides = [isFront(a), isFront(b), isFront(c)] as const;
    if (sides[0] === sides[1] && sides[1] === sides[2]) continue;
    /** The corner that lies on a side of its own, and the others. */
    const [alone, one, other] =
      sides[0] === sides[1] ? [c, a, b] : sides[1] === sides[2] ? [a, b, c] : [b, a, c];
    const ends = [one, other].map(next => {
      const { on, out } = turningPoint(points, normals, alone, next);
      outward.set(on, out);
      return on;
    });
    off = Math.max(off, bulge(points, normals, 3 * one, 3 * other));
    pieces.push(ends as [Vec3, Vec3]);
  }
  return chained(pieces).map(chain => {
    const line = curved(chain);
    return {
      points: line,
      tested: shifted(line, times(outward.get(chain[0] as Vec3) ?? [0, 0, 0], Math.min(off, farthest))),
    };
  });
}

/** Runs outside of an edge, beginning in this direction. */
export const outsideOf = (line: readonly Vec3[], [x, y]: Vec3): Vec3[] =>
  shifted(line, times(unit([x, y, 0]), beside));

/** Runs beside the line, beginning with this shift. The line may turn back, but the surface stays on its side. */
function shifted(line: readonly Vec3[], first: Vec3): Vec3[] {
  let out = first;
  return line.map((point, i) => {
    const [x, y] = minus(line[i + 1] ?? point, line[i - 1] ?? point);
    const across = times(unit([-y, x, 0]), size(first));
    if (size(across) > 0) out = dot(across, out) < 0 ? times(across, -1) : across;
    return add(point, out);
  });
}

/** Between two corners of a triangle, but on the true surface, which bulges out from it. */
function turningPoint(points: ArrayLike<number>, normals: ArrayLike<number>, a: number, b: number) {
  const [from, to] = [pointAt(points, a), pointAt(points, b)];
  const [one, other] = [pointAt(normals, a), pointAt(normals, b)];
  const share = one[2] / (one[2] - other[2]) || 0;
  const out = unit(add(times(one, 1 - share), times(other, share)));
  const high = (dot(minus(to, from), minus(other, one)) / 2) * share * (1 - share);
  return { on: add(add(times(from, 1 - share), times(to, share)), times(out, high)), out };
}

/** The edges of loose triangles, and the sides of which the viewer sees only one triangle from the front. */
export function foldsSeen({ points, normals }: Folds, own: Frame, ways: Frame): Outline[] {
  const [edges, outlines]: [Piece[], Piece[]] = [[], []];
  const outward = new Map<Vec3, Vec3>();
  // A triangle that is seen from the side would hide its own far side.
  const isFront = (normal: Vec3) => turn(ways, normal)[2] > 0.001;
  for (let side = 0; side < points.length / 3; side += 2) {
    const [one, other] = [pointAt(normals, side), pointAt(normals, side + 1)];
    const isEdge = size(one) === 0;
    if (!isEdge && isFront(one) === isFront(other)) continue;
    const [from, to] = [place(own, pointAt(points, side)), place(own, pointAt(points, side + 1))];
    // What leads straight away from the viewer would join the near rim of an upright wall to the far one.
    if (Math.hypot(to[0] - from[0], to[1] - from[1]) < 1e-6) continue;
    (isEdge ? edges : outlines).push([from, to]);
    const [x, y] = turn(ways, add(one, other));
    const out = times(unit([x, y, 0]), beside);
    outward.set(from, out).set(to, out);
  }
  return withoutCrumbs([...chained(edges), ...chained(outlines)], 4).map(line => ({
    points: line,
    tested: line.map(point => add(point, outward.get(point) ?? [0, 0, 0])),
  }));
}
