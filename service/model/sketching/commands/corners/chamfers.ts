// Corners cut off by a line.
import { type Command, type Parameters, Refusal, type Run } from '../../../commands/command.ts';
import { between, cross, dot, minus, times, type Vec2 } from '../../../geometry/flat.ts';
import { at, lengthOf, line, slopeAt } from '../../../sketchShapes/shapes.ts';
import { Snap } from '../../../sketchShapes/spots.ts';
import type { GivenValue } from '../../../state/sketch.ts';
import { dimensionData } from '../../dimensions.ts';
import { isDimension, Kind } from '../../solving/constraints.ts';
import { sizeOf } from '../givenValues.ts';
import { draw, openSketchOf } from '../openSketch.ts';
import { handlePreview } from '../previews.ts';
import { atArms, type Corner, type Cut, cornerOf, cut, cutEnd, leaves } from './corners.ts';

const isByAngle = ({ ChamferType }: Parameters): boolean => ChamferType === 1;

type Sizes = readonly [GivenValue, GivenValue];

/** Between the arms. */
function openingOf({ arms }: Corner): number {
  const [a, b] = arms.map(({ curve, side }) => times(slopeAt(curve, 0), side)) as [Vec2, Vec2];
  return Math.abs(Math.atan2(cross(a, b), dot(a, b)));
}

const inRadians = ({ value }: GivenValue) => (value * Math.PI) / 180;

/** How far from the corner the chamfer begins on the first curve and ends on the second. */
function reachOf(corner: Corner, [first, second]: Sizes, byAngle: boolean): [number, number] {
  if (!byAngle) return [first.value, second.value];
  const slant = inRadians(second);
  return [first.value, (first.value * Math.sin(slant)) / Math.sin(openingOf(corner) + slant)];
}

/** Each size has to be smaller than this, or nothing is left of an arm. */
function limitsOf(corner: Corner, [first, second]: Sizes, byAngle: boolean): [number, number] {
  const [one, other] = corner.arms.map(
    ({ curve, corner: start, side }) => lengthOf(curve) * (side > 0 ? 1 - start : start),
  ) as [number, number];
  if (!byAngle) return [one, other];
  const [opening, slant] = [openingOf(corner), inRadians(second)];
  const widest = Math.atan2(other * Math.sin(opening), first.value - other * Math.cos(opening));
  return [Math.min(one, (other * Math.sin(opening + slant)) / Math.sin(slant)), (widest * 180) / Math.PI];
}

const sizesOf = (run: Run, parameters: Parameters) =>
  [
    sizeOf(run, parameters.Distance1),
    sizeOf(run, isByAngle(parameters) ? parameters.Angle : parameters.Distance2),
  ] as const;

const half = (given: unknown, { value }: GivenValue, limit: number) =>
  limit > 0 && value > limit * (1 - 1e-6) ? { variableValue: limit / 2, variableName: null } : given;

/** The same, but what is too large becomes half of what there is, because no user has chosen it yet. */
function fitted(run: Run, given: Parameters): Parameters {
  const byAngle = isByAngle(given);
  const corner = cornerOf(run, given);
  // By a wider angle not even the shortest chamfer leads to the second line.
  const widest = 180 - (openingOf(corner) * 180) / Math.PI;
  const parameters = byAngle ? { ...given, Angle: half(given.Angle, sizesOf(run, given)[1], widest) } : given;
  const sizes = sizesOf(run, parameters);
  const limits = limitsOf(corner, sizes, byAngle);
  return {
    ...parameters,
    Distance1: half(parameters.Distance1, sizes[0], limits[0]),
    Distance2: byAngle ? parameters.Distance2 : half(parameters.Distance2, sizes[1], limits[1]),
  };
}

/** The line that cuts the corner off, unless it would leave nothing of an arm. */
export function chamferIn(corner: Corner, sizes: Sizes, byAngle: boolean): Cut | undefined {
  const reach = reachOf(corner, sizes, byAngle);
  const places = corner.arms.map(
    ({ curve, corner: start, side }, i) => start + (side * (reach[i] ?? 0)) / lengthOf(curve),
  ) as [number, number];
  if (!(reach[1] > 0) || !corner.arms.every((arm, i) => leaves(arm, places[i] ?? 0))) return undefined;
  const [from, to] = corner.arms.map(({ curve }, i) => at(curve, places[i] ?? 0)) as [Vec2, Vec2];
  return { places, shape: line(from, to) };
}

/** The chamfer keeps its sizes by dimensions from the old corner. */
function createChamfer(run: Run, parameters: Parameters): void {
  const byAngle = isByAngle(parameters);
  const corner = cornerOf(run, parameters);
  const { arms } = corner;
  if (arms.some(({ curve }) => curve.kind !== 'line')) throw new Refusal('请选择直线');
  const sizes = sizesOf(run, parameters);
  const chamfer = chamferIn(corner, sizes, byAngle);
  if (!chamfer) throw new Refusal('倒角过大');
  const { places, shape } = chamfer;

  const ends = [at(shape, 0), at(shape, 1)] as const;
  const old = { id: cut(run, corner, places, true), snap: Snap.POINT };
  const aside = times(minus(corner.at, between(...ends)), 0.5);
  const distanceTo = (snap: number, size: GivenValue) => ({
    type: Kind.DISTANCE,
    picks: [old, { id: -1, snap }],
    text: aside,
    ...size,
  });
  const angle = {
    type: Kind.ANGLE,
    picks: [
      { id: arms[0].curve.id, snap: cutEnd(arms[0]) },
      { id: -1, snap: Snap.END },
    ],
    text: times(minus(between(corner.at, ends[1]), ends[0]), 0.5),
    ...sizes[1],
  };
  draw(run, {
    shapes: [shape],
    bonds: [
      ...atArms(corner, [Snap.START, Snap.END], [Kind.COINCIDENCE]),
      distanceTo(Snap.START, sizes[0]),
      byAngle ? angle : distanceTo(Snap.END, sizes[1]),
    ],
  });
}

export const chamferCommands: Record<string, Command> = {
  createChamferCurve: createChamfer,
  /** It is made in a state that nobody keeps. */
  previewChamferCurve: handlePreview((run, parameters) => {
    const trial = { ...run };
    const byAngle = isByAngle(parameters);
    const shown = fitted(run, parameters);
    const limits = limitsOf(cornerOf(run, shown), sizesOf(run, shown), byAngle);
    createChamfer(trial, shown);
    const { sketch } = openSketchOf(trial);
    const names = ['distance1', byAngle ? 'angle' : 'distance2'];
    return {
      shapes: sketch.curves.slice(-1),
      HandleData: sketch.constraints
        .filter(isDimension)
        .slice(-2)
        .map((size, i) => ({ RefParam: names[i], DimensionData: dimensionData(size, sketch) })),
      ParamData: { MaxDistance1: limits[0], [byAngle ? 'MaxAngle' : 'MaxDistance2']: limits[1] },
    };
  }),
};
