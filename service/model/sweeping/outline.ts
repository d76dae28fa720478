// Plane outlines from which the sample bodies are swept.
// They are straight lines and arcs, counter-clockwise, without corners where an outline is to be rounded.
import { Vector2 } from 'three';
import { fillRims } from '../geometry/fillRims.ts';
import { stepsAlong } from '../geometry/fineness.ts';
import { FULL, type Vec2 } from '../geometry/flat.ts';

export type Segment =
  | { readonly kind: 'line'; readonly from: Vec2; readonly to: Vec2 }
  | {
      readonly kind: 'arc';
      readonly center: Vec2;
      readonly radius: number;
      readonly from: number;
      readonly sweep: number;
    };
export type Outline = readonly Segment[];

/** A point of an outline and the direction that leads out of it. */
export type OutlinePoint = { readonly at: Vec2; readonly out: Vec2 };

export const isCircle = (segment: Segment): boolean =>
  segment.kind === 'arc' && Math.abs(segment.sweep) >= FULL - 1e-9;

export function sample(segment: Segment): OutlinePoint[] {
  if (segment.kind === 'line') {
    const { from, to } = segment;
    const length = Math.hypot(to[0] - from[0], to[1] - from[1]);
    const out: Vec2 = [(to[1] - from[1]) / length, (from[0] - to[0]) / length];
    return [from, to].map(at => ({ at, out }));
  }
  const { center, radius, from, sweep } = segment;
  const pieces = stepsAlong(radius, sweep);
  return Array.from({ length: pieces + 1 }, (_, i) => {
    const angle = from + (sweep * i) / pieces;
    const radial: Vec2 = [Math.cos(angle), Math.sin(angle)];
    const side = Math.sign(sweep);
    return {
      at: [center[0] + radius * radial[0], center[1] + radius * radial[1]],
      out: [side * radial[0], side * radial[1]],
    };
  });
}

export const moved = ({ at, out }: OutlinePoint, distance: number): Vec2 => [
  at[0] + distance * out[0],
  at[1] + distance * out[1],
];

/** Triangles over an outline with holes; each outline may be moved outward. */
export function fill(
  outlines: readonly Outline[],
  out: readonly number[] = [],
): { points: Vec2[]; triangles: number[] } {
  const contours = outlines.map((outline, i) =>
    outline.flatMap(segment => sample(segment).slice(0, -1)).map(point => moved(point, out[i] ?? 0)),
  );
  const rims = contours.map(points => points.map(point => new Vector2(...point)));
  return { points: contours.flat(), triangles: fillRims(rims) };
}

export function circle(x: number, y: number, radius: number): Outline {
  return [{ kind: 'arc', center: [x, y], radius, from: 0, sweep: FULL }];
}

export function polygon(...points: readonly Vec2[]): Outline {
  return points.map((from, i) => ({ kind: 'line', from, to: points[(i + 1) % points.length] ?? from }));
}

/** A rectangle about a centre; with half its height as the radius it becomes a slot. */
export function rectangle(x: number, y: number, width: number, height: number, radius = 0): Outline {
  const [w, h] = [width / 2, height / 2];
  if (radius === 0) return polygon([x - w, y - h], [x + w, y - h], [x + w, y + h], [x - w, y + h]);
  const corner = (cx: number, cy: number, from: number): Segment => ({
    kind: 'arc',
    center: [cx, cy],
    radius,
    from,
    sweep: Math.PI / 2,
  });
  const [cw, ch] = [w - radius, h - radius];
  const line = (from: Vec2, to: Vec2): Segment => ({ kind: 'line', from, to });
  return [
    line([x - cw, y - h], [x + cw, y - h]),
    corner(x + cw, y - ch, -Math.PI / 2),
    line([x + w, y - ch], [x + w, y + ch]),
    corner(x + cw, y + ch, 0),
    line([x + cw, y + h], [x - cw, y + h]),
    corner(x - cw, y + ch, Math.PI / 2),
    line([x - w, y + ch], [x - w, y - ch]),
    corner(x - cw, y - ch, Math.PI),
  ].filter(
    segment =>
      segment.kind === 'arc' ||
      Math.hypot(segment.to[0] - segment.from[0], segment.to[1] - segment.from[1]) > 1e-9,
  );
}
