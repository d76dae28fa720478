// Corners rounded by an arc.
import { cross, distance, minus, unit, type Vec2 } from '../../sketches/flat.ts';
import { arc, at, lengthOf, nearest, type Shape } from '../../sketches/shapes.ts';
import { Snap } from '../../sketches/spots.ts';
import { type Command, Refusal } from '../../state/command.ts';
import { beside } from '../beside.ts';
import { Kind } from '../constraints.ts';
import { crossings, endless } from '../crossings.ts';
import { spaceOf } from '../elements.ts';
import type { Bond } from '../joints.ts';
import { atArms, type Corner, cornerOf, cut, leaves } from './corners.ts';
import { draw, openSketch } from './openSketch.ts';
import { handlePreview } from './previews.ts';
import { sizeOf } from './sizes.ts';

type Rounding = { readonly center: Vec2; readonly places: readonly [number, number] };

/** The arc that touches both arms, unless one of them is too short for it. */
function roundingOf({ at: corner, arms }: Corner, radius: number): Rounding | undefined {
  const [first, second] = arms.map(({ curve }) =>
    [radius, -radius].flatMap(aside => beside(curve, aside) ?? []),
  );
  const centers = (first ?? []).flatMap(a =>
    (second ?? []).flatMap(b => crossings(a, b, endless(a), endless(b)).map(({ at }) => at)),
  );
  return centers
    .sort((a, b) => distance(a, corner) - distance(b, corner))
    .map(center => ({ center, places: arms.map(({ curve }) => nearest(curve, center)) as [number, number] }))
    .find(({ places }) =>
      arms.every((arm, i) => {
        const place = places[i] ?? arm.corner;
        return (place - arm.corner) * arm.side > 0 && leaves(arm, place);
      }),
    );
}

function largestRadius(corner: Corner): number {
  let [fits, tooLarge] = [0, lengthOf(corner.arms[0].curve) + lengthOf(corner.arms[1].curve)];
  // Into a wide corner fit arcs that are much larger than its sides, until they are as good as straight.
  if (roundingOf(corner, tooLarge)) [fits, tooLarge] = [tooLarge, 1000 * tooLarge];
  for (let round = 0; round < 24; round += 1) {
    const radius = (fits + tooLarge) / 2;
    if (roundingOf(corner, radius)) fits = radius;
    else tooLarge = radius;
  }
  return fits;
}

/** The arc between the arms, and which of its ends lies on the first. */
function arcOf(
  { arms }: Corner,
  { center, places }: Rounding,
): { shape: Shape; ends: readonly [number, number] } {
  const [a, b] = arms.map(({ curve }, i) => at(curve, places[i] ?? 0)) as [Vec2, Vec2];
  return cross(minus(a, center), minus(b, center)) > 0
    ? { shape: arc(center, a, b), ends: [Snap.START, Snap.END] }
    : { shape: arc(center, b, a), ends: [Snap.END, Snap.START] };
}

export const filletCommands: Record<string, Command> = {
  createFilletCurve: (run, parameters) => {
    const corner = cornerOf(run, parameters);
    const driven = sizeOf(run, parameters.Radius);
    const rounding = roundingOf(corner, driven.value);
    if (!rounding) throw new Refusal('圆角半径过大');
    const { shape, ends } = arcOf(corner, rounding);
    cut(run, corner, rounding.places);
    const radius: Bond = { type: Kind.RADIUS, picks: [{ id: -1, snap: Snap.ALL }], ...driven };
    draw(run, {
      shapes: [shape],
      bonds: [...atArms(corner, ends, [Kind.COINCIDENCE, Kind.TANGENT]), radius],
    });
  },
  /**
   * A radius that is too large is replaced by half of the largest possible one, because the user hasn't chosen the first
   * radius himself. The largest would leave nothing of the shorter side.
   */
  previewFilletCurve: handlePreview((run, parameters) => {
    const corner = cornerOf(run, parameters);
    const MaxRadius = largestRadius(corner);
    const wanted = sizeOf(run, parameters.Radius).value;
    const Length = wanted > MaxRadius ? MaxRadius / 2 : wanted;
    const rounding = roundingOf(corner, Length);
    if (!rounding) throw new Refusal('无法创建圆角');
    const { shape } = arcOf(corner, rounding);
    const { point, direction } = spaceOf(openSketch(run).sketch.frame);
    const Origin = point(at(shape, 0.5));
    const Direction = direction(unit(minus(at(shape, 0.5), rounding.center)));
    const DefineData = { kind: 'RadiusHandleData' as const, Origin, Direction, Length };
    return {
      shapes: [shape],
      HandleData: [{ RefParam: 'radius', DefineData }],
      ParamData: { MinRadius: 0, MaxRadius },
    };
  }),
};
