// Corners cut off by a line.
import { type Command, type Parameters, Refusal, type Run } from '../../command.ts';
import { isDimension, Kind } from '../constraints.ts';
import { dimensionData } from '../dimensions.ts';
import { between, cross, dot, minus, times, type Vec2 } from '../flat.ts';
import { at, lengthOf, line, slopeAt } from '../shapes.ts';
import type { Driven } from '../sketch.ts';
import { Snap } from '../spots.ts';
import { atArms, type Corner, cornerOf, cut, cutEnd, leaves } from './corners.ts';
import { draw, openSketch } from './openSketch.ts';
import { handlePreview } from './previews.ts';
import { sizeOf } from './sizes.ts';

const isByAngle = ({ ChamferType }: Parameters): boolean => ChamferType === 1;

/** How far from the corner the chamfer begins on the first curve and ends on the second. */
function reachOf(
  { arms }: Corner,
  [first, second]: readonly [Driven, Driven],
  byAngle: boolean,
): [number, number] {
  if (!byAngle) return [first.value, second.value];
  const [a, b] = arms.map(({ curve, side }) => times(slopeAt(curve, 0), side)) as [Vec2, Vec2];
  const opening = Math.abs(Math.atan2(cross(a, b), dot(a, b)));
  const slant = (second.value * Math.PI) / 180;
  return [first.value, (first.value * Math.sin(slant)) / Math.sin(opening + slant)];
}

const sizesOf = (run: Run, parameters: Parameters) =>
  [
    sizeOf(run, parameters.Distance1),
    sizeOf(run, isByAngle(parameters) ? parameters.Angle : parameters.Distance2),
  ] as const;

/** What clients propose before the user has chosen a distance. */
const USUAL = 10;

/**
 * The same, but a distance that the user hasn't chosen and for which an arm is too short becomes half of that arm, so that
 * something is left of it.
 */
function fitted(run: Run, parameters: Parameters): Parameters {
  const corner = cornerOf(run, parameters);
  const sizes = sizesOf(run, parameters);
  const byAngle = isByAngle(parameters);
  const reach = reachOf(corner, sizes, byAngle);
  const shares = corner.arms.map((arm, i) => {
    const { curve, corner: start, side } = arm;
    const wanted = (reach[i] ?? 0) / lengthOf(curve);
    return leaves(arm, start + side * wanted) ? 1 : (side > 0 ? 1 - start : start) / 2 / wanted;
  });
  const [first = 1, second = 1] = byAngle ? shares.map(() => Math.min(...shares)) : shares;
  const shortened = (given: unknown, { value, variable }: Driven, share: number) =>
    share < 1 && value === USUAL && !variable ? { variableValue: value * share, variableName: null } : given;
  return {
    ...parameters,
    Distance1: shortened(parameters.Distance1, sizes[0], first),
    Distance2: byAngle ? parameters.Distance2 : shortened(parameters.Distance2, sizes[1], second),
  };
}

/** The chamfer keeps its sizes by dimensions from the old corner. */
function createChamfer(run: Run, parameters: Parameters): void {
  const byAngle = isByAngle(parameters);
  const corner = cornerOf(run, parameters);
  const { arms } = corner;
  if (arms.some(({ curve }) => curve.kind !== 'line')) throw new Refusal('请选择直线');
  const sizes = sizesOf(run, parameters);
  const reach = reachOf(corner, sizes, byAngle);
  const places = arms.map(
    ({ curve, corner: start, side }, i) => start + (side * (reach[i] ?? 0)) / lengthOf(curve),
  );
  if (!(reach[1] > 0) || !arms.every((arm, i) => leaves(arm, places[i] ?? 0))) throw new Refusal('倒角过大');

  const ends = arms.map(({ curve }, i) => at(curve, places[i] ?? 0)) as [Vec2, Vec2];
  const old = { id: cut(run, corner, places, true), snap: Snap.POINT };
  const aside = times(minus(corner.at, between(...ends)), 0.5);
  const distanceTo = (snap: number, size: Driven) => ({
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
    shapes: [line(...ends)],
    bonds: [
      ...atArms(corner, [Snap.START, Snap.END], [Kind.COINCIDENCE]),
      distanceTo(Snap.START, sizes[0]),
      byAngle ? angle : distanceTo(Snap.END, sizes[1]),
    ],
  });
}

export const chamferCommands: Record<string, Command> = {
  createChamferCurve: createChamfer,
  /** It is made in a state that nobody keeps. A proposal that is too large comes back smaller. */
  previewChamferCurve: handlePreview((run, parameters) => {
    const trial = { ...run };
    createChamfer(trial, fitted(run, parameters));
    const { sketch } = openSketch(trial);
    const names = ['distance1', isByAngle(parameters) ? 'angle' : 'distance2'];
    return {
      shapes: sketch.curves.slice(-1),
      HandleData: sketch.constraints
        .filter(isDimension)
        .slice(-2)
        .map((size, i) => ({ RefParam: names[i], DimensionData: dimensionData(size, sketch) })),
    };
  }),
};
