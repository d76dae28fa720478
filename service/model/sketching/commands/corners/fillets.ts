// Corners rounded by an arc.
import { type Command, Refusal } from '../../../commands/command.ts';
import { add, cross, distance, left, minus, size, times, unit, type Vec2 } from '../../../geometry/flat.ts';
import { beside } from '../../../sketchShapes/beside.ts';
import { crossings, endless } from '../../../sketchShapes/crossings.ts';
import {
  type Arc,
  arc,
  at,
  isClosed,
  lengthOf,
  nearest,
  type Shape,
  slopeAt,
} from '../../../sketchShapes/shapes.ts';
import { Snap } from '../../../sketchShapes/spots.ts';
import { spaceOf } from '../../elements.ts';
import { Kind } from '../../solving/constraints.ts';
import type { Bond } from '../Bond.ts';
import { sizeOf } from '../givenValues.ts';
import { draw, openSketchOf } from '../openSketch.ts';
import { handlePreview } from '../previews.ts';
import { atArms, type Corner, type Cut, cornerOf, cut, leaves, type Side, upToCorner } from './corners.ts';

type Places = readonly [number, number];
type Rounding = { readonly center: Vec2; readonly places: Places };

/** A curve, and how far to its left the centre of an arc lies that touches it. */
type Touched = readonly [curve: Shape, aside: number];

const centerAt = ([curve, aside]: Touched, place: number): Vec2 =>
  add(at(curve, place), times(left(unit(slopeAt(curve, place))), aside));

/** How the centre moves on with the place. */
function paceAt(touched: Touched, place: number): Vec2 {
  const step = 1e-5;
  return times(minus(centerAt(touched, place + step), centerAt(touched, place - step)), 1 / (2 * step));
}

/** Where an arc touches both curves, from places near by. */
function touching(a: Touched, b: Touched, near: Places): Rounding | undefined {
  let [here, there] = near;
  for (let round = 0; round < 20; round += 1) {
    const center = centerAt(a, here);
    const gap = minus(centerAt(b, there), center);
    if (size(gap) < 1e-9) return { center, places: [here, there] };
    const [along, across] = [paceAt(a, here), paceAt(b, there)];
    const turn = cross(along, across);
    here += cross(gap, across) / turn;
    there += cross(gap, along) / turn;
  }
  return undefined;
}

/** From the centre to where the arc begins and ends. */
const armsOf = ({ center, places }: Rounding, sides: readonly Side[]) =>
  sides.map(({ curve }, i) => minus(at(curve, places[i] ?? 0), center)) as [Vec2, Vec2];

/** Whether the arc leads on where the sides end, and not back. It turns left from the first to the second, or right. */
function leadsOn(sides: readonly Side[], rounding: Rounding, turn: number): boolean {
  const arms = armsOf(rounding, sides);
  return sides.every(({ curve, side }, i) => {
    const onward = times(slopeAt(curve, rounding.places[i] ?? 0), i === 0 ? -side : side);
    return isClosed(curve) || turn * cross(arms[i] ?? onward, onward) > 0;
  });
}

/** The arc that touches both arms, unless one of them is too short for it. */
function roundingOf({ at: corner, arms }: Corner, radius: number): Rounding | undefined {
  const [first = [], second = []] = arms.map(arm =>
    [radius, -radius].flatMap(aside => {
      const course = beside(upToCorner(arm), aside);
      return course ? { course, touched: [arm.curve, aside] as const } : [];
    }),
  );
  const found = first.flatMap(a =>
    second.flatMap(b =>
      crossings(a.course, b.course, endless(a.course), endless(b.course)).flatMap(({ at }) => {
        const near = [nearest(a.touched[0], at), nearest(b.touched[0], at)] as const;
        return touching(a.touched, b.touched, near) ?? [];
      }),
    ),
  );
  const fits = (rounding: Rounding) =>
    leadsOn(arms, rounding, Math.sign(cross(...armsOf(rounding, arms)))) &&
    arms.every((arm, i) => {
      const place = rounding.places[i] ?? arm.corner;
      return (place - arm.corner) * arm.side > 0 && leaves(arm, place);
    });
  return found.sort((a, b) => distance(a.center, corner) - distance(b.center, corner)).find(fits);
}

/** By so many steps an arc gets another radius. */
const STEPS = 20;

/**
 * The arc between the same sides when it has another radius: it rolls along them, into the corner or out of it. Undefined
 * if there is no room for that.
 */
export function rolled(sides: readonly [Side, Side], old: Arc, radius: number): Cut | undefined {
  const [center, from, to] = old.points;
  const [{ curve: a }, { curve: b }] = sides;
  const leftOf = (curve: Shape, place: number) =>
    Math.sign(cross(slopeAt(curve, place), minus(center, at(curve, place))));
  let places: Places = [nearest(a, from), nearest(b, to)];
  const [one, other] = [leftOf(a, places[0]), leftOf(b, places[1])];
  const before = distance(center, from);
  let shape: Shape = old;
  for (let step = 1; step <= STEPS; step += 1) {
    const aside = before + ((radius - before) * step) / STEPS;
    const next = touching([a, one * aside], [b, other * aside], places);
    if (!next || !leadsOn(sides, next, 1)) return undefined;
    places = next.places;
    shape = arc(next.center, at(a, places[0]), at(b, places[1]));
  }
  return sides.every((side, i) => leaves(side, places[i] ?? 0)) ? { places, shape } : undefined;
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
    // On the centre, a finger that means the text would get the point.
    const text = minus(corner.at, rounding.center);
    const radius: Bond = { type: Kind.RADIUS, picks: [{ id: -1, snap: Snap.ALL }], text, ...driven };
    draw(run, {
      shapes: [{ ...shape, isFillet: true }],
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
    const { point, direction } = spaceOf(openSketchOf(run).sketch.frame);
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
