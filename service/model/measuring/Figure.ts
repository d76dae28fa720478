// What is measured of one element: where its points lie, and the lines, planes and centres that go with its shape.
import { Triangle, Vector3 } from 'three';
import { type Mesh, triangles } from '../mesh.ts';
import type { Plain } from '../records.ts';
import { add, cross, dot, minus, pointsOf, size, times, unit, type Vec3 } from '../vector.ts';

export type Ray = { readonly at: Vec3; readonly along: Vec3 };

export type Figure = {
  readonly kind: 'point' | 'curve' | 'face';
  /** Points all over it, from which a search can begin. */
  readonly corners: readonly Vec3[];
  /** Gives the point of the figure that lies nearest to the given one. */
  closest(point: Vec3): Vec3;
  /** Gives the point of the figure that lies farthest from the given one. Left out where that is always a corner. */
  farthest?(point: Vec3): Vec3;
  readonly center?: Vec3;
  /** A straight edge without its ends, or the axis of a round face. */
  readonly line?: Ray;
  readonly axis?: Ray;
  readonly plane?: Ray;
  /** Length or area, and what else it tells by itself. */
  readonly extent?: number;
  readonly values: Readonly<Record<string, number>>;
};

export const foot = ({ at, along }: Ray, point: Vec3): Vec3 =>
  add(at, times(along, dot(minus(point, at), along)));
export const onPlane = ({ at, along }: Ray, point: Vec3): Vec3 =>
  minus(point, times(along, dot(minus(point, at), along)));

export const axes = (prefix: string, [x, y, z]: Vec3) => ({
  [`${prefix}X`]: x,
  [`${prefix}Y`]: y,
  [`${prefix}Z`]: z,
});

function pointFigure(at: Vec3): Figure {
  return { kind: 'point', corners: [at], closest: () => at, values: axes('', at) };
}

function segment(from: Vec3, to: Vec3): Figure {
  const Length = size(minus(to, from));
  const line = { at: from, along: unit(minus(to, from)) };
  const closest = (point: Vec3) => {
    const way = dot(minus(point, from), line.along);
    return add(from, times(line.along, Math.min(Length, Math.max(0, way))));
  };
  return { kind: 'curve', corners: [from, to], closest, line, extent: Length, values: { Length } };
}

/** Any other curve, as the chords that are drawn of it. */
function chords(corners: readonly Vec3[], Length: number): Figure {
  const pieces = corners.slice(1).map((corner, i) => segment(corners[i] ?? corner, corner));
  const closest = (point: Vec3) =>
    nearest(
      pieces.map(piece => piece.closest(point)),
      point,
    );
  return { kind: 'curve', corners, closest, extent: Length, values: { Length } };
}

/** A circle or an arc. The corners tell where it begins and ends. */
function arc(corners: readonly Vec3[], center: Vec3, Radius: number, length: number): Figure {
  const [start = center, next = center, end = center] = [corners[0], corners[1], corners.at(-1)];
  const axis = { at: center, along: unit(cross(minus(start, center), minus(next, center))) };
  const onCircle = (point: Vec3) => {
    const out = minus(onPlane(axis, point), center);
    return size(out) < 1e-9 ? start : add(center, times(unit(out), Radius));
  };
  const isFull = size(minus(end, start)) < 1e-6;
  const middle = corners[corners.length >> 1] ?? start;
  const isOn = (point: Vec3) => isFull || size(minus(point, middle)) <= size(minus(end, middle));
  const closest = (point: Vec3) => {
    const found = onCircle(point);
    return isOn(found) ? found : nearest([start, end], point);
  };
  const farthest = (point: Vec3) => {
    const found = minus(times(center, 2), onCircle(point));
    return isOn(found) ? found : start;
  };
  const round = { Radius, Diameter: 2 * Radius, ...axes('Center', center) };
  const values = isFull
    ? { Perimeter: length, ...round }
    : { ArcLength: length, Chord: size(minus(end, start)), ...round };
  return { kind: 'curve', corners, closest, farthest, center, axis, extent: length, values };
}

export function nearest(points: readonly Vec3[], to: Vec3): Vec3 {
  let [best = to] = points;
  for (const point of points) if (size(minus(point, to)) < size(minus(best, to))) best = point;
  return best;
}

function faceFigure(mesh: Mesh, Area: number, surface: Plain<'AttributeData'>['Surface']): Figure {
  const pieces = [...triangles(mesh)].map(
    corners =>
      new Triangle(...(corners.map(corner => new Vector3(...corner)) as [Vector3, Vector3, Vector3])),
  );
  const corners = pointsOf(mesh.V);
  const { Norm, Axis, Origin, Radius } = (surface ?? {}) as Plain<'PlaneSurfaceData'> &
    Plain<'CylSurfaceData'>;
  const [normal, along, at] = [Norm, Axis, Origin].map(list => list && (Array.from(list) as unknown as Vec3));
  const axis = along && at && { along, at };
  const lift = (point: Vec3) => {
    if (!axis || !Radius) return point;
    const middle = foot(axis, point);
    return add(middle, times(unit(minus(point, middle)), Radius));
  };
  const [spot, best] = [new Vector3(), new Vector3()];
  const onMesh = (point: Vec3): Vec3 => {
    const to = new Vector3(...point);
    let distance = Number.POSITIVE_INFINITY;
    for (const piece of pieces) {
      const way = piece.closestPointToPoint(to, spot).distanceToSquared(to);
      if (way < distance) [distance] = [way, best.copy(spot)];
    }
    return best.toArray() as Vec3;
  };
  const closest = (point: Vec3) => {
    // The nearest point of the whole cylinder counts if the face reaches it.
    const straight = lift(point);
    const isOn = axis && size(minus(onMesh(straight), straight)) < 0.05;
    return isOn ? straight : lift(onMesh(point));
  };
  return {
    kind: 'face',
    corners,
    closest,
    ...(axis && { axis }),
    ...(normal && corners[0] && { plane: { at: corners[0], along: normal } }),
    extent: Area,
    values: { Area, ...(Radius && { Radius, Diameter: 2 * Radius }) },
  };
}

const datumPlane = ({ O = [], N = [] }: Plain<'DefDataMessage'>): Figure => {
  const [at, along] = [O, N].map(list => Array.from(list) as unknown as Vec3) as [Vec3, Vec3];
  const plane = { at, along };
  return { kind: 'face', corners: [at], closest: point => onPlane(plane, point), plane, values: {} };
};

/** Takes an element of the finely divided part with its true area, or a datum plane. */
export function figureOf(
  { A, D = [] }: Plain<'ElementData'>,
  { area = 0, datum }: { area?: number; datum?: Plain<'DefDataMessage'> | undefined } = {},
): Figure | undefined {
  if (datum) return datumPlane(datum);
  if (A?.Point) return pointFigure(Array.from(A.Point) as unknown as Vec3);
  const corners = D.flatMap(({ V = [] }) => pointsOf(V));
  const [start, end] = [corners[0], corners.at(-1)];
  if (!start || !end) return undefined;
  const [mesh] = D;
  if (mesh?.T === 't') return faceFigure(mesh as Mesh, area, A?.Surface);
  const { R, CP } = (A?.Curve ?? {}) as Plain<'AttributeArcData'>;
  if (R && CP) return arc(corners, Array.from(CP) as unknown as Vec3, R, A?.Geom?.L ?? 0);
  return corners.length === 2 ? segment(start, end) : chords(corners, A?.Geom?.L ?? 0);
}
