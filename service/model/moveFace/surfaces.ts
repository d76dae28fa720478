// What faces lie on, beyond their rims. Where a neighbour moves, a face grows or ends on its own surface.
import type { Mesh } from '../geometry/mesh.ts';
import { remembered } from '../geometry/remembered.ts';
import {
  across,
  add,
  cross,
  dot,
  type Frame,
  minus,
  placeBack,
  planeAxes,
  pointAt,
  pointsOf,
  size,
  times,
  turn,
  unit,
  type Vec3,
  WORLD,
} from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';

/** What keeps a point on a surface: how high it lies above that, which must stay 0, and the way up from there. */
export type Hold = { readonly height: (point: Vec3) => number; readonly up: (point: Vec3) => Vec3 };

export type Surface = {
  readonly kind: 'plane' | 'round' | 'free';
  /** For a point of the face, which may lie off its surface as far as the file is inexact. */
  readonly holds: (point: Vec3) => readonly Hold[];
  /** What keeps it on the straight line up the side of a cylinder or a cone. */
  readonly upright?: (point: Vec3) => Hold;
  /** Where a point lies on a cylinder or a cone: by its angle, along the axis, and away from that. */
  readonly around?: (point: Vec3) => readonly [angle: number, height: number, radius: number];
  /** The middle of a sphere, or of a cylinder at the height of the point. */
  readonly middle?: (point: Vec3) => Vec3;
};

/** How far a point may lie off in the end, and how far those of a file do. In millimetres. */
const [tolerance, near] = [1e-4, 1e-3];

const plane = (normal: Vec3): Hold => ({ height: point => dot(point, normal), up: () => normal });

/** Counts the height from that of a point. */
const from = ({ height, up }: Hold, point: Vec3): Hold => {
  const start = height(point);
  return { height: other => height(other) - start, up };
};

const on = (kind: Surface['kind'], hold: Hold): Surface => ({
  kind,
  holds: point => [from(hold, point)],
});

function aroundAxis(axis: Vec3, origin: Vec3, hold: Hold): Surface {
  const [x, y] = planeAxes(axis);
  return {
    ...on('round', hold),
    upright: point => from(plane(unit(cross(axis, minus(point, origin)))), point),
    around: point => {
      const way = minus(point, origin);
      const [right, up] = [dot(way, x), dot(way, y)];
      return [Math.atan2(up, right), dot(way, axis), Math.hypot(right, up)];
    },
  };
}

const sphere = (center: Vec3): Surface => ({
  ...on('round', {
    height: point => size(minus(point, center)),
    up: point => unit(minus(point, center)),
  }),
  middle: () => center,
});

const cylinder = (axis: Vec3, origin: Vec3): Surface => ({
  ...aroundAxis(axis, origin, {
    height: point => size(across(axis, minus(point, origin))),
    up: point => unit(across(axis, minus(point, origin))),
  }),
  middle: point => minus(point, across(axis, minus(point, origin))),
});

/** The sine is that of the angle between the axis and the sides. */
function cone(axis: Vec3, apex: Vec3, sine: number): Surface {
  const cosine = Math.sqrt(1 - sine ** 2);
  const out = (point: Vec3) => across(axis, minus(point, apex));
  return aroundAxis(axis, apex, {
    height: point => cosine * size(out(point)) - sine * dot(minus(point, apex), axis),
    up: point => minus(times(unit(out(point)), cosine), times(axis, sine)),
  });
}

/** Nothing is known of the surface but that it goes on straight, if at all, in one direction. */
const free = (along?: Vec3): Surface => {
  const fixed = along ? planeAxes(along) : [WORLD.x, WORLD.y, WORLD.z];
  return { kind: 'free', holds: point => fixed.map(way => from(plane(way), point)) };
};

export const surfaceOf = remembered(described);

