// A corner between two curves, which an arc or a line may take the place of.
import { type Parameters, Refusal, type Run } from '../../../commands/command.ts';
import { distance, type Vec2 } from '../../../geometry/flat.ts';
import { crossings, endless, part } from '../../../sketchShapes/crossings.ts';
import { at, isClosed, lengthOf, nearest, point, type Shape } from '../../../sketchShapes/shapes.ts';
import { Snap } from '../../../sketchShapes/spots.ts';
import { bindsSame, type Constraint, firstOf, type Place, type SketchCurve } from '../../../state/sketch.ts';
import { Kind, spans } from '../../solving/constraints.ts';
import { settled } from '../../solving/settle.ts';
import type { Bond } from '../Bond.ts';
import { stillHeld } from '../joints.ts';
import { curveIn, draw, openSketchOf, put, reader } from '../openSketch.ts';
import { beforeCut } from '../remaining/whenCut.ts';

/** A curve that leads away from a corner: forward, as it was drawn, or backward. */
export type Side = { readonly curve: SketchCurve; readonly side: 1 | -1 };
/** One of the curves, and where the corner lies on it. */
type Arm = Side & { readonly corner: number };
export type Corner = { readonly at: Vec2; readonly arms: readonly [Arm, Arm] };

/** What takes the place of a corner, and where the arms lead up to it. */
export type Cut = { readonly shape: Shape; readonly places: readonly [number, number] };

/** Whether anything is left of an arm that is cut there. So little is enough that the largest radius reads like all of its length. */
export const leaves = ({ curve, side }: Side, place: number) =>
  isClosed(curve) || (side > 0 ? 1 - place : place) * lengthOf(curve) > 1e-4;

/** A curve that stops short of the corner, made longer. */
export const upToCorner = ({ curve, corner }: Arm): Shape =>
  isClosed(curve) || (corner >= 0 && corner <= 1)
    ? curve
    : part(curve, Math.min(corner, 0), Math.max(corner, 1));

/** At its own end a curve goes on to one side only, wherever it was picked. */
function sideOf(curve: SketchCurve, corner: number, pick: Vec2): 1 | -1 {
  if (!isClosed(curve) && corner < 1e-6) return 1;
  if (!isClosed(curve) && corner > 1 - 1e-6) return -1;
  return nearest(curve, pick) > corner ? 1 : -1;
}

/** How much of a curve is missing up to the corner. */
function missing({ curve, corner }: Arm, to: Vec2): number {
  if (isClosed(curve) || (corner > -1e-6 && corner < 1 + 1e-6)) return 0;
  return Math.min(...[0, 1].map(end => distance(at(curve, end), to)));
}

/**
 * The corner nearest to a place on each curve. The places tell which way the curves go on from there. A corner that they
 * would only have if they were longer seems farther away: what is missing counts tenfold.
 */
export function cornerBetween(
  curves: readonly [SketchCurve, SketchCurve],
  places: readonly [Vec2, Vec2],
): Corner | undefined {
  const [a, b] = curves;
  const arm = (curve: SketchCurve, corner: number, place: Vec2): Arm => ({
    curve,
    corner,
    side: sideOf(curve, corner, place),
  });
  const far = ({ at, arms }: Corner) =>
    arms.reduce((sum, arm, i) => sum + distance(places[i] ?? at, at) + 10 * missing(arm, at), 0);
  return crossings(a, b, endless(a), endless(b))
    .map(({ at, here, there }): Corner => ({ at, arms: [arm(a, here, places[0]), arm(b, there, places[1])] }))
    .sort((one, other) => far(one) - far(other))[0];
}

/** The corner that the user means by a tap on each of its sides. */
export function cornerOf(run: Run, { CurveId1, PickPnt1, CurveId2, PickPnt2 }: Parameters): Corner {
  const { sketch } = openSketchOf(run);
  const picks = [PickPnt1, PickPnt2].map(reader(run)) as [Vec2, Vec2];
  const corner = cornerBetween([curveIn(sketch, CurveId1), curveIn(sketch, CurveId2)], picks);
  if (!corner) throw new Refusal('所选曲线不相交');
  return corner;
}

export const cutEnd = ({ curve, side }: Arm) =>
  isClosed(curve) ? Snap.ALL : side > 0 ? Snap.START : Snap.END;

type Arms = Corner['arms'];
const armOf = (arms: Arms, id: number) => arms.find(({ curve }) => curve.id === id);
/** Whether the place is an end that goes with the cut. */
function isCut(arms: Arms, { id, snap }: Place): boolean {
  const arm = armOf(arms, id);
  return arm !== undefined && !isClosed(arm.curve) && snap === cutEnd(arm);
}
/** The curve ends at the corner, and neither crosses the other one there nor stops short of it. */
const endsThere = ({ corner, side }: Arm) => Math.abs(corner - (side > 0 ? 0 : 1)) < 1e-6;
/** Whether the place changes with the length of an arm. */
const isInner = (arms: Arms, { id, snap }: Place) => {
  const arm = armOf(arms, id);
  return arm && !isClosed(arm.curve) && (snap === Snap.MIDDLE || snap === Snap.KNOT);
};

