// What a view shows of each body: lines, whether something stands before them or not, and surfaces that may do so.
import {
  type Frame,
  place,
  placeAll,
  pointsOf,
  scaled,
  size,
  turn,
  type Vec3,
  within,
} from '../model/vector.ts';
import type { Edge, Placed, SmoothEdge } from './Body.ts';
import { curved } from './curved.ts';
import { foldsSeen, outlinesOf, outsideOf } from './outlines.ts';
import { type Surface, surfaceOf } from './surface.ts';

export type Line = {
  readonly points: readonly Vec3[];
  /** Where it is tested whether something stands before the line, if not in the points themselves. */
  readonly tested?: readonly Vec3[];
  /** Where one face goes over into another without a bend, or one body runs into another, there is no true edge. */
  readonly look: 'edge' | 'smooth' | 'crossing';
};

/** What lies so little behind a surface lies on it: in millimetres of the model, and at most on the sheet. */
const [thin, thick] = [0.002, 0.02];

/** The frame takes the model to the sheet. */
export function shownOf({ body, frame }: Placed, view: Frame): { lines: Line[]; surfaces: Surface[] } {
  const own = within(view, frame);
  const scale = size(view.x);
  /** For directions, which stay as long as they are. */
  const ways = scaled(own, 1 / scale);
  const faces = body.faces.map(({ mesh: { V, N, I }, isRound }) => ({
    isRound,
    mesh: { V: placeAll(own, V), N: placeAll(ways, N), I },
  }));
  const round = faces.filter(({ isRound }) => isRound);
  const outlines = [
    ...round.flatMap(({ mesh }) => outlinesOf(mesh)),
    ...body.folds.flatMap(folds => foldsSeen(folds, own, ways)),
  ];
  return {
    lines: [
      ...body.edges.flatMap(edge => edgeIn(edge, own, ways)),
      ...outlines.map(outline => ({ ...outline, look: 'edge' as const })),
    ],
    surfaces:
      body.kind === 'clear'
        ? []
        : faces.map(face => surfaceOf(face, body.kind, Math.min(thin * scale, thick))),
  };
}

function edgeIn({ points, center, smooth, isCrossing }: Edge, own: Frame, ways: Frame): Line[] {
  const isOutline = smooth && isTurningAway(smooth, ways);
  if (smooth?.isDivided && !isOutline) return [];
  const chords = pointsOf(points).map(point => place(own, point));
  if (isCrossing) return [{ points: chords, look: 'crossing' }];
  const line = curved(chords, center && place(own, center));
  if (!isOutline) return [{ points: line, look: smooth ? 'smooth' : 'edge' }];
  return [{ points: line, tested: outsideOf(line, turn(ways, smooth.first)), look: 'edge' }];
}

/** Whether the viewer sees only one of the faces from the front, or the surface from the side. */
const isTurningAway = ({ normals, isDivided }: SmoothEdge, ways: Frame): boolean =>
  normals.every(sides => {
    const [one, other] = [turn(ways, sides[0])[2], turn(ways, sides[1])[2]];
    return one > 0 !== other > 0 || (!isDivided && Math.abs(one) < 0.002);
  });