function described({ A, D }: Plain<'ElementData'>): Surface {
  const { Norm, Axis, Origin } = (A?.Surface ?? {}) as Plain<'PlaneSurfaceData'> & Plain<'CylSurfaceData'>;
  if (Norm) return on('plane', plane(pointAt(Norm, 0)));
  if (Axis && Origin) return cylinder(pointAt(Axis, 0), pointAt(Origin, 0));
  return recognized(D?.[0] as Mesh);
}

type Spot = { readonly at: Vec3; readonly normal: Vec3 };

/** The normals tell whether a face without further data is round. */
function recognized({ V, N }: Mesh): Surface {
  const normals = pointsOf(N);
  // A pole may have none.
  const spots = pointsOf(V).flatMap((at, i) => {
    const normal = normals[i] ?? [0, 0, 0];
    return size(normal) > 0.5 ? { at, normal } : [];
  });
  const [first] = spots;
  if (!first) return free();
  const second = farthest(spots, ({ normal }) => size(minus(normal, first.normal)));
  const apart = minus(second.normal, first.normal);
  const third = farthest(spots, ({ normal }) => size(cross(minus(normal, first.normal), apart)));
  const isAll = (isNear: (spot: Spot) => boolean) => spots.every(isNear);
  if (size(apart) < 1e-5)
    return isAll(({ at }) => Math.abs(dot(minus(at, first.at), first.normal)) < near)
      ? on('plane', plane(first.normal))
      : free();

  const radius = dot(minus(second.at, first.at), apart) / dot(apart, apart);
  const below = ({ at, normal }: Spot) => minus(at, times(normal, radius));
  const center = below(first);
  if (isAll(spot => size(minus(below(spot), center)) < near)) return sphere(center);

  // On a cylinder, a cone and everything that was pulled along a line, the normals go around the axis.
  const around = cross(apart, minus(third.normal, first.normal));
  const axis = unit(size(around) > 1e-5 ? around : cross(first.normal, second.normal));
  const sine = dot(first.normal, axis);
  if (!isAll(({ normal }) => Math.abs(dot(normal, axis) - sine) < 1e-5)) return free();
  if (Math.abs(sine) < 1e-5)
    return isAll(spot => size(across(axis, minus(below(spot), center))) < near)
      ? cylinder(axis, center)
      : free(axis);
  const sides = [first, second, third].map(({ at, normal }) => from(plane(normal), at));
  const apex = meet(sides, first.at);
  if (!apex || !isAll(({ at, normal }) => Math.abs(dot(minus(apex, at), normal)) < near)) return free();
  const way = Math.sign(dot(minus(first.at, apex), axis));
  return cone(times(axis, way), apex, Math.abs(sine));
}

const farthest = (spots: readonly Spot[], measure: (spot: Spot) => number): Spot =>
  spots.reduce((best, spot) => (measure(spot) > measure(best) ? spot : best));

/** The same in another place. */
export const movedHold = ({ height, up }: Hold, frame: Frame): Hold => ({
  height: point => height(placeBack(frame, point)),
  up: point => turn(frame, up(placeBack(frame, point))),
});

/** The point nearest to the start where all heights are 0. */
export function meet(holds: readonly Hold[], start: Vec3): Vec3 | undefined {
  let point = start;
  for (let step = 0; step < 30; step += 1) {
    const ways: Vec3[] = [];
    let shift: Vec3 = [0, 0, 0];
    for (const { height, up } of holds) {
      const slope = up(point);
      const rest = ways.reduce((left, way) => across(way, left), slope);
      // It runs along the others, so it decides nothing here, but the point must lie on it in the end.
      if (size(rest) < 1e-3) continue;
      const way = unit(rest);
      shift = minus(shift, times(way, (height(point) + dot(slope, shift)) / size(rest)));
      ways.push(way);
    }
    point = add(point, shift);
    if (size(shift) < 1e-10) break;
  }
  return holds.every(({ height }) => Math.abs(height(point)) < tolerance) ? point : undefined;
}
