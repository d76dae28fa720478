// Where a surface turns away from the viewer it has an outline, though there is no edge.
import type { Triangles } from '../model/geometry/mesh.ts';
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
} from '../model/geometry/vector.ts';
import { chained, type Piece, withoutCrumbs } from './chained.ts';
import { curved } from './curved.ts';
import type { Folds } from './folds.ts';

/** Of a round face, with points and normals as the viewer sees them. */
export function outlinesOf({ V: points, N: normals, I }: Triangles): Vec3[][] {
  /** What is seen exactly from the side counts as the front. */
  const isFront = (corner: number) => (normals[3 * corner + 2] ?? 0) > -1e-6;
  const pieces: Piece[] = [];
  for (let at = 0; at < I.length; at += 3) {
    const [a, b, c] = [I[at] as number, I[at + 1] as number, I[at + 2] as number];
    const sides = [isFront(a), isFront(b), isFront(c)] as const;
    if (sides[0] === sides[1] && sides[1] === sides[2]) continue;
    /** The corner that lies on a side of its own, and the others. */
    const [alone, one, other] =
      sides[0] === sides[1] ? [c, a, b] : sides[1] === sides[2] ? [a, b, c] : [b, a, c];
    pieces.push([turningPoint(points, normals, alone, one), turningPoint(points, normals, alone, other)]);
  }
  return chained(pieces).map(chain => curved(chain));
}

/** Between two corners of a triangle, but on the true surface, which bulges out from it. */
function turningPoint(points: ArrayLike<number>, normals: ArrayLike<number>, a: number, b: number): Vec3 {
  const [from, to] = [pointAt(points, a), pointAt(points, b)];
  const [one, other] = [pointAt(normals, a), pointAt(normals, b)];
  const share = one[2] / (one[2] - other[2]) || 0;
  const out = unit(add(times(one, 1 - share), times(other, share)));
  const high = (dot(minus(to, from), minus(other, one)) / 2) * share * (1 - share);
  return add(add(times(from, 1 - share), times(to, share)), times(out, high));
}

/** The edges of loose triangles, and the sides of which the viewer sees only one triangle from the front. */
export function foldsSeen({ points, normals }: Folds, own: Frame, ways: Frame): Vec3[][] {
  const [edges, outlines]: [Piece[], Piece[]] = [[], []];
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
  }
  return withoutCrumbs([...chained(edges), ...chained(outlines)], 4);
}
