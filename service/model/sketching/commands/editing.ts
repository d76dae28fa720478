// Commands that bind, delete and drag what stands in the sketch.
import { type Command, type Parameters, Refusal } from '../../commands/command.ts';
import { add, cross, distance, dot, left, minus, times, type Vec2 } from '../../geometry/flat.ts';
import { carried, roundOf, type Shape } from '../../sketchShapes/shapes.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import {
  bindsSame,
  type Constraint,
  isAround,
  type SketchCurve,
  type SketchData,
} from '../../state/sketch.ts';
import { withSame } from '../../state/stepFrom.ts';
import { Kind } from '../solving/constraints.ts';
import type { Ways } from '../solving/giveWay.ts';
import { groupsOf } from '../solving/groups.ts';
import { type Bond, handedOn, stillHeld } from '../solving/joints.ts';
import { pulled, settled } from '../solving/settle.ts';
import { bondOfRow, constraintOf, picksOf } from './bonds.ts';
import { curveIn, openSketch, put, reader } from './openSketch.ts';

/** A curve that nothing holds to others yet goes to those that belong together. An axis stays. */
function looseGivesWay(sketch: SketchData, added: readonly Constraint[]): Ways {
  const loose = new Set(groupsOf(sketch).flatMap(({ curves }) => (curves.length === 1 ? curves : [])));
  const axes = added.flatMap(({ type, on }) => (type === Kind.SYMMETRY ? on[0]?.id : []));
  const goes = (curve: SketchCurve) => loose.has(curve) && !axes.includes(curve.id);
  return () => [curve => (goes(curve) ? 'nothing' : 'still'), () => 'nothing'];
}

const bind =
  (bondsOf: (parameters: Parameters) => readonly Bond[]): Command =>
  (run, parameters) => {
    const { sketch } = openSketch(run);
    const constraints = bondsOf(parameters).map(bond => constraintOf(run, sketch, [], bond));
    const isNew = (constraint: Constraint) => !sketch.constraints.some(other => bindsSame(other, constraint));
    const added = constraints.filter(isNew);
    const next = settled(sketch, added, looseGivesWay(sketch, added));
    // What is wrong between pieces of the model stays wrong, whatever changes in the sketch.
    if (next.constraints.some(one => one.status && isAround(one) && !sketch.constraints.includes(one)))
      throw new Refusal('无法满足该约束');
    put(run, next);
  };

/** Deletes elements together with the constraints that bind them. */
export function without(sketch: SketchData, ids: readonly number[]): SketchData {
  const isLeft = ({ id }: { readonly id: number }) => !ids.includes(id);
  const curves = sketch.curves.filter(isLeft);
  const constraints = sketch.constraints
    .map(one => handedOn(sketch.constraints, one, place => !isLeft(place)))
    .filter(one => isLeft(one) && one.on.every(isLeft));
  return settled({ ...sketch, curves, constraints: stillHeld(curves, constraints) });
}

/** Turns and stretches the plane about a point that stays, so that another one gets where it should. */
function stretched(fixed: Vec2, from: Vec2, to: Vec2): (at: Vec2) => Vec2 {
  const [old, now] = [minus(from, fixed), minus(to, fixed)];
  const [same, aside] = [dot(old, now), cross(old, now)].map(part => part / (dot(old, old) || 1));
  return at => {
    const arm = minus(at, fixed);
    return add(fixed, add(times(arm, same ?? 1), times(left(arm), aside ?? 0)));
  };
}

/** Where the finger alone would bring a shape. */
function dragged(shape: Shape, snap: number, from: Vec2, to: Vec2): Shape {
  const whole = carried(shape, at => add(at, minus(to, from)));
  if (shape.kind === 'line') {
    const [start, end] = shape.points;
    if (snap === Snap.START) return { ...shape, points: [to, end] };
    return snap === Snap.END ? { ...shape, points: [start, to] } : whole;
  }
  const center = roundOf(shape)?.center;
  if (!center || snap === Snap.CENTER) return whole;
  if (shape.kind === 'arc') {
    const [, start, end] = shape.points;
    if (snap === Snap.START) return carried(shape, stretched(end, start, to));
    if (snap === Snap.END) return carried(shape, stretched(start, end, to));
  }
  if (shape.kind === 'ellipse' && snap >= Snap.QUARTER) {
    const isTip = (snap - Snap.QUARTER) % 2 === 0;
    if (!isTip) return { ...shape, size: distance(center, to) };
    return { ...shape, points: [center, snap === Snap.QUARTER ? to : minus(times(center, 2), to)] };
  }
  const growth = distance(center, to) / (distance(center, from) || 1);
  const grown = carried(shape, at => add(center, times(minus(at, center), growth)));
  return 'size' in grown ? { ...grown, size: grown.size * growth } : grown;
}

/** Where a finger has taken hold of a curve, and the sketch as it was then. */
type Grip = { readonly name: string; readonly at: Vec2; readonly sketch: SketchData };

/** What is being dragged, by what the last move has made of the sketch. */
const grips = new WeakMap<SketchData, Grip>();

export const editingCommands: Record<string, Command> = {
  addConstraint: bind(parameters => [{ type: parameters.Type, picks: picksOf(parameters) }]),
  addConstraints: bind(({ Constraints }) => Constraints.map(bondOfRow)),
  delElements: (run, { ElementIds }) => put(run, without(openSketch(run).sketch, ElementIds)),
  toggleReference: (run, { CurveId }) => {
    const { sketch } = openSketch(run);
    const curve = curveIn(sketch, CurveId);
    const toggled = { ...curve, reference: !curve.reference };
    put(run, { ...sketch, curves: sketch.curves.map(other => (other === curve ? toggled : other)) });
  },
  /** Each move is worked out from where the drag began, so the way that the finger takes doesn't count. */
  dragCurve: (run, { CurveId, SnapType, PickPnt, DragToPnt }) => {
    const at = reader(run);
    const { sketch } = openSketch(run);
    const name = `${CurveId}/${SnapType}`;
    const held = grips.get(sketch);
    const grip = held?.name === name ? held : { name, at: at(PickPnt), sketch };
    const curve = curveIn(grip.sketch, CurveId);
    const moved = pulled(grip.sketch, { ...curve, ...dragged(curve, SnapType, grip.at, at(DragToPnt)) });
    // What can't follow any further stays where it is.
    const next = moved === grip.sketch ? sketch : withSame(sketch, moved);
    grips.delete(sketch);
    grips.set(next, grip);
    run.isHeld = true;
    put(run, next);
  },
  dragCurveEnd: run => {
    const { sketch } = openSketch(run);
    grips.delete(sketch);
    run.isHeld = false;
    put(run, sketch);
  },
};
