// The areas that the curves of a sketch enclose.
import { ShapeUtils, Vector2 } from 'three';
import type { Vec2 } from '../../geometry/flat.ts';
import { type Box, boxOf, isInside } from '../../sketchShapes/boxes.ts';
import type { SketchCurve } from '../../state/sketch.ts';
import { contains } from './chains.ts';
import { outlinesAround } from './outlinesAround.ts';

type Area = Box & { readonly outline: readonly Vec2[] };

/** Outlines never cross each other, but some points of one may lie on the other. */
const isWithin = (inner: Area, outer: Area): boolean =>
  isInside(inner, outer) &&
  inner.outline.filter(point => contains(outer.outline, point)).length > inner.outline.length / 2;

/** Triangles over everything that is enclosed; an outline within another one is a hole, and one within that is not. */
export function fillAreas(curves: readonly SketchCurve[]): { points: Vec2[]; triangles: number[] } {
  const outlines = outlinesAround(curves.filter(({ reference }) => !reference));
  const areas = outlines.map((outline): Area => ({ outline, ...boxOf(outline) }));
  const around = new Map(
    areas.map(inner => [inner, areas.filter(outer => outer !== inner && isWithin(inner, outer))]),
  );
  const points: Vec2[] = [];
  const triangles: number[] = [];
  for (const [outer, { length: depth }] of around) {
    if (depth % 2 === 1) continue;
    const holes = areas.filter(area => {
      const others = around.get(area) ?? [];
      return others.length === depth + 1 && others.includes(outer);
    });
    const rings = [outer, ...holes].map(({ outline }) => outline);
    const [contour = [], ...inside] = rings.map(ring => ring.map(at => new Vector2(...at)));
    for (const corners of ShapeUtils.triangulateShape(contour, inside))
      triangles.push(...corners.map(corner => corner + points.length));
    points.push(...rings.flat());
  }
  return { points, triangles };
}
