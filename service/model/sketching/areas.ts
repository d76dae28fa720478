// The areas that the curves of a sketch enclose.
import { ShapeUtils, Vector2 } from 'three';
import { distance, type Vec2 } from './flat.ts';
import { at, isClosed, polyline } from './shapes.ts';
import type { SketchCurve } from './sketch.ts';

export type Step = { readonly curve: SketchCurve; readonly backward: boolean };

const near = (a: Vec2, b: Vec2) => distance(a, b) < 1e-4;
const endOf = ({ curve, backward }: Step): Vec2 => at(curve, backward ? 0 : 1);

export type Chain = { readonly steps: readonly Step[]; readonly closed: boolean };

/** Curves that lead from one to the next by their ends. A chain breaks where more than two meet. */
export function chains(curves: readonly SketchCurve[]): Chain[] {
  const all = curves.filter(({ kind }) => kind !== 'point');
  const left = new Set(all);
  const next = (from: Vec2): Step | undefined => {
    const meeting = all.flatMap(curve =>
      [false, true]
        .map(backward => ({ curve, backward }))
        .filter(step => !isClosed(curve) && near(at(curve, step.backward ? 1 : 0), from)),
    );
    return meeting.length === 2 ? meeting.find(({ curve }) => left.has(curve)) : undefined;
  };
  return [...left].flatMap((first): Chain[] => {
    if (!left.delete(first)) return [];
    const steps: Step[] = [{ curve: first, backward: false }];
    if (isClosed(first)) return [{ steps, closed: true }];
    const follow = (from: Vec2, add: (step: Step) => void): Vec2 => {
      const step = next(from);
      if (!step) return from;
      left.delete(step.curve);
      add(step);
      return follow(endOf(step), add);
    };
    const end = follow(at(first, 1), step => steps.push(step));
    const start = at(first, 0);
    if (near(start, end)) return [{ steps, closed: true }];
    follow(start, ({ curve, backward }) => steps.unshift({ curve, backward: !backward }));
    return [{ steps, closed: false }];
  });
}

export const outlineOf = (steps: readonly Step[]): Vec2[] =>
  steps.flatMap(({ curve, backward }) => {
    const points = polyline(curve);
    return (backward ? points.reverse() : points).slice(0, -1);
  });

function contains(outline: readonly Vec2[], [x, y]: Vec2): boolean {
  let inside = false;
  for (const [i, [ax, ay]] of outline.entries()) {
    const [bx, by] = outline.at(i - 1) ?? [ax, ay];
    if (ay > y !== by > y && x < ax + ((bx - ax) * (y - ay)) / (by - ay)) inside = !inside;
  }
  return inside;
}

/** Triangles over everything that is enclosed; an outline within another one is a hole, and one within that is not. */
export function fillAreas(curves: readonly SketchCurve[]): { points: Vec2[]; triangles: number[] } {
  const outlines = chains(curves.filter(({ reference }) => !reference))
    .filter(({ closed }) => closed)
    .map(({ steps }) => outlineOf(steps));
  const around = (inner: Vec2[]) =>
    outlines.filter(outline => outline !== inner && inner[0] && contains(outline, inner[0]));
  const depth = new Map(outlines.map(outline => [outline, around(outline).length]));
  const points: Vec2[] = [];
  const triangles: number[] = [];
  for (const [outer, level] of depth) {
    if (level % 2 === 1) continue;
    const holes = outlines.filter(inner => depth.get(inner) === level + 1 && around(inner).includes(outer));
    const [contour = [], ...inside] = [outer, ...holes].map(outline => outline.map(at => new Vector2(...at)));
    for (const corners of ShapeUtils.triangulateShape(contour, inside))
      triangles.push(...corners.map(corner => corner + points.length));
    points.push(...[outer, ...holes].flat());
  }
  return { points, triangles };
}
