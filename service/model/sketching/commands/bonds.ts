// Constraints as commands tell them.
import { type Parameters, type Point, Refusal, type Run } from '../../commands/command.ts';
import { distance, type Vec2 } from '../../geometry/flat.ts';
import type { Frame } from '../../geometry/vector.ts';
import type { Plain } from '../../messages/records.ts';
import { point, type Shape } from '../../sketchShapes/shapes.ts';
import { isWhole, Snap } from '../../sketchShapes/spots.ts';
import type { Constraint, Place, SketchData } from '../../state/sketch.ts';
import { elementIn, inPlane, piercings, projected } from '../modelInPlane.ts';
import { Kind, touchInside } from '../solving/constraints.ts';
import { spotsOf } from '../solving/settle.ts';
import type { Bond, Picked } from './Bond.ts';

/** Slots that a constraint doesn't need hold nothing but zeros. */
export const isMeant = ({ id, snap }: Picked): boolean => id !== 0 || snap === Snap.ORIGIN;

/** The elements that a constraint or a dimension names. */
export const picksOf = (parameters: Parameters): (Picked & { readonly at: Point })[] =>
  ['First', 'Second', 'Third'].flatMap(which => {
    const id = parameters[`${which}SnapId`];
    return id === undefined
      ? []
      : [{ id, snap: parameters[`${which}SnapType`], at: parameters[`${which}PickPnt`] }];
  });

/** Eleven numbers: the kind, then id, point and position of two elements. */
export function bondOfRow([type = 0, ...rest]: readonly number[]): Bond {
  const pick = ([id = 0, snap = 0, x = 0, y = 0, z = 0]: readonly number[]) => ({
    id,
    snap,
    at: { x, y, z },
  });
  return { type, picks: [pick(rest.slice(0, 5)), pick(rest.slice(5))] };
}

const names = [
  'niType',
  'firstId',
  'firstSnapeType',
  'firstPosX',
  'firstPosY',
  'firstPosZ',
  'secondId',
  'secondSnapeType',
  'secondPosX',
  'secondPosY',
  'secondPosZ',
] as const;

/** The same numbers by their names. */
export type BondRecord = Readonly<Record<(typeof names)[number], number>>;
export const bondOfRecord = (record: BondRecord): Bond => bondOfRow(names.map(name => record[name]));

const closest = (points: readonly Vec2[], to: Vec2): Vec2 | undefined =>
  points.toSorted((a, b) => distance(a, to) - distance(b, to))[0];

/** How a constraint sees a piece of the model. An edge may pass through the plane in several places. */
export function seenBy(
  type: number,
  element: Plain<'ElementData'>,
  frame: Frame,
  near: Vec2 = [0, 0],
): Shape | undefined {
  if (type !== Kind.PENETRATION) return projected(element, frame);
  const place = closest(piercings(element, frame), near);
  return place && point(place);
}

function placeOf(run: Run, { curves, frame }: SketchData, type: number, picked: Picked): Place {
  const { id, at } = picked;
  const snap = picked.snap === Snap.ON_CURVE ? Snap.ALL : picked.snap;
  const curve = curves.find(known => known.id === id);
  if (id === 0) return { id, snap, outside: point([0, 0]) };
  const to = at && inPlane(frame)([at.x, at.y, at.z]);
  if (!curve) {
    const outside = seenBy(type, elementIn(run, id), frame, to);
    if (!outside) throw new Refusal('所选图元不穿过草图平面');
    return { id, snap, outside };
  }
  const knot = snap === Snap.KNOT && to && closest(curve.points, to);
  return knot ? { id, snap, knot: curve.points.indexOf(knot) } : { id, snap };
}

/** The constraint that a command means. New curves stand in the sketch already; their ids are in the order of making. */
export function constraintOf(
  run: Run,
  sketch: SketchData,
  created: readonly number[],
  bond: Bond,
): Constraint {
  const picks = bond.picks
    .filter(isMeant)
    .map(pick => (pick.id < 0 ? { ...pick, id: created[-1 - pick.id] ?? 0 } : pick));
  const on = picks.map(pick => placeOf(run, sketch, bond.type, pick));
  const [first] = on;
  if (!first) throw new Refusal('请选择图元');
  const { picks: _, ...rest } = bond;
  const constraint = { ...rest, id: run.document.nextId(), on };
  const spots = spotsOf(sketch.curves, constraint);
  const wholes = spots.filter(isWhole).length;
  switch (bond.type) {
    case Kind.COINCIDENCE:
    case Kind.POINT_ON_CURVE:
    case Kind.CROSS_POINT:
      return { ...constraint, type: wholes > 0 ? Kind.POINT_ON_CURVE : Kind.COINCIDENCE };
    case Kind.TANGENT:
      return {
        ...constraint,
        on: on.map(place => ({ ...place, snap: Snap.ALL })),
        value: spots[0] && spots[1] && touchInside(spots[0], spots[1]) ? 1 : 0,
      };
    case Kind.GROUND:
      return {
        ...constraint,
        on: [first, { ...first, outside: sketch.curves.find(({ id }) => id === first.id) ?? first.outside }],
      };
    default:
      return constraint;
  }
}
