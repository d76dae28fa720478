// Curves that are cut or made longer, and which of their constraints and dimensions stay.
import type { Run } from '../../commands/command.ts';
import { distance, type Vec2 } from '../../geometry/flat.ts';
import { part, TOUCHING } from '../../sketchShapes/crossings.ts';
import { at, isClosed, nearest, roundOf, type Shape } from '../../sketchShapes/shapes.ts';
import { isEnd, pointOf, Snap } from '../../sketchShapes/spots.ts';
import {
  type Constraint,
  firstOf,
  type Place,
  type SketchCurve,
  type SketchData,
} from '../../state/sketch.ts';
import { anchorOf } from '../dimensions.ts';
import { Kind, spans } from '../solving/constraints.ts';
import { settled, spotsOf } from '../solving/settle.ts';
import type { Bond, Picked } from './Bond.ts';
import { constraintOf } from './bonds.ts';
import { handedOn, jointOf, joints, stillHeld } from './joints.ts';
import { draw, openSketchOf, put } from './openSketch.ts';
import { markCorner } from './remaining/lostCorners.ts';
import { onCourse } from './remaining/pieces.ts';
import { beforeCut } from './remaining/whenCut.ts';
import { inherited } from './remaining/withoutSource.ts';

/** A place on a curve, and the other curve that crosses it there. An end that nothing crosses has none. */
export type PieceEnd = { readonly place: number; readonly by?: number };
export type Piece = readonly [from: PieceEnd, to: PieceEnd];

/** A piece as the curve that it became. */
type Rest = { readonly id: number; readonly shape: Shape; readonly piece: Piece };

/**
 * An end that was cut stays on the curve that cut it. If that ends there too, both ends stay together: a point on a curve
 * could slip away where the two only touch.
 */
function heldBy({ curves }: SketchData, by: number, end: Picked, place: Vec2): Bond {
  const cutter = curves.find(({ id }) => id === by);
  const meets = (snap: number) =>
    cutter !== undefined && !isClosed(cutter) && distance(pointOf({ shape: cutter, snap }), place) < TOUCHING;
  const snap = [Snap.START, Snap.END].find(meets);
  return snap === undefined
    ? { type: Kind.POINT_ON_CURVE, picks: [end, { id: by, snap: Snap.ALL }] }
    : { type: Kind.COINCIDENCE, picks: [end, { id: by, snap }] };
}

const onCutters = (sketch: SketchData, { id, shape, piece }: Rest): Bond[] =>
  piece.flatMap(({ by }, i) => {
    const snap = i === 0 ? Snap.START : Snap.END;
    return by === undefined ? [] : heldBy(sketch, by, { id, snap }, pointOf({ shape, snap }));
  });

/** An end that stays with the end of a curve is on that curve anyway. */
const says = ({ type, picks }: Bond, { type: known, on }: Constraint): boolean =>
  type === Kind.COINCIDENCE &&
  known === Kind.POINT_ON_CURVE &&
  on.every(({ id, snap }) => picks.some(pick => pick.id === id && (snap === Snap.ALL || pick.snap === snap)));

/** Where a constraint holds a curve, if that is one place: a tangency where the two are joined, an angle at its corner. */
function heldAt({ curves, constraints }: SketchData, one: Constraint): Vec2 | undefined {
  if (one.type === Kind.ANGLE) return anchorOf(one.type, spotsOf(curves, one));
  const { on } = (one.type === Kind.TANGENT && jointOf(constraints, one)) || one;
  const [point] = spotsOf(curves, { on: on.filter(({ snap }) => snap !== Snap.ALL) });
  return point && pointOf(point);
}

/** The piece that has a point of the curve now. Only a spline doesn't run on to a point beyond its ends. */
function restAt(curve: SketchCurve, rests: readonly Rest[], point: Vec2): Rest | undefined {
  const t = nearest(curve, point);
  const reaches = ({ piece: [from, to] }: Rest) =>
    (isClosed(curve) ? [t - 1, t, t + 1] : [t]).some(place => {
      const end = Math.min(Math.max(place, from.place), to.place);
      return distance(at(curve, end), at(curve, t)) < TOUCHING;
    });
  return rests.find(reaches) ?? (curve.kind === 'line' || roundOf(curve) ? rests[0] : undefined);
}

