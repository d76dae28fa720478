// Dimensions: previewed while their text follows the finger, then made, moved and changed.
import { type Command, type Parameters, Refusal, type Run } from '../../commands/command.ts';
import { add, minus, type Vec2 } from '../../geometry/flat.ts';
import { differs } from '../../state/changes.ts';
import type { Content } from '../../state/content.ts';
import {
  bindsSame,
  type Constraint,
  firstOf,
  type Place,
  type SketchCurve,
  type SketchData,
  Verdict,
} from '../../state/sketch.ts';
import { keyOf, type State } from '../../state/state.ts';
import { anchorOf, dimensionData } from '../dimensions.ts';
import { isDimension, Kind, measure } from '../solving/constraints.ts';
import type { Way, Ways } from '../solving/giveWay.ts';
import { remember } from '../solving/groups.ts';
import { settled, spotsOf } from '../solving/settle.ts';
import { besideModel } from './besideModel.ts';
import { constraintOf, picksOf } from './bonds.ts';
import { recut } from './cornerSizes.ts';
import { type Measured, whatIsMeasured } from './dimensionPicks.ts';
import { openSketch, put, reader } from './openSketch.ts';
import { dimensionPreview } from './previews.ts';
import { sizeOf } from './sizes.ts';

function dimensionOf(run: Run, sketch: SketchData, parameters: Parameters): Constraint {
  const at = reader(run);
  const text = at(parameters.DimPosition);
  const picks = picksOf(parameters);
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
    text: minus(text, anchorOf(type, spots)),
  };
}

const isOutside = ({ outside }: Place): boolean => outside !== undefined;

/**
 * Decides what moves: the shape that was drawn last. Everything before it stands still. A size between two shapes, or from the
 * model, moves it as a whole; otherwise the point where it was begun stays, or at least the very first point of the group.
 */
const lastGivesWay =
  (dimensions: readonly Constraint[]): Ways =>
  group => {
    const begun = (curves: readonly SketchCurve[]) => curves.map(firstOf).sort((a, b) => a.id - b.id);
    const measured = group.filter(({ id }) => dimensions.some(({ on }) => on.some(place => place.id === id)));
    const own = begun(measured).at(-1);
    const isOlder = (curve: SketchCurve) => firstOf(curve).id < (own?.id ?? 0);
    const beginOf = ({ id }: SketchCurve, begun?: Place) => (id === begun?.id ? 'begin' : 'nothing');
    const isBetween = measured.some(isOlder) || dimensions.some(({ on }) => on.some(isOutside));
    const whole: Way = curve => (isOlder(curve) ? 'still' : 'form');
    return [
      ...(isBetween ? [whole, () => 'form' as const] : []),
      curve => (isOlder(curve) ? 'still' : beginOf(curve, own)),
      curve => (isOlder(curve) ? 'still' : 'nothing'),
      curve => beginOf(curve, begun(group)[0]),
      () => 'nothing',
    ];
  };

/**
 * Variables and the model may have changed since the sketch was closed. What was settled then and isn't driven anew stays as it
 * is.
 */
export function drivenAnew(
  { variables }: State,
  model: Pick<Content, 'elements'>,
  closed: SketchData,
): SketchData {
  remember({ ...closed, curves: closed.curves.filter(({ states }) => states) });
  const sketch = besideModel(model, closed);
  const driven = sketch.constraints.flatMap((one): Constraint[] => {
    const variable = variables.find(known => one.variable && keyOf(known) === keyOf(one.variable));
    if (!variable) return [];
    const now = { ...one, variable, value: variable.SystemValue ?? 0 };
    return differs(now, one) ? [now] : [];
  });
  const given = withSizes(sketch, driven);
  const cut = driven.reduce((known, size) => recut(known, size) ?? known, given);
  return sized(given, driven, cut);
}

/** The sketch with other values for its dimensions, before anything has moved. */
const withSizes = (sketch: SketchData, sizes: readonly Constraint[]): SketchData => {
  const isNew = ({ id }: Constraint) => !sketch.constraints.some(one => one.id === id);
  const constraints = sketch.constraints.map(one => sizes.find(({ id }) => id === one.id) ?? one);
  return { ...sketch, constraints: [...constraints, ...sizes.filter(isNew)] };
};

