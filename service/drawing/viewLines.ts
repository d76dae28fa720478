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
} from '../model/geometry/vector.ts';
import type { Bend, Body, Edge, Placed } from './Body.ts';
import { curved } from './curved.ts';
import { foldsSeen, outlinesOf } from './outlines.ts';
import { lengthOf } from './stretches.ts';
import { type Surface, surfaceOf } from './surface.ts';

export type Line = {
  readonly points: readonly Vec3[];
  /** The body that it belongs to, or both that run into each other there. */
  readonly owners: readonly Placed[];
  /**
   * The surface turns away from the viewer in an outline, bends in an edge, and begins to bend in a smooth line, which is
   * steep where the surface rises towards the viewer. The back of a solid is hidden.
   */
  readonly look: 'outline' | 'edge' | 'steep' | 'smooth' | 'crossing' | 'hidden';
};

/** What lies so little behind a surface lies on it: in millimetres of the model, and at most on the sheet. */
const [thin, thick] = [0.002, 0.02];

/** The frame takes the model to the sheet. */
export function shownOf(placed: Placed, view: Frame): { lines: Line[]; surfaces: Surface[] } {
  const { body, frame } = placed;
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
      ...body.edges.flatMap(edge => edgeIn(edge, placed, own, ways)),
      ...outlines.map(points => ({ points, owners: [placed], look: 'outline' as const })),
    ],
    surfaces: faces.map(face => surfaceOf(face, placed, Math.min(thin * scale, thick))),
  };
}

function edgeIn({ points, center, bend, crossing }: Edge, placed: Placed, own: Frame, ways: Frame): Line[] {
  const look = crossing ? 'crossing' : bend ? lookOf(bend, placed.body.kind, ways) : 'outline';
  if (!look) return [];
  const chords = pointsOf(points).map(point => place(own, point));
  const rise = (chords.at(-1)?.[2] ?? 0) - (chords[0]?.[2] ?? 0);
  // What leads down an upright wall shows nothing.
  if (look === 'steep' && Math.abs(rise) > 3 * lengthOf(chords)) return [];
  if (crossing) return [{ points: chords, owners: crossing, look }];
  return [{ points: curved(chords, center && place(own, center)), owners: [placed], look }];
}

/** Sine of the angle up to which a face is seen from the side. */
const level = 0.002;

function lookOf(bend: Bend, kind: Body['kind'], ways: Frame): Line['look'] | undefined {
  const heights = bend.normals.map(([one, other]) => [turn(ways, one)[2], turn(ways, other)[2]] as const);
  if (kind === 'solid' && bend.isEven && heights.every(([one, other]) => Math.max(one, other) < -level))
    return bend.kind === 'sharp' ? 'hidden' : undefined;
  const isOutline = heights.every(
    ([one, other]) =>
      one > 0 !== other > 0 || (bend.kind !== 'divided' && Math.min(Math.abs(one), Math.abs(other)) < level),
  );
  if (isOutline) return 'outline';
  if (bend.kind === 'divided' || bend.kind === 'joint') return undefined;
  if (bend.kind === 'sharp') return 'edge';
  return heights.every(([one]) => Math.abs(one) < Math.SQRT1_2) ? 'steep' : 'smooth';
}
