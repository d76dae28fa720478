// Where a surface turns away from the viewer it has an outline, though there is no edge.
import type { Triangles } from '../model/mesh.ts';
import { add, dot, minus, pointAt, size, times, unit, type Vec3 } from '../model/vector.ts';
import { chained, type Piece, withoutCrumbs } from './chained.ts';
import { curved } from './curved.ts';
import type { Folds } from './folds.ts';
import { bulge } from './surface.ts';

/** How far outside an outline is tested at most, in millimetres of the sheet. */
const farthest = 0.5;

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
export function foldsSeen({ points, normals }: Folds, towards: Vec3, place: (point: Vec3) => Vec3): Vec3[][] {
  const pieces: Piece[] = [];
  for (let side = 0; side < points.length / 3; side += 2) {
    const [one, other] = [dot(pointAt(normals, side), towards), dot(pointAt(normals, side + 1), towards)];
    // A triangle that is seen from the side would hide its own far side.
    if ((one === 0 && other === 0) || one > 0.001 !== other > 0.001)
      pieces.push([place(pointAt(points, side)), place(pointAt(points, side + 1))]);
  }
  return withoutCrumbs(chained(pieces), 4);
}
