// Curves that lead from one to the next by their ends.
import { cross, distance, type Vec2 } from '../../geometry/flat.ts';
import { at, isClosed, polyline } from '../../sketchShapes/shapes.ts';
import type { SketchCurve } from '../../state/sketch.ts';

export type Step = { readonly curve: SketchCurve; readonly backward: boolean };

export const near = (a: Vec2, b: Vec2) => distance(a, b) < 1e-4;
export const startOf = ({ curve, backward }: Step): Vec2 => at(curve, backward ? 1 : 0);
export const endOf = ({ curve, backward }: Step): Vec2 => at(curve, backward ? 0 : 1);

export type Chain = { readonly steps: readonly Step[]; readonly closed: boolean };

/** Curves that lead from one to the next by their ends. A chain breaks where more than two meet. */
export function chains(curves: readonly SketchCurve[]): Chain[] {
  const left = new Set(curves.filter(({ kind }) => kind !== 'point'));
  const ways = [...left]
    .filter(curve => !isClosed(curve))
    .flatMap(curve => [false, true].map(backward => ({ curve, backward })))
    .map(step => ({ step, start: startOf(step) }));
  const next = (from: Vec2): Step | undefined => {
    const meeting = ways.filter(({ start }) => near(start, from));
    return meeting.length === 2 ? meeting.find(({ step }) => left.has(step.curve))?.step : undefined;
  };
  return [...left].flatMap((first): Chain[] => {
    if (!left.delete(first)) return [];
    const steps: Step[] = [{ curve: first, backward: false }];
    if (isClosed(first)) return [{ steps, closed: true }];
    const follow = (from: Vec2, add: (step: Step) => void): Vec2 => {
      let end = from;
      for (let step = next(end); step; step = next(end)) {
        left.delete(step.curve);
        add(step);
        end = endOf(step);
      }
      return end;
    };
    const end = follow(at(first, 1), step => steps.push(step));
    const start = at(first, 0);
    if (near(start, end)) return [{ steps, closed: true }];
    follow(start, ({ curve, backward }) => steps.unshift({ curve, backward: !backward }));
    return [{ steps, closed: false }];
  });
}

export const pointsAlong = (steps: readonly Step[]): Vec2[] =>
  steps.flatMap(({ curve, backward }) => {
    const points = polyline(curve);
    return (backward ? points.reverse() : points).slice(0, -1);
  });

export const areaOf = (outline: readonly Vec2[]): number =>
  outline.reduce((sum, here, i) => sum + cross(outline.at(i - 1) ?? here, here), 0) / 2;

export function contains(outline: readonly Vec2[], [x, y]: Vec2): boolean {
  let inside = false;
  let [ax, ay] = outline.at(-1) ?? [0, 0];
  for (const [bx, by] of outline) {
    if (ay > y !== by > y && x < ax + ((bx - ax) * (y - ay)) / (by - ay)) inside = !inside;
    [ax, ay] = [bx, by];
  }
  return inside;
}
