// Corners rounded by an arc.
import { add, cross, distance, left, minus, size, times, unit, type Vec2 } from '../../sketches/flat.ts';
import { arc, at, lengthOf, nearest, type Shape, slopeAt } from '../../sketches/shapes.ts';
import { Snap } from '../../sketches/spots.ts';
import { type Command, Refusal } from '../../state/command.ts';
import { beside } from '../beside.ts';
import { Kind } from '../constraints.ts';
import { crossings, endless } from '../crossings.ts';
import { spaceOf } from '../elements.ts';
import type { Bond } from '../joints.ts';
import { atArms, type Corner, type Cut, cornerOf, cut, leaves, upToCorner } from './corners.ts';
import { draw, openSketch } from './openSketch.ts';
import { handlePreview } from './previews.ts';
import { sizeOf } from './sizes.ts';

/** Slopes are found by steps of this size along a curve. */
const STEP = 1e-5;

type Rounding = { readonly center: Vec2; readonly places: readonly [number, number] };

/** A curve, and how far to its left the centre of an arc lies that touches it. */
type Touched = readonly [curve: Shape, aside: number];

const centerAt = ([curve, aside]: Touched, place: number): Vec2 =>
  add(at(curve, place), times(left(unit(slopeAt(curve, place))), aside));

/** Where an arc touches both curves whose centre is known only roughly. */
function touching(touched: readonly [Touched, Touched], center: Vec2): Rounding | undefined {
  let places = touched.map(([curve]) => nearest(curve, center)) as [number, number];
  for (let round = 0; round < 20; round += 1) {
    const [one, other] = touched.map((each, i) => centerAt(each, places[i] ?? 0)) as [Vec2, Vec2];
    const gap = minus(other, one);
    if (size(gap) < 1e-9) return { center: one, places };
    const slopes = touched.map((each, i) => {
      const [before, after] = [-STEP, STEP].map(step => centerAt(each, (places[i] ?? 0) + step));
      return times(minus(after ?? one, before ?? one), 1 / (2 * STEP));
    });
    const [along, across] = slopes as [Vec2, Vec2];
    const turn = cross(along, across);
    places = [places[0] + cross(gap, across) / turn, places[1] + cross(gap, along) / turn];
  }
  return undefined;
}

/** Whether the arc leads on where the arms end, and not back. */
function goesOn({ arms }: Corner, { center, places }: Rounding): boolean {
  const ends = arms.map(({ curve }, i) => minus(at(curve, places[i] ?? 0), center)) as [Vec2, Vec2];
  const turn = Math.sign(cross(...ends));
  return arms.every(({ curve, corner, side }, i) => {
    const place = places[i] ?? corner;
    const onward = times(slopeAt(curve, place), i === 0 ? -side : side);
    return (place - corner) * side > 0 && turn * cross(ends[i] ?? center, onward) > 0;
  });
}

/** The arc that touches both arms, unless one of them is too short for it. */
function roundingOf(corner: Corner, radius: number): Rounding | undefined {
  const [first, second] = corner.arms.map(arm =>
    [radius, -radius].flatMap(aside => {
      const course = beside(upToCorner(arm), aside);
      return course ? { course, touched: [arm.curve, aside] as const } : [];
    }),
  );
  const found = (first ?? []).flatMap(a =>
    (second ?? []).flatMap(b =>
      crossings(a.course, b.course, endless(a.course), endless(b.course)).flatMap(
        ({ at }) => touching([a.touched, b.touched], at) ?? [],
      ),
    ),
  );
  const fits = (rounding: Rounding) =>
    goesOn(corner, rounding) && corner.arms.every((arm, i) => leaves(arm, rounding.places[i] ?? arm.corner));
  return found.sort((a, b) => distance(a.center, corner.at) - distance(b.center, corner.at)).find(fits);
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

/** The arc of a radius in a corner, and where the arms lead up to it. */
export function filletIn(corner: Corner, radius: number): Cut | undefined {
  const rounding = roundingOf(corner, radius);
  return rounding && { places: rounding.places, shape: arcOf(corner, rounding).shape };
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
