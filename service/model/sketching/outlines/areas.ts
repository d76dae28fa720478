// The areas that the curves of a sketch enclose.
import { ShapeUtils, Vector2 } from 'three';
import { angleOf, cross, FULL, minus, type Vec2, wrapped } from '../../geometry/flat.ts';
import { at, isClosed } from '../../sketchShapes/shapes.ts';
import type { SketchCurve } from '../../state/sketch.ts';
import { endOf, near, outlineOf, type Step, startOf } from './chains.ts';

export const areaOf = (outline: readonly Vec2[]): number =>
  outline.reduce((sum, here, i) => sum + cross(outline.at(i - 1) ?? here, here), 0) / 2;

/**
 * The direction in which a step begins. It is measured a little along the curve, because two curves that touch have
 * the same direction at that point.
 */
const heading = ({ curve, backward }: Step): number => {
  const [from, to] = backward ? [1, 0.98] : [0, 0.02];
  return angleOf(minus(at(curve, to), at(curve, from)));
};

const leadsAlong = (step: Step, curve: SketchCurve): boolean =>
  [0.3, 1].every(share => near(at(step.curve, step.backward ? 1 - share : share), at(curve, share)));

/** Taking the leftmost way wherever curves meet leads around the area on the left and back. */
function outlinesOf(curves: readonly SketchCurve[]): Vec2[][] {
  const closed = curves.filter(isClosed).map(curve => outlineOf([{ curve, backward: false }]));
  // Sorted by columns of the plane, so that only steps near by are compared.
  const columns = new Map<number, Step[]>();
  const beginningAt = (place: Vec2) =>
    [...new Set([place[0] - 0.001, place[0] + 0.001].map(Math.round))]
      .flatMap(column => columns.get(column) ?? [])
      .filter(step => near(startOf(step), place));
  const left = new Set<Step>();
  for (const curve of curves) {
    if (curve.kind === 'point' || isClosed(curve)) continue;
    // Curves that lie on each other would lead astray.
    if (beginningAt(at(curve, 0)).some(step => leadsAlong(step, curve))) continue;
    for (const backward of [false, true]) {
      const step = { curve, backward };
      const column = Math.round(startOf(step)[0]);
      const known = columns.get(column);
      if (known) known.push(step);
      else columns.set(column, [step]);
      left.add(step);
    }
  }
  const next = (step: Step): Step | undefined => {
    const back = heading({ ...step, backward: !step.backward });
    const turn = (way: Step) => (way.curve === step.curve ? FULL : wrapped(back - heading(way)));
    return beginningAt(endOf(step)).sort((a, b) => turn(a) - turn(b))[0];
  };
  const around = [...left].flatMap(first => {
    const steps: Step[] = [];
    for (let step: Step | undefined = first; step && left.delete(step); step = next(step)) steps.push(step);
    const outline = outlineOf(steps);
    return areaOf(outline) > 1e-6 ? [outline] : [];
  });
  return [...closed, ...around];
}

/** An outline with the box around it. Most outlines of a sketch lie apart, and boxes tell that at once. */
type Area = { readonly outline: readonly Vec2[]; readonly low: Vec2; readonly high: Vec2 };

function boxed(outline: readonly Vec2[]): Area {
  const [low, high]: [[number, number], [number, number]] = [
    [Infinity, Infinity],
    [-Infinity, -Infinity],
  ];
  for (const point of outline)
    for (const axis of [0, 1] as const) {
      low[axis] = Math.min(low[axis], point[axis]);
      high[axis] = Math.max(high[axis], point[axis]);
    }
  return { outline, low, high };
}

function contains(outline: readonly Vec2[], [x, y]: Vec2): boolean {
  let inside = false;
  let [ax, ay] = outline.at(-1) ?? [0, 0];
  for (const [bx, by] of outline) {
    if (ay > y !== by > y && x < ax + ((bx - ax) * (y - ay)) / (by - ay)) inside = !inside;
    [ax, ay] = [bx, by];
  }
  return inside;
}

const isWithin = (inner: Area, outer: Area): boolean =>
  outer.low[0] <= inner.low[0] &&
  outer.low[1] <= inner.low[1] &&
  outer.high[0] >= inner.high[0] &&
  outer.high[1] >= inner.high[1] &&
  inner.outline.every(point => contains(outer.outline, point));

const overlap = (a: Area, b: Area): boolean =>
  a.low[0] < b.high[0] &&
  b.low[0] < a.high[0] &&
  a.low[1] < b.high[1] &&
  b.low[1] < a.high[1] &&
  (a.outline.some(point => contains(b.outline, point)) ||
    b.outline.some(point => contains(a.outline, point)));

/** Triangles over everything that is enclosed; an outline within another one is a hole, and one within that is not. */
export function fillAreas(curves: readonly SketchCurve[]): { points: Vec2[]; triangles: number[] } {
  const areas = outlinesOf(curves.filter(({ reference }) => !reference)).map(boxed);
  // Outlines that cross each other are both filled.
  const around = new Map(
    areas.map(inner => [inner, areas.filter(outer => outer !== inner && isWithin(inner, outer))]),
  );
  const points: Vec2[] = [];
  const triangles: number[] = [];
  for (const [outer, { length: depth }] of around) {
    if (depth % 2 === 1) continue;
    const inner = areas.filter(area => {
      const others = around.get(area) ?? [];
      return others.length === depth + 1 && others.includes(outer);
    });
    const holes: Area[] = [];
    // Triangles around holes that cross each other would cover what lies beside them.
    for (const hole of inner) if (!holes.some(other => overlap(hole, other))) holes.push(hole);
    const outlines = [outer, ...holes].map(({ outline }) => outline);
    const [contour = [], ...inside] = outlines.map(outline => outline.map(at => new Vector2(...at)));
    for (const corners of ShapeUtils.triangulateShape(contour, inside))
      triangles.push(...corners.map(corner => corner + points.length));
    points.push(...outlines.flat());
  }
  return { points, triangles };
}
