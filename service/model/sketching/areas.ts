// The areas that the curves of a sketch enclose.
import { ShapeUtils, Vector2 } from 'three';
import { endOf, near, outlineOf, type Step, startOf } from './chains.ts';
import { angleOf, cross, FULL, minus, type Vec2, wrapped } from './flat.ts';
import { at, isClosed } from './shapes.ts';
import type { SketchCurve } from './sketch.ts';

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

/** Taking the leftmost way wherever curves meet leads around the area on the left and back. */
function outlinesOf(curves: readonly SketchCurve[]): Vec2[][] {
  const closed = curves.filter(isClosed).map(curve => outlineOf([{ curve, backward: false }]));
  const left = new Set(
    curves
      .filter(curve => curve.kind !== 'point' && !isClosed(curve))
      .flatMap(curve => [false, true].map(backward => ({ curve, backward }))),
  );
  const all = [...left];
  // Sorted by columns of the plane, so that only steps near by are compared.
  const columns = new Map<number, Step[]>();
  for (const step of all) {
    const column = Math.round(startOf(step)[0]);
    const known = columns.get(column);
    if (known) known.push(step);
    else columns.set(column, [step]);
  }
  const beginningAt = (place: Vec2) =>
    [...new Set([place[0] - 0.001, place[0] + 0.001].map(Math.round))]
      .flatMap(column => columns.get(column) ?? [])
      .filter(step => near(startOf(step), place));
  const next = (step: Step): Step | undefined => {
    const back = heading({ ...step, backward: !step.backward });
    const turn = (way: Step) => (way.curve === step.curve ? FULL : wrapped(back - heading(way)));
    return beginningAt(endOf(step)).sort((a, b) => turn(a) - turn(b))[0];
  };
  const around = all.flatMap(first => {
    const steps: Step[] = [];
    for (let step: Step | undefined = first; step && left.delete(step); step = next(step)) steps.push(step);
    const outline = outlineOf(steps);
    return areaOf(outline) > 1e-6 ? [outline] : [];
  });
  return [...closed, ...around];
}

function contains(outline: readonly Vec2[], [x, y]: Vec2): boolean {
  let inside = false;
  for (const [i, [ax, ay]] of outline.entries()) {
    const [bx, by] = outline.at(i - 1) ?? [ax, ay];
    if (ay > y !== by > y && x < ax + ((bx - ax) * (y - ay)) / (by - ay)) inside = !inside;
  }
  return inside;
}

const overlap = (a: readonly Vec2[], b: readonly Vec2[]): boolean =>
  a.some(point => contains(b, point)) || b.some(point => contains(a, point));

/** Triangles over everything that is enclosed; an outline within another one is a hole, and one within that is not. */
export function fillAreas(curves: readonly SketchCurve[]): { points: Vec2[]; triangles: number[] } {
  const outlines = outlinesOf(curves.filter(({ reference }) => !reference));
  // Outlines that cross each other are both filled.
  const around = new Map(
    outlines.map(inner => [
      inner,
      outlines.filter(outer => outer !== inner && inner.every(point => contains(outer, point))),
    ]),
  );
  const points: Vec2[] = [];
  const triangles: number[] = [];
  for (const [outer, { length: depth }] of around) {
    if (depth % 2 === 1) continue;
    const inner = outlines.filter(outline => {
      const others = around.get(outline) ?? [];
      return others.length === depth + 1 && others.includes(outer);
    });
    const holes: Vec2[][] = [];
    // Triangles around holes that cross each other would cover what lies beside them.
    for (const hole of inner) if (!holes.some(other => overlap(hole, other))) holes.push(hole);
    const [contour = [], ...inside] = [outer, ...holes].map(outline => outline.map(at => new Vector2(...at)));
    for (const corners of ShapeUtils.triangulateShape(contour, inside))
      triangles.push(...corners.map(corner => corner + points.length));
    points.push(...[outer, ...holes].flat());
  }
  return { points, triangles };
}
