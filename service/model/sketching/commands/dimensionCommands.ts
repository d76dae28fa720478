// Dimensions: previewed while their text follows the finger, then made, moved and changed.
import { type Command, type Parameters, Refusal, type Run } from '../../commands/command.ts';
import { add, minus, type Vec2 } from '../../geometry/flat.ts';
import { bindsSame, type Constraint, type SketchData, Verdict } from '../../state/sketch.ts';
import { anchorOf, dimensionData } from '../dimensions.ts';
import { isDimension, Kind, measure } from '../solving/constraints.ts';
import { spotsOf } from '../solving/settle.ts';
import { constraintOf, picksOf } from './bonds.ts';
import { isFullyRounded, recut } from './corners/cornerSizes.ts';
import { type Measured, whatIsMeasured } from './dimensionPicks.ts';
import { sizeOf } from './givenValues.ts';
import { openSketchOf, put, reader } from './openSketch.ts';
import { dimensionPreview } from './previews.ts';
import { isMet, sized, withSizes } from './sizing.ts';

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

/** A new dimension may contradict others, and is marked then. One that held before keeps its value instead. */
function drive(run: Run, sketch: SketchData, dimension: Constraint): void {
  const next = driven(sketch, dimension) ?? nearlyDriven(sketch, dimension);
  if (!next) throw new Refusal('无法满足该尺寸');
  put(run, next);
}

/** By how much a size misses what was typed. The last is so little that it reads the same, and `leaves` still finds a side. */
const MISSES = [0.1, 0.01, 1.1e-4];

/**
 * Where fillets would leave nothing of a side, a scrap of it stays, as when they are drawn so large. The side gets there in
 * steps, because one that shrinks so far at once counts as vanished.
 */
function nearlyDriven(sketch: SketchData, dimension: Constraint): SketchData | undefined {
  const { type, value = 0, variable } = dimension;
  // A variable keeps its value.
  if (variable || !sketch.curves.some(({ isFillet }) => isFillet)) return undefined;
  for (const way of type === Kind.RADIUS ? [-1] : [1, -1]) {
    const next = MISSES.reduce<SketchData | undefined>(
      (known, miss) => known && driven(known, { ...dimension, value: value + way * miss }),
      sketch,
    );
    if (next && isFullyRounded(next)) return next;
  }
  return undefined;
}

/** The sketch with a dimension that has its value, or may be marked. */
function driven(sketch: SketchData, dimension: Constraint): SketchData | undefined {
  const isNew = !sketch.constraints.some(({ id }) => id === dimension.id);
  const given = withSizes(sketch, [dimension]);
  const cut = recut(given, dimension);
  const next = cut && sized(given, [dimension], cut);
  const made = next?.constraints.find(({ id }) => id === dimension.id);
  return made?.status !== Verdict.FAILED && next && (isNew || isMet(next, dimension)) ? next : undefined;
}

function dimensionIn({ constraints }: SketchData, wanted: number): Constraint {
  const dimension = constraints.find(one => one.id === wanted && isDimension(one));
  if (!dimension) throw new Refusal('尺寸不存在');
  return dimension;
}

function placeText(run: Run, id: number, at: Vec2): void {
  const { sketch } = openSketchOf(run);
  const dimension = dimensionIn(sketch, id);
  const { text } = readOff(sketch, dimension, at);
  const constraints = sketch.constraints.map(one => (one === dimension ? { ...one, text } : one));
  put(run, { ...sketch, constraints });
}

export const dimensionCommands: Record<string, Command> = {
  previewDimension: dimensionPreview((run, parameters) => {
    const { sketch } = openSketchOf(run);
    return dimensionData(dimensionOf(run, sketch, parameters), sketch);
  }),
  /** If the same is measured already, that dimension comes here, as a new one for whose value clients ask. */
  createDimension: (run, parameters) => {
    const { sketch } = openSketchOf(run);
    const dimension = dimensionOf(run, sketch, parameters);
    const known = sketch.constraints.find(other => bindsSame(other, dimension));
    const value = parameters.ChangeDimVal === 1 ? sizeOf(run, parameters.DimVal) : {};
    drive(run, sketch, { ...(known ?? dimension), ...value });
    const driven = openSketchOf(run).sketch;
    const renamed = driven.constraints.map(one =>
      one.id === known?.id ? { ...one, id: dimension.id } : one,
    );
    put(run, { ...driven, constraints: renamed });
    // The measured thing has another size now, so the text has to move.
    placeText(run, dimension.id, reader(run)(parameters.DimPosition));
  },
  editDimensionValueInSketch: (run, { DimId, DimVal }) => {
    const { sketch } = openSketchOf(run);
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
