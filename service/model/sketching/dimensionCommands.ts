// Dimensions: previewed while their text follows the finger, then made, moved and changed.
import { type Command, type Parameters, Refusal, type Run } from '../command.ts';
import { constraintOf } from './bonds.ts';
import { Along, isDimension, Kind, measure } from './constraints.ts';
import { dimensionData, measuredPoints } from './dimensions.ts';
import { between, cross, distance, minus, unit, type Vec2 } from './flat.ts';
import { openSketch, put, reader } from './openSketch.ts';
import { dimensionPreview } from './previews.ts';
import { settled, spotsOf } from './settle.ts';
import { type Spot, slopeAt } from './shapes.ts';
import { type Constraint, type Driven, type Place, type SketchData, State } from './sketch.ts';
import { isWhole, Snap } from './spots.ts';

type Measured = Pick<Constraint, 'type' | 'on' | 'along'>;

/** Of an ellipse, the half-axis that was picked. */
function radiusOf({ shape }: Spot, place: Place, pick: Vec2): Measured {
  if (shape.kind !== 'ellipse') return { type: Kind.RADIUS, on: [place] };
  const [center, tip] = shape.points;
  const isLong = distance(center, pick) * 2 > distance(center, tip) + shape.size;
  const quarter = Snap.QUARTER + (isLong ? 0 : 1);
  return {
    type: Kind.DISTANCE,
    on: [Snap.CENTER, quarter].map(snap => ({ ...place, snap })),
    along: Along.SHORTEST,
  };
}

/** Two lines open toward the text. */
function angleOf(spots: readonly [Spot, Spot], on: readonly Place[], text: Vec2): Measured {
  const [a, b] = spots.map(({ shape }) => slopeAt(shape, 0)) as [Vec2, Vec2];
  const arm = minus(text, measuredPoints(Kind.ANGLE, spots)[0]);
  const turn = cross(a, b);
  const sides = [cross(arm, b) / turn, cross(a, arm) / turn];
  return {
    type: Kind.ANGLE,
    on: on.map((place, i) => ({ ...place, snap: (sides[i] ?? 0) < 0 ? Snap.START : Snap.END })),
  };
}

function whatIsMeasured(
  spots: readonly Spot[],
  on: readonly Place[],
  picks: readonly Vec2[],
  text: Vec2,
  along: number,
): Measured {
  const [a, b] = spots;
  const [first] = on;
  if (!a || !first) throw new Refusal('请选择图元');
  if (!b) {
    if (a.shape.kind === 'line') return { type: Kind.LENGTH, on, along };
    if ('size' in a.shape || a.shape.kind === 'arc') return radiusOf(a, first, picks[0] ?? text);
    throw new Refusal('无法标注所选图元');
  }
  const lines = [a, b].filter(spot => spot.shape.kind === 'line' && isWhole(spot));
  if (lines.length === 2) {
    const turn = cross(unit(slopeAt(a.shape, 0)), unit(slopeAt(b.shape, 0)));
    if (Math.abs(turn) > 1e-6) return angleOf([a, b], on, text);
  }
  const points = on.map((place, i) => {
    const spot = spots[i];
    return spot && isWhole(spot) && spot.shape.kind !== 'line' ? { ...place, snap: Snap.CENTER } : place;
  });
  return { type: Kind.DISTANCE, on: points, along: lines.length > 0 ? Along.SHORTEST : along };
}

function dimensionOf(run: Run, sketch: SketchData, parameters: Parameters): Constraint {
  const at = reader(run);
  const text = at(parameters.DimPosition);
  const picks = ['First', 'Second'].map(which => ({
    id: parameters[`${which}SnapId`],
    snap: parameters[`${which}SnapType`],
    at: parameters[`${which}PickPnt`],
  }));
  const { id, on } = constraintOf(run, sketch, [], { type: Kind.DISTANCE, picks });
  const points = picks.map(pick => at(pick.at));
  const measured = whatIsMeasured(spotsOf(sketch.curves, { on }), on, points, text, parameters.Direction);
  return { id, ...measured, ...readOff(sketch, measured, text) };
}

