// What is measured of one element: where its points lie, and the lines, planes and centres that go with its shape.
import type { Mesh } from '../geometry/mesh.ts';
import { add, cross, dot, minus, pointsOf, size, times, unit, type Vec3 } from '../geometry/vector.ts';
import { EntityKind } from '../messages/kinds.ts';
import type { Plain } from '../messages/records.ts';
import type { Bit } from './Bit.ts';
import { type Course, curveBits, faceBits, planeBits, pointBit } from './bitsOf.ts';

export type Ray = { readonly at: Vec3; readonly along: Vec3 };

export type Measurable = {
  readonly kind: 'point' | 'curve' | 'face';
  /** Points all over it. */
  readonly corners: readonly Vec3[];
  /** What it is made of, as far as it matters to something with the given points: datum planes are endless. */
  bits(beside: readonly Vec3[]): readonly Bit[];
  readonly isEndless?: boolean;
  /** The edges of a flat face. */
  rim?(): readonly Bit[];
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

export function pointFigure(at: Vec3): Measurable {
  return { kind: 'point', corners: [at], bits: () => [pointBit(at)], values: axes('', at) };
}

function segment(from: Vec3, to: Vec3): Measurable {
  const Length = size(minus(to, from));
  const line = { at: from, along: unit(minus(to, from)) };
  return { ...curve({ points: [from, to] }, Length), line };
}

const curve = (course: Course, Length: number): Measurable => ({
  kind: 'curve',
  corners: course.points,
  bits: () => curveBits(course),
  extent: Length,
  values: { Length },
});

/** A circle or an arc. The corners tell where it begins and ends. */
function arc(corners: readonly Vec3[], center: Vec3, Radius: number, length: number): Measurable {
  const [start = center, next = center, end = center] = [corners[0], corners[1], corners.at(-1)];
  const axis = { at: center, along: unit(cross(minus(start, center), minus(next, center))) };
  const isFull = size(minus(end, start)) < 1e-6;
  const round = { Radius, Diameter: 2 * Radius, ...axes('Center', center) };
  const values = isFull
    ? { Perimeter: length, ...round }
    : { ArcLength: length, Chord: size(minus(end, start)), ...round };
  return { ...curve({ points: corners, center }, length), center, axis, values };
}

function faceFigure(
  mesh: Mesh,
  Area: number,
  surface: Plain<'AttributeData'>['Surface'],
  outline?: () => readonly Course[],
): Measurable {
  const corners = pointsOf(mesh.V);
  let bits: readonly Bit[] | undefined;
  const { Norm, Axis, Origin, Radius } = (surface ?? {}) as Plain<'PlaneSurfaceData'> &
    Plain<'CylSurfaceData'>;
  const [normal, along, at] = [Norm, Axis, Origin].map(list => list && (Array.from(list) as unknown as Vec3));
  return {
    kind: 'face',
    corners,
    bits: () => (bits ??= faceBits(mesh, outline?.() ?? [])),
    ...(along && at && { axis: { along, at } }),
    ...(normal && corners[0] && { plane: { at: corners[0], along: normal } }),
    ...(normal && outline && { rim: () => outline().flatMap(curveBits) }),
    extent: Area,
    values: { Area, ...(Radius && { Radius, Diameter: 2 * Radius }) },
  };
}

const datumPlane = ({ O = [], N = [] }: Plain<'DefDataMessage'>): Measurable => {
  const [at, along] = [O, N].map(list => Array.from(list) as unknown as Vec3) as [Vec3, Vec3];
  const plane = { at, along };
  return {
    kind: 'face',
    corners: [at],
    bits: beside => planeBits(plane, beside),
    isEndless: true,
    plane,
    values: {},
  };
};

type Known = {
  readonly area?: number;
  readonly datum?: Plain<'DefDataMessage'> | undefined;
  /** The edges of a face. Whoever only adds up areas doesn't need them. */
  readonly outline?: (() => readonly Course[]) | undefined;
};

/** Takes an element of the finely divided part with its true area, or a datum plane. */
export function measurableOf(
  { T, A, D = [] }: Plain<'ElementData'>,
  { area = 0, datum, outline }: Known = {},
): Measurable | undefined {
  if (datum) return datumPlane(datum);
  if (A?.Point) return pointFigure(Array.from(A.Point) as unknown as Vec3);
  const corners = D.flatMap(({ V = [] }) => pointsOf(V));
  const [start, end] = [corners[0], corners.at(-1)];
  if (!start || !end) return undefined;
  const [mesh] = D;
  // A scan is what its triangles are. Its normals only make it look smooth.
  if (T === EntityKind.MESH) return faceFigure({ ...(mesh as Mesh), N: [] }, area, undefined);
  if (mesh?.T === 't') return faceFigure(mesh as Mesh, area, A?.Surface, outline);
  const { R, CP } = (A?.Curve ?? {}) as Plain<'AttributeArcData'>;
  if (R && CP) return arc(corners, Array.from(CP) as unknown as Vec3, R, A?.Geom?.L ?? 0);
  return corners.length === 2 ? segment(start, end) : curve({ points: corners }, A?.Geom?.L ?? 0);
}
