// The bits of curves and faces, as the kernel's messages describe them.
import { Vector3 } from 'three';
import type { Triangles } from '../geometry/mesh.ts';
import { add, minus, planeAxes, pointsOf, print, size, times, type Vec3 } from '../geometry/vector.ts';
import { Bit, type Bow, type Corner } from './Bit.ts';

const vector = (point: Vec3) => new Vector3(...point);

/** The points along a curve, and its centre if it is round. */
export type Course = { readonly points: readonly Vec3[]; readonly center?: Vec3 | undefined };

/** The directions of a curve at its points. */
function directionsOf(points: readonly Vector3[], center?: Vec3): Vector3[] {
  const middle = center && vector(center);
  const isClosed = points.length > 5 && points[0]?.distanceTo(points.at(-1) ?? points[0]) === 0;
  const before = isClosed ? points.slice(-3, -1) : [];
  const all = isClosed ? [...before, ...points, ...points.slice(1, 3)] : points;
  let length = 0;
  const spots = all.map((at, i) => {
    length += at.distanceTo(all[i - 1] ?? at);
    return { at, way: length };
  });
  return spots.slice(before.length, before.length + points.length).map((spot, place) => {
    const i = place + before.length;
    // Two points on either side, and four in all at the ends: a curve through more would swing where they lie far apart.
    const [from, to] = [Math.max(0, Math.min(i - 2, spots.length - 4)), Math.max(4, i + 3)];
    const direction = slopeAt(spot, spots.slice(from, to));
    return (middle ? across(direction, new Vector3().subVectors(spot.at, middle)) : direction).normalize();
  });
}

type Spot = { readonly at: Vector3; readonly way: number };

/** The direction in which the smoothest curve through some points passes one of them. */
function slopeAt(spot: Spot, beside: readonly Spot[]): Vector3 {
  const others = beside.filter(({ way }) => way !== spot.way);
  const direction = new Vector3();
  for (const other of others) {
    const far = other.way - spot.way;
    const weight = others.reduce(
      (product, { way }) => (way === other.way ? product : (product * (way - spot.way)) / (way - other.way)),
      1 / far,
    );
    direction.addScaledVector(other.at, weight).addScaledVector(spot.at, -weight);
  }
  return direction;
}

/** What is left of a way when it may not lead outward. */
const across = (way: Vector3, out: Vector3): Vector3 =>
  way.addScaledVector(out, -way.dot(out) / (out.lengthSq() || 1));

export const pointBit = (point: Vec3): Bit => new Bit([{ at: vector(point) }]);

export function curveBits(course: Course): Bit[] {
  const corners = course.points.map(point => ({ at: vector(point) }));
  return bowsAlong(course).map((bow, i) => new Bit(corners.slice(i, i + 2), [bow]));
}

/** How a curve bends between its points. They lie so close that one which seems to bend a lot has a kink instead. */
function bowsAlong({ points, center }: Course): Bow[] {
  const spots = points.map(vector);
  const directions = directionsOf(spots, center);
  return spots.slice(1).map((at, i) => {
    const straight = new Vector3().subVectors(at, spots[i] ?? at).normalize();
    const [start = straight, end = straight] = directions
      .slice(i, i + 2)
      .map(direction => (center || direction.dot(straight) > 0.9 ? direction : straight));
    return [start, end];
  });
}

/** At its outline a face bends like its edges: a disc is round, though all its triangles are flat. */
export function faceBits({ V, N, I }: Triangles, outline: readonly Course[] = []): Bit[] {
  const [places, normals] = [pointsOf(V), pointsOf(N)];
  const corners = places.map((at, i) => ({ at: vector(at), normal: normals[i] && vector(normals[i]) }));
  const names = outline.length > 0 ? places.map(print) : [];
  const bows = bowsOf(outline);
  return Array.from({ length: I.length / 3 }, (_, i) => {
    const around = [0, 1, 2].map(corner => I[3 * i + corner] ?? 0);
    return new Bit(
      withoutTip(around.flatMap(place => corners[place] ?? [])),
      around.map((place, k) => bows.get(`${names[place]} ${names[around[(k + 1) % 3] ?? 0]}`)),
    );
  });
}

/** No normal is right all around the tip of a cone. None is needed, either: what leads there is straight. */
const withoutTip = (corners: readonly Corner[]): readonly Corner[] =>
  corners.map(corner => {
    const others = corners.filter(other => other !== corner);
    const isStraightTo = others.every(other => isStraight(other, corner));
    return isStraightTo && !others.every(other => isStraight(corner, other)) ? { at: corner.at } : corner;
  });

/** Whether a surface leads straight from one corner to another. Normals have seven digits. */
const isStraight = ({ at, normal }: Corner, to: Corner): boolean =>
  !normal || Math.abs(to.at.dot(normal) - at.dot(normal)) <= 1e-6 * at.distanceTo(to.at);

/** By the points at both ends. */
function bowsOf(outline: readonly Course[]): Map<string, Bow> {
  const bows = new Map<string, Bow>();
  for (const course of outline) {
    const names = course.points.map(print);
    for (const [i, [start, end]] of bowsAlong(course).entries()) {
      bows.set(`${names[i]} ${names[i + 1]}`, [start, end]);
      bows.set(`${names[i + 1]} ${names[i]}`, [end.clone().negate(), start.clone().negate()]);
    }
  }
  return bows;
}

/** So much of an endless plane that it reaches far beyond the points that stand beside it. */
export function planeBits({ at, along }: { at: Vec3; along: Vec3 }, beside: readonly Vec3[]): Bit[] {
  const reach = 1000 * beside.reduce((most, point) => Math.max(most, size(minus(point, at))), 1);
  const [x, y] = planeAxes(along);
  const corner = (a: number, b: number) => ({
    at: vector(add(at, add(times(x, a * reach), times(y, b * reach)))),
  });
  const [start, end] = [corner(-1, -1), corner(1, 1)];
  return [new Bit([start, corner(1, -1), end]), new Bit([start, end, corner(-1, 1)])];
}