/** What a cut does to a constraint: one that named a removed end can hold at the old corner instead. */
function fateOf(arms: Arms, one: Constraint): 'kept' | 'carried' | 'lost' {
  // The ends that an angle names only tell to where it opens.
  if (one.type === Kind.ANGLE) return 'kept';
  const isSpan = arms.some(({ curve }) => spans(one, curve));
  const isElsewhere = one.on.some(place => {
    const arm = armOf(arms, place.id);
    return arm && !endsThere(arm) && isCut(arms, place);
  });
  const isLoose = one.type !== Kind.COINCIDENCE && one.on.some(place => isInner(arms, place));
  if (isSpan || isElsewhere || isLoose || one.on.every(place => isCut(arms, place))) return 'lost';
  return one.on.some(place => isCut(arms, place)) ? 'carried' : 'kept';
}

/** What hangs on the middle of an arm stays on the arm, where it is. So does what hangs on an inner point of a spline. */
function kept(arms: Arms, one: Constraint): Constraint {
  if (!one.on.some(place => isInner(arms, place))) return one;
  const on = one.on.map(place => (isInner(arms, place) ? { id: place.id, snap: Snap.ALL } : place));
  return { ...one, type: Kind.POINT_ON_CURVE, on };
}

const carried = (arms: Arms, one: Constraint, corner: Place): Constraint => ({
  ...one,
  on: one.on.map(old => (isCut(arms, old) ? corner : old)),
});

/** Draws a point where the corner was, bound to both curves. Only a spline wouldn't run on to it exactly. */
function drawCorner(run: Run, { at, arms }: Corner): Place {
  const exact = arms.filter(({ curve }) => curve.kind !== 'spline' && curve.kind !== 'control');
  const bonds = exact.map(({ curve }) => ({
    type: Kind.POINT_ON_CURVE,
    picks: [
      { id: -1, snap: Snap.POINT },
      { id: curve.id, snap: Snap.ALL },
    ],
  }));
  // What is measured from it moves as if the corner were still there.
  const [partOf] = arms.map(({ curve }) => curve).sort((a, b) => firstOf(a).id - firstOf(b).id);
  return { id: draw(run, { shapes: [point(at)], bonds, partOf })[0] ?? 0, snap: Snap.POINT };
}

/** The curves of a sketch in which the arms lead up to two places. */
export const withArms = (curves: readonly SketchCurve[], arms: readonly Side[], places: readonly number[]) =>
  curves.map(curve => {
    const i = arms.findIndex(arm => arm.curve.id === curve.id);
    const [arm, place] = [arms[i], places[i] ?? 0];
    if (!arm || isClosed(curve)) return curve;
    return { ...curve, ...(arm.side > 0 ? part(curve, place, 1) : part(curve, 0, place)) };
  });

/**
 * Shortens the arms up to two places. Whatever was bound to the removed ends is bound to a point at the old corner
 * instead, so that dimensions keep their values. Gives that point's id, if there is one.
 */
export function cut(run: Run, corner: Corner, places: readonly number[], needsPoint = false): number {
  const { sketch } = openSketchOf(run);
  const { arms } = corner;
  const sides = arms.map(({ curve }) => curve);
  const constraints = beforeCut(run, sketch, sides);
  const ofFate = (fate: string) => constraints.filter(one => fateOf(arms, one) === fate);
  put(run, {
    ...sketch,
    curves: withArms(sketch.curves, arms, places),
    constraints: stillHeld(sketch.curves, ofFate('kept')).map(one => kept(arms, one)),
  });
  const freed = ofFate('carried');
  if (freed.length === 0 && !needsPoint) return 0;
  const place = drawCorner(run, corner);
  // Both arms may have said the same of the corner.
  const added = freed
    .map(one => carried(arms, one, place))
    .filter((one, i, all) => all.findIndex(other => bindsSame(other, one)) === i);
  put(run, settled(openSketchOf(run).sketch, added));
  return place.id;
}

/** The new curve begins and ends where the arms do now. */
export const atArms = ({ arms }: Corner, ends: readonly number[], types: readonly number[]): Bond[] =>
  arms.flatMap((arm, i) =>
    types.map(type => ({
      type,
      picks: [
        { id: arm.curve.id, snap: cutEnd(arm) },
        { id: -1, snap: ends[i] ?? 0 },
      ],
    })),
  );