/** The piece with which a constraint on the curve goes on. Ends and other points that are gone have none. */
function heirOf(
  sketch: SketchData,
  curve: SketchCurve,
  rests: readonly Rest[],
  one: Constraint,
  snap: number,
) {
  // The end that an angle names only tells to where it opens.
  if (snap === Snap.ALL || one.type === Kind.ANGLE) {
    const point = heldAt(sketch, one);
    return point ? restAt(curve, rests, point) : rests[0];
  }
  if (snap === Snap.START) return rests.find(({ piece: [from] }) => from.place === 0);
  if (snap === Snap.END) return rests.find(({ piece: [, to] }) => to.place === 1);
  return snap === Snap.MIDDLE || snap === Snap.KNOT ? undefined : rests[0];
}

/**
 * Where a point was bound to a place that is gone, it stays on the course that the curve had. Only the next side of an outline
 * lets go of an end that is cut off.
 */
function stillOnCourse(
  run: Run,
  curve: SketchCurve,
  rests: readonly Rest[],
  one: Constraint,
  gone: Place | undefined,
): Constraint[] {
  const other = one.on.find(place => place !== gone);
  if (one.type !== Kind.COINCIDENCE || !gone || !other || (isEnd(gone) && isEnd(other))) return [];
  const rest = restAt(curve, rests, pointOf({ ...gone, shape: curve }));
  if (!rest) return [];
  const on = [{ id: rest.id, snap: Snap.ALL }, other];
  return [{ ...one, id: run.document.nextId(), type: Kind.POINT_ON_CURVE, on }];
}

/** The constraints of the sketch as they go on with what is left of a curve. */
function handedToRests(
  run: Run,
  sketch: SketchData,
  curve: SketchCurve,
  rests: readonly Rest[],
  bonds: readonly Bond[],
): Constraint[] {
  return beforeCut(run, sketch, [curve]).flatMap((known): Constraint[] => {
    const heirAt = ({ snap }: Place) => heirOf(sketch, curve, rests, known, snap);
    const isGone = (place: Place) => place.id === curve.id && !heirAt(place);
    const one = handedOn(sketch.constraints, known, isGone);
    const on = one.on.flatMap(place => {
      if (place.id !== curve.id) return place;
      const heir = heirAt(place);
      return heir ? { ...place, id: heir.id } : [];
    });
    const isLost =
      on.length < one.on.length || spans(one, curve) || bonds.some(bond => says(bond, { ...one, on }));
    return [
      ...(isLost ? [] : [{ ...one, on }]),
      ...stillOnCourse(run, curve, rests, known, known.on.find(isGone)),
    ];
  });
}

/**
 * Changes the extent of a curve, or leaves several pieces of it: the first stays the curve that it was. Constraints that
 * hold the curve from end to end are lost, but for a length between ends that are still there.
 */
export function reshape(run: Run, curve: SketchCurve, pieces: readonly Piece[]): void {
  if (!pieces.some(([from]) => from.place === 0)) markCorner(run, curve, Snap.START);
  if (!pieces.some(([, to]) => to.place === 1)) markCorner(run, curve, Snap.END);
  const { sketch } = openSketchOf(run);
  const { id, kind, reference, isGuide } = curve;
  const ofCircle = kind === 'circle' || curve.ofCircle;
  const shapes = pieces.map(([from, to]) => ({
    ...part(curve, from.place, to.place),
    reference,
    isGuide,
    ofCircle,
  }));
  const ids = [id, ...draw(run, { shapes: shapes.slice(1), partOf: curve })];
  const rests = pieces.map((piece, i): Rest => ({ piece, id: ids[i] ?? id, shape: shapes[i] ?? curve }));
  // Where the curve has crossed itself, its pieces may begin where others end.
  const own = joints(shapes).map(bond => ({
    ...bond,
    picks: bond.picks.map(pick => ({ ...pick, id: ids[-1 - pick.id] ?? id })),
  }));
  const bonds = [
    ...rests.flatMap(rest => onCutters(sketch, rest)),
    ...onCourse(rests.map(({ id, shape }) => ({ ...shape, id }))),
    ...own,
  ];
  const constraints = handedToRests(run, sketch, curve, rests, bonds);
  const curves = openSketchOf(run).sketch.curves.map(other =>
    other.id === id ? { ...(shapes[0] ?? curve), id, first: firstOf(curve) } : other,
  );
  const next = { ...sketch, curves, constraints };
  const added = bonds.map(bond => constraintOf(run, next, [], bond));
  const held = stillHeld(curves, constraints, added);
  const inheritance = inherited(run, sketch, { curves, constraints: [...held, ...added] });
  put(run, settled({ ...next, constraints: held }, [...added, ...inheritance]));
}