/**
 * Moves the curves until some of the dimensions hold that the sketch has. Where one of them can't be met, no corner stays cut
 * to them.
 */
function sized(sketch: SketchData, sizes: readonly Constraint[], cut = sketch): SketchData {
  const isSized = ({ id }: Constraint) => sizes.some(one => one.id === id);
  const added = cut.constraints.filter(isSized);
  const constraints = cut.constraints.filter(one => !isSized(one));
  const next = settled({ ...cut, constraints }, added, lastGivesWay(added));
  return cut === sketch || sizes.every(size => isMet(next, size)) ? next : sized(sketch, sizes);
}

/** What couldn't be met shows what it measures instead. */
const isMet = ({ constraints }: SketchData, { id, value = 0 }: Constraint): boolean =>
  constraints.some(one => one.id === id && Math.abs((one.value ?? 0) - value) < 1e-6);

/** A new dimension may contradict others, and is marked then. One that held before keeps its value instead. */
function drive(run: Run, sketch: SketchData, dimension: Constraint): void {
  const isNew = !sketch.constraints.some(({ id }) => id === dimension.id);
  const given = withSizes(sketch, [dimension]);
  const cut = recut(given, dimension);
  if (!cut) throw new Refusal('无法满足该尺寸');
  const next = sized(given, [dimension], cut);
  const made = next.constraints.find(({ id }) => id === dimension.id);
  if (made?.status === Verdict.FAILED || !(isNew || isMet(next, dimension)))
    throw new Refusal('无法满足该尺寸');
  put(run, next);
}

function dimensionIn({ constraints }: SketchData, wanted: number): Constraint {
  const dimension = constraints.find(one => one.id === wanted && isDimension(one));
  if (!dimension) throw new Refusal('尺寸不存在');
  return dimension;
}

function placeText(run: Run, id: number, at: Vec2): void {
  const { sketch } = openSketch(run);
  const dimension = dimensionIn(sketch, id);
  const { text } = readOff(sketch, dimension, at);
  const constraints = sketch.constraints.map(one => (one === dimension ? { ...one, text } : one));
  put(run, { ...sketch, constraints });
}

export const dimensionCommands: Record<string, Command> = {
  previewDimension: dimensionPreview((run, parameters) => {
    const { sketch } = openSketch(run);
    return dimensionData(dimensionOf(run, sketch, parameters), sketch);
  }),
  /** If the same is measured already, that dimension comes here, as a new one for whose value clients ask. */
  createDimension: (run, parameters) => {
    const { sketch } = openSketch(run);
    const dimension = dimensionOf(run, sketch, parameters);
    const known = sketch.constraints.find(other => bindsSame(other, dimension));
    const value = parameters.ChangeDimVal === 1 ? sizeOf(run, parameters.DimVal) : {};
    drive(run, sketch, { ...(known ?? dimension), ...value });
    const driven = openSketch(run).sketch;
    const renamed = driven.constraints.map(one =>
      one.id === known?.id ? { ...one, id: dimension.id } : one,
    );
    put(run, { ...driven, constraints: renamed });
    // The measured thing has another size now, so the text has to move.
    placeText(run, dimension.id, reader(run)(parameters.DimPosition));
  },
  editDimensionValueInSketch: (run, { DimId, DimVal }) => {
    const { sketch } = openSketch(run);
    const dimension = dimensionIn(sketch, DimId);
    drive(run, sketch, { ...dimension, ...sizeOf(run, DimVal) });
    if (dimension.type !== Kind.ANGLE) return;
    // The corner of two lines can lie anywhere now. The text would leave the view with it.
    const corner = anchorOf(dimension.type, spotsOf(sketch.curves, dimension));
    placeText(run, DimId, add(corner, dimension.text ?? [0, 0]));
  },
  modifyDimensionPostionInSketch: (run, { DimId, NewOrigin }) => {
    placeText(run, DimId, reader(run)(NewOrigin));
  },
};
