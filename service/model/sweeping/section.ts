// Sections along which an outline is swept: walls, roundings and hollows.
import { quarterSteps } from '../geometry/fineness.ts';
import type { Vec2 } from '../geometry/flat.ts';

/** How far out of the outline and how high a point stands, and which way the surface looks there. */
export type SectionPoint = { readonly out: number; readonly z: number; readonly normal: Vec2 };
export type Section = readonly SectionPoint[];

/** 1 for the outside of a body, -1 for the wall of a hole, whose surface looks inward. */
type Side = 1 | -1;

const quarter = (point: (sine: number, cosine: number) => SectionPoint): Section =>
  Array.from({ length: quarterSteps() + 1 }, (_, i) => {
    const angle = (i / quarterSteps()) * (Math.PI / 2);
    return point(Math.sin(angle), Math.cos(angle));
  });

export const wall = (from: number, to: number, side: Side = 1): Section =>
  [from, to].map(z => ({ out: 0, z, normal: [side, 0] }));

export function slope(from: number, to: number, out: number, side: Side = 1): Section {
  const length = Math.hypot(to - from, out);
  const normal: Vec2 = [(side * Math.abs(to - from)) / length, (-Math.sign(to - from) * side * out) / length];
  return [
    { out: 0, z: from, normal },
    { out, z: to, normal },
  ];
}

/** Rounds the edge between a wall and the face that lies `radius` above it. A negative radius rounds downward. */
export const rounding = (from: number, radius: number): Section =>
  quarter((sine, cosine) => ({
    out: -Math.abs(radius) * (1 - cosine),
    z: from + radius * sine,
    normal: [cosine, Math.sign(radius) * sine],
  }));

/** Rounds the corner between a face and a wall that stands on it. */
export const hollow = (from: number, radius: number): Section =>
  quarter((sine, cosine) => ({
    out: radius * (1 - sine),
    z: from + radius * (1 - cosine),
    normal: [sine, cosine],
  }));
