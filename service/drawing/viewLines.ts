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
import type { Edge, Placed } from './Body.ts';
import { curved } from './curved.ts';
import { foldsSeen, outlinesOf } from './outlines.ts';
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
  const towards: Vec3 = [ways.x[2], ways.y[2], ways.z[2]];
  const outlines = round.flatMap(({ mesh }) => outlinesOf(mesh));
  const folds = body.folds.flatMap(side => foldsSeen(side, towards, point => place(own, point)));
  return {
    lines: [
      ...body.edges.map(edge => edgeIn(edge, own, ways)),
      ...outlines.map(outline => ({ ...outline, look: 'edge' as const })),
      ...folds.map(points => ({ points, look: 'edge' as const })),
    ],
    surfaces:
      body.kind === 'clear'
        ? []
        : faces.map(({ mesh }) => surfaceOf(mesh, body.kind, Math.min(thin * scale, thick))),
  };
}

function edgeIn({ points, center, smooth, isCrossing }: Edge, own: Frame, ways: Frame): Line {
  /** Whether the surface turns away from the viewer there. */
  const isOutline = smooth?.every(normal => Math.abs(turn(ways, normal)[2]) < 0.002);
  const chords = pointsOf(points).map(point => place(own, point));
  return {
    points: isCrossing ? chords : curved(chords, center && place(own, center)),
    look: isCrossing ? 'crossing' : smooth && !isOutline ? 'smooth' : 'edge',
  };
}
