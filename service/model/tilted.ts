// A plane face that is tilted cuts its neighbours elsewhere: its rim slides along them instead of leaving them.
import type { Plain } from './records.ts';
import type { Surface } from './stretches.ts';
import {
  add,
  cross,
  dot,
  type Frame,
  minus,
  place,
  pointAt,
  pointsOf,
  print,
  size,
  times,
  turn,
  unit,
  type Vec3,
} from './vector.ts';

type Elements = ReadonlyMap<number, Plain<'ElementData'>>;

export const isTilting = ({ x, y, z }: Frame): boolean => x[0] + y[1] + z[2] < 3 - 1e-9;

/** Where the points of the face's rim go that have only planes and cylinders beside them. */
export function slidingPoints(elements: Elements, faces: readonly number[], frame: Frame): Map<string, Vec3> {
  const slid = new Map<string, Vec3>();
  for (const id of faces) {
    const face = elements.get(id);
    const normal = (face?.A?.Surface as Surface)?.Norm;
    const points = pointsOf(face?.D?.[0]?.V ?? []);
    const [start] = points;
    if (!normal || !start) continue;
    const plane = { at: place(frame, start), normal: turn(frame, pointAt(normal, 0)) };
    const beside = surfacesBeside(elements, id, new Set(points.map(print)));
    for (const point of points) {
      const way = wayAlong(beside.get(print(point)) ?? [], pointAt(normal, 0));
      const steepness = way ? dot(way, plane.normal) : 0;
      if (way && Math.abs(steepness) > 0.05)
        slid.set(print(point), add(point, times(way, dot(minus(plane.at, point), plane.normal) / steepness)));
    }
  }
  return slid;
}

function surfacesBeside(elements: Elements, own: number, rim: ReadonlySet<string>): Map<string, Surface[]> {
  const beside = new Map<string, Surface[]>();
  for (const [id, { A, D }] of elements) {
    if (id === own || D?.[0]?.T !== 't') continue;
    for (const key of new Set(pointsOf(D[0].V ?? []).map(print)))
      if (rim.has(key)) beside.set(key, [...(beside.get(key) ?? []), A?.Surface as Surface]);
  }
  return beside;
}

/** The direction that stays on all these surfaces. A free form has none. */
function wayAlong(surfaces: readonly Surface[], up: Vec3): Vec3 | undefined {
  if (surfaces.some(surface => !surface?.Norm && !surface?.Axis)) return undefined;
  const axis = surfaces.find(surface => surface?.Axis)?.Axis;
  if (axis) return pointAt(axis, 0);
  const [first, ...others] = surfaces.flatMap(surface => (surface?.Norm ? [pointAt(surface.Norm, 0)] : []));
  if (!first) return undefined;
  const corner = others.map(other => cross(first, other)).find(way => size(way) > 1e-3);
  return unit(corner ?? minus(up, times(first, dot(up, first))));
}
