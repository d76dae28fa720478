// Constraints as commands tell them, and those that new curves bring along.
import { type Point, Refusal, type Run } from '../command.ts';
import { Kind, touchInside } from './constraints.ts';
import { cross, distance, unit, type Vec2 } from './flat.ts';
import { elementIn, inPlane, pierced, projected } from './outside.ts';
import { spotsOf } from './settle.ts';
import { at, isClosed, point, type Shape, slopeAt } from './shapes.ts';
import type { Constraint, Place, SketchData } from './sketch.ts';
import { isWhole, Snap } from './spots.ts';

/** An element and the point of it that is meant. The curves that the same command makes count from -1 down. */
export type Picked = { readonly id: number; readonly snap: number; readonly at?: Point };
export type Bond = Omit<Constraint, 'id' | 'on'> & { readonly picks: readonly Picked[] };

const ORIGIN = 20;
/** Slots that a constraint doesn't need hold nothing but zeros. */
const isMeant = ({ id, snap }: Picked) => id !== 0 || snap === ORIGIN;

/** Eleven numbers: the kind, then id, point and position of two elements. */
export function bondOfRow([type = 0, ...rest]: readonly number[]): Bond {
  const pick = ([id = 0, snap = 0, x = 0, y = 0, z = 0]: readonly number[]) => ({
    id,
    snap,
    at: { x, y, z },
  });
  return { type, picks: [pick(rest.slice(0, 5)), pick(rest.slice(5))] };
}

/** The same numbers by their names. */
export type BondRecord = { readonly niType: number } & Readonly<
  Record<`${'first' | 'second'}${'Id' | 'SnapeType' | 'PosX' | 'PosY' | 'PosZ'}`, number>
>;

export function bondOfRecord(record: BondRecord): Bond {
  const pick = (which: 'first' | 'second') => ({
    id: record[`${which}Id`],
    snap: record[`${which}SnapeType`],
    at: { x: record[`${which}PosX`], y: record[`${which}PosY`], z: record[`${which}PosZ`] },
  });
  return { type: record.niType, picks: [pick('first'), pick('second')] };
}

function placeOf(run: Run, { curves, frame }: SketchData, { id, snap, at }: Picked): Place {
  const curve = curves.find(known => known.id === id);
  if (id === 0) return { id, snap, outside: point([0, 0]) };
  if (!curve) return { id, snap, outside: projected(elementIn(run, id), frame) };
  if (snap !== Snap.KNOT || !at) return { id, snap };
  const to = inPlane(frame)([at.x, at.y, at.z]);
  const near = curve.points.reduce((best, here) => (distance(here, to) < distance(best, to) ? here : best));
  return { id, snap, knot: curve.points.indexOf(near) };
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
  const on = picks.map(pick => placeOf(run, sketch, pick));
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
    case Kind.PENETRATION:
      return {
        ...constraint,
        on: on.map(place =>
          place.outside && place.id !== 0
            ? { ...place, outside: pierced(elementIn(run, place.id), sketch.frame) }
            : place,
        ),
      };
    default:
      return constraint;
  }
}

const ends = (shape: Shape): (readonly [snap: number, at: Vec2])[] => {
  if (shape.kind === 'point') return [[Snap.POINT, shape.points[0]]];
  if (isClosed(shape)) return [];
  return [
    [Snap.START, at(shape, 0)],
    [Snap.END, at(shape, 1)],
  ];
};

const directionAt = (shape: Shape, snap: number) => unit(slopeAt(shape, snap === Snap.START ? 0 : 1));

/** Ends that lie on each other stay together, and smooth joints stay smooth. */
export function joints(shapes: readonly Shape[]): Bond[] {
  const all = shapes.flatMap((shape, i) =>
    ends(shape).map(([snap, at]) => ({ shape, id: -1 - i, snap, at })),
  );
  return all.flatMap((end, i) => {
    const other = all.slice(0, i).find(before => before.id !== end.id && distance(before.at, end.at) < 1e-6);
    if (!other) return [];
    const picks = [other, end].map(({ id, snap }) => ({ id, snap }));
    const turn = cross(directionAt(end.shape, end.snap), directionAt(other.shape, other.snap));
    const smooth = Math.abs(turn) < 1e-6 && [end, other].some(({ shape }) => shape.kind !== 'line');
    const bonds = [{ type: Kind.COINCIDENCE, picks }];
    return smooth && end.shape.kind !== 'point' ? [...bonds, { type: Kind.TANGENT, picks }] : bonds;
  });
}

/** Lines that lie along an axis of the sketch stay there. */
export function upright(shapes: readonly Shape[]): Bond[] {
  return shapes.flatMap((shape, i) => {
    if (shape.kind !== 'line') return [];
    const [x, y] = directionAt(shape, Snap.START);
    const type = Math.abs(y) < 1e-9 ? Kind.HORIZONTAL : Math.abs(x) < 1e-9 ? Kind.VERTICAL : undefined;
    return type === undefined ? [] : [{ type, picks: [{ id: -1 - i, snap: Snap.ALL }] }];
  });
}
