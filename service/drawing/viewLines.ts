// What a view shows of each body: lines, whether something stands before them or not, and surfaces that may do so.
import {
  dot,
  type Frame,
  minus,
  place,
  pointAt,
  pointsOf,
  size,
  times,
  turn,
  type Vec3,
  within,
} from '../model/vector.ts';
import type { Body, Edge, Placed } from './Body.ts';
import type { Surface } from './Cover.ts';
import { foldsSeen, outlinesOf } from './outlines.ts';
import { smoothed } from './smoothed.ts';

export type Line = {
  readonly points: readonly Vec3[];
  /** Where one face goes over into another without a bend, or one body runs into another, there is no true edge. */
  readonly look: 'edge' | 'smooth' | 'crossing';
};

/** What lies so little behind a surface lies on it, in millimetres of the model. */
const thin = 0.002;

/** The frame takes the model to the sheet. */
export function shownOf({ body, frame }: Placed, view: Frame): { lines: Line[]; surfaces: Surface[] } {
  const own = within(view, frame);
  const scale = size(view.x);
  /** Turns directions, and leaves them as long as they are. */
  const ways: Frame = {
    x: times(own.x, 1 / scale),
    y: times(own.y, 1 / scale),
    z: times(own.z, 1 / scale),
    origin: [0, 0, 0],
  };
  const faces = body.faces.map(({ mesh, isRound }) => ({
    I: mesh.I,
    isRound,
    points: moved(mesh.V, own),
    normals: moved(mesh.N, ways),
  }));
  const round = faces.filter(({ isRound }) => isRound);
  const towards: Vec3 = [ways.x[2], ways.y[2], ways.z[2]];
  const outlines = round.flatMap(({ I, points, normals }) => outlinesOf(I, points, normals));
  const folds = body.folds.flatMap(side => foldsSeen(side, towards, point => place(own, point)));
  return {
    lines: [
      ...body.edges.map(edge => edgeIn(edge, own, ways)),
      ...outlines.map(points => ({ points: smoothed(points), look: 'edge' as const })),
      ...folds.map(points => ({ points, look: 'edge' as const })),
    ],
    surfaces: body.kind === 'clear' ? [] : faces.map(face => surfaceOf(face, body.kind, thin * scale)),
  };
}

function edgeIn({ points, center, smooth, isCrossing }: Edge, own: Frame, ways: Frame): Line {
  /** In it the surface turns away from the viewer. */
  const isOutline = smooth?.every(normal => Math.abs(turn(ways, normal)[2]) < 0.002);
  const chords = pointsOf(points).map(point => place(own, point));
  return {
    points: isCrossing ? chords : smoothed(chords, center && place(own, center)),
    look: isCrossing ? 'crossing' : smooth && !isOutline ? 'smooth' : 'edge',
  };
}

type Seen = {
  readonly I: ArrayLike<number>;
  readonly points: Float64Array;
  readonly normals: Float64Array;
};

function surfaceOf({ I, points, normals }: Seen, kind: Body['kind'], least: number): Surface {
  const corners = new Float64Array(3 * I.length);
  const errors = new Float64Array(I.length / 3);
  let count = 0;
  for (let at = 0; at < I.length; at += 3) {
    const [a, b, c] = [I[at] as number, I[at + 1] as number, I[at + 2] as number];
    if (kind === 'solid' && !isFront(points, a, b, c)) continue;
    for (const [i, corner] of [a, b, c].entries())
      corners.set(points.subarray(3 * corner, 3 * corner + 3), 9 * count + 3 * i);
    errors[count] =
      least +
      Math.max(bulge(points, normals, a, b), bulge(points, normals, b, c), bulge(points, normals, c, a));
    count += 1;
  }
  return { corners: corners.subarray(0, 9 * count), errors: errors.subarray(0, count) };
}

function isFront(points: Float64Array, a: number, b: number, c: number): boolean {
  const [x, y] = [points[3 * a] as number, points[3 * a + 1] as number];
  const [bx, by] = [(points[3 * b] as number) - x, (points[3 * b + 1] as number) - y];
  const [cx, cy] = [(points[3 * c] as number) - x, (points[3 * c + 1] as number) - y];
  return bx * cy - by * cx > 0;
}

/** Twice as far as the true surface lies from the middle between two corners: it may be curved both ways. */
function bulge(points: Float64Array, normals: Float64Array, a: number, b: number): number {
  const way = minus(pointAt(points, b), pointAt(points, a));
  return Math.abs(dot(way, minus(pointAt(normals, b), pointAt(normals, a)))) / 4;
}

/** Points or directions as the viewer sees them. A large model has a million, so no lists are made for each. */
export function moved(values: ArrayLike<number>, { x, y, z, origin }: Frame): Float64Array {
  const result = new Float64Array(values.length);
  for (let at = 0; at < values.length; at += 3) {
    const [a, b, c] = [values[at] as number, values[at + 1] as number, values[at + 2] as number];
    result[at] = a * x[0] + b * y[0] + c * z[0] + origin[0];
    result[at + 1] = a * x[1] + b * y[1] + c * z[1] + origin[1];
    result[at + 2] = a * x[2] + b * y[2] + c * z[2] + origin[2];
  }
  return result;
}
