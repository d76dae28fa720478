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
import type { Bend, Edge, Placed } from './Body.ts';
import { curved } from './curved.ts';
import { foldsSeen, outlinesOf } from './outlines.ts';
import { type Surface, surfaceOf } from './surface.ts';

export type Line = {
  readonly points: readonly Vec3[];
  /** The surface turns away from the viewer in an outline, bends in an edge, and begins to bend in a smooth line. */
  readonly look: 'outline' | 'edge' | 'smooth' | 'crossing';
  /** From 0 where the surface is seen from the side to 1 where it faces the viewer. */
  readonly facing: number;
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
      ...outlines.map(points => ({ points, look: 'outline' as const, facing: 0 })),
    ],
    surfaces:
      body.kind === 'clear'
        ? []
        : faces.map(face => surfaceOf(face, body.kind, Math.min(thin * scale, thick))),
  };
}

function edgeIn({ points, center, bend, isCrossing }: Edge, own: Frame, ways: Frame): Line[] {
  const heights = (bend?.normals ?? []).map(
    ([one, other]) => [turn(ways, one)[2], turn(ways, other)[2]] as const,
  );
  const look = isCrossing ? 'crossing' : bend ? lookOf(bend.kind, heights) : 'outline';
  if (!look) return [];
  const chords = pointsOf(points).map(point => place(own, point));
  const line = isCrossing ? chords : curved(chords, center && place(own, center));
  return [{ points: line, look, facing: Math.abs(heights[1]?.[0] ?? 0) }];
}

/** The heights are those of the normals of both faces, towards the viewer. */
function lookOf(
  kind: Bend['kind'],
  heights: readonly (readonly [number, number])[],
): Line['look'] | undefined {
  // The viewer sees only one of the faces from the front, or one of them from the side.
  const isOutline = heights.every(
    ([one, other]) =>
      one > 0 !== other > 0 || (kind !== 'divided' && Math.min(Math.abs(one), Math.abs(other)) < 0.002),
  );
  if (isOutline) return 'outline';
  return kind === 'divided' ? undefined : kind === 'sharp' ? 'edge' : 'smooth';
}
