// A corner between two curves, which an arc or a line may take the place of.
import { type Parameters, Refusal, type Run } from '../../command.ts';
import { Kind, spans } from '../constraints.ts';
import { crossings, endless, part } from '../crossings.ts';
import { distance, type Vec2 } from '../flat.ts';
import type { Bond } from '../joints.ts';
import { settled } from '../settle.ts';
import { isClosed, nearest, point } from '../shapes.ts';
import type { Constraint, Place, SketchCurve } from '../sketch.ts';
import { Snap } from '../spots.ts';
import { curveIn, draw, openSketch, put, reader } from './openSketch.ts';

/** One of the curves: where the corner lies on it, and to which side of that it goes on. */
export type Arm = { readonly curve: SketchCurve; readonly corner: number; readonly side: 1 | -1 };
export type Corner = { readonly at: Vec2; readonly arms: readonly [Arm, Arm] };

/** Whether anything is left of an arm that is cut there. */
export const leaves = ({ curve, side }: Arm, place: number) =>
  isClosed(curve) || (side > 0 ? place < 1 - 1e-6 : place > 1e-6);

/** The corner nearest to where both curves were picked. The picks tell which way they go on from there. */
export function cornerOf(run: Run, { CurveId1, PickPnt1, CurveId2, PickPnt2 }: Parameters): Corner {
  const { sketch } = openSketch(run);
  const picks = [PickPnt1, PickPnt2].map(reader(run)) as [Vec2, Vec2];
  const [a, b] = [curveIn(sketch, CurveId1), curveIn(sketch, CurveId2)];
  const far = (to: Vec2) => distance(to, picks[0]) + distance(to, picks[1]);
  const found = crossings(a, b, endless(a), endless(b)).sort((one, other) => far(one.at) - far(other.at))[0];
  if (!found) throw new Refusal('所选曲线不相交');
  const arm = (curve: SketchCurve, corner: number, pick: Vec2): Arm => ({
    curve,
    corner,
    side: nearest(curve, pick) > corner ? 1 : -1,
  });
  return { at: found.at, arms: [arm(a, found.here, picks[0]), arm(b, found.there, picks[1])] };
}

export const cutEnd = ({ curve, side }: Arm) =>
  isClosed(curve) ? Snap.ALL : side > 0 ? Snap.START : Snap.END;

/**
 * Shortens the arms up to two places. Whatever was bound to the removed ends is bound to a point at the old corner
 * instead, so that dimensions keep their values. Gives that point's id, if there is one.
 */
export function cut(
  run: Run,
  { at: corner, arms }: Corner,
  places: readonly number[],
  needsPoint = false,
): number {
  const { sketch } = openSketch(run);
  const shortened = arms.map(({ curve, side }, i) => {
    const place = places[i] ?? 0;
    return isClosed(curve) ? curve : { ...curve, ...part(curve, side > 0 ? place : 0, side > 0 ? 1 : place) };
  });
  const armOf = (id: number) => arms.find(({ curve }) => curve.id === id);
  const isCut = ({ id, snap }: Place) => {
    const arm = armOf(id);
    return arm !== undefined && !isClosed(arm.curve) && snap === cutEnd(arm);
  };
  const isLength = ({ type, on }: Constraint) => type === Kind.LENGTH && on.some(({ id }) => armOf(id));
  const isTouched = (one: Constraint) => one.on.some(isCut) || isLength(one);
  const isLost = (one: Constraint) =>
    one.on.every(isCut) || (!isLength(one) && arms.some(({ curve }) => spans(one, curve.id)));

  const kept = sketch.constraints.filter(one => !isLost(one));
  put(run, {
    ...sketch,
    curves: sketch.curves.map(curve => shortened.find(({ id }) => id === curve.id) ?? curve),
    constraints: kept.filter(one => !isTouched(one)),
  });
  const touched = kept.filter(isTouched);
  if (touched.length === 0 && !needsPoint) return 0;

  const onArms = arms.map(({ curve }) => ({
    type: Kind.POINT_ON_CURVE,
    picks: [
      { id: -1, snap: Snap.POINT },
      { id: curve.id, snap: Snap.ALL },
    ],
  }));
  const id = draw(run, { shapes: [point(corner)], bonds: onArms })[0] ?? 0;
  const place = { id, snap: Snap.POINT };
  const carriedOver = touched.map((one): Constraint => {
    if (!isLength(one)) return { ...one, on: one.on.map(old => (isCut(old) ? place : old)) };
    const on = one.on.flatMap(old => {
      const arm = armOf(old.id);
      return arm ? [{ ...old, snap: Snap.START + Snap.END - cutEnd(arm) }, place] : [];
    });
    return { ...one, type: Kind.DISTANCE, on };
  });
  put(run, settled(openSketch(run).sketch, carriedOver));
  return id;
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