/** The value that it has now, and where its text stands beside what it measures. */
function readOff(
  { curves }: SketchData,
  { type, on, along }: Measured,
  text: Vec2,
): { value: number; text: Vec2 } {
  const spots = spotsOf(curves, { on });
  return {
    value: measure(type, spots, along),
    text: minus(text, between(...measuredPoints(type, spots))),
  };
}

type Value = { readonly variableValue: number; readonly variableName: string | null };

/** A number, or the document variable that drives it. */
export function drivenBy({ state }: Run, given: Value | number): Driven {
  const { variableValue, variableName } =
    typeof given === 'number' ? { variableValue: given, variableName: null } : given;
  const variable = state.variables.find(({ VariableName }) => VariableName === variableName);
  if (variableName && !variable) throw new Refusal('变量不存在');
  const value = variable ? (variable.SystemValue ?? 0) : variableValue;
  return { value, variable };
}

export function sizeOf(run: Run, given: Value | number): Driven {
  const driven = drivenBy(run, given);
  if (!(driven.value > 0)) throw new Refusal('尺寸值无效');
  return driven;
}

const same = (a: Constraint, b: Constraint) =>
  a.type === b.type &&
  a.along === b.along &&
  a.on.every(({ id, snap }, i) => id === b.on[i]?.id && snap === b.on[i]?.snap);

/**
 * The curve that was measured first stays where it begins. A new dimension may contradict others, and is marked then;
 * one that held before keeps its value.
 */
function drive(run: Run, sketch: SketchData, dimension: Constraint): void {
  const others = sketch.constraints.filter(({ id }) => id !== dimension.id);
  const isNew = others.length === sketch.constraints.length;
  const first = dimension.on[0]?.id;
  const next = settled({ ...sketch, constraints: others }, [dimension], ({ id }, i) => id === first && i < 2);
  const made = next.constraints.find(({ id }) => id === dimension.id);
  if (made?.status === State.FAILED || (made?.status && !isNew)) throw new Refusal('无法满足该尺寸');
  put(run, next);
}

function dimensionIn({ constraints }: SketchData, wanted: number): Constraint {
  const dimension = constraints.find(one => one.id === wanted && isDimension(one));
  if (!dimension) throw new Refusal('尺寸不存在');
  return dimension;
}

export const dimensionCommands: Record<string, Command> = {
  previewDimension: dimensionPreview((run, parameters) => {
    const { sketch } = openSketch(run);
    return dimensionData(dimensionOf(run, sketch, parameters), sketch);
  }),
  /** Measured twice, the dimension that is there already takes the value. */
  createDimension: (run, parameters) => {
    const { sketch } = openSketch(run);
    const dimension = dimensionOf(run, sketch, parameters);
    const known = sketch.constraints.find(other => same(other, dimension));
    const value = parameters.ChangeDimVal === 1 ? sizeOf(run, parameters.DimVal) : {};
    drive(run, sketch, { ...dimension, id: known?.id ?? dimension.id, ...value });
  },
  editDimensionValueInSketch: (run, { DimId, DimVal }) => {
    const { sketch } = openSketch(run);
    const dimension = dimensionIn(sketch, DimId);
    drive(run, sketch, { ...dimension, ...sizeOf(run, DimVal) });
  },
  modifyDimensionPostionInSketch: (run, { DimId, NewOrigin }) => {
    const { sketch } = openSketch(run);
    const dimension = dimensionIn(sketch, DimId);
    const { text } = readOff(sketch, dimension, reader(run)(NewOrigin));
    const constraints = sketch.constraints.map(one => (one === dimension ? { ...one, text } : one));
    put(run, { ...sketch, constraints });
  },
};
