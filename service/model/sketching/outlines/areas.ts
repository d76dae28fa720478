// The areas that the curves of a sketch enclose.
import { ShapeUtils, Vector2 } from 'three';
import { add, left, minus, times, unit, type Vec2 } from '../../geometry/flat.ts';
import { areApart, type Box, boxOf } from '../../sketchShapes/boxes.ts';
import type { SketchCurve } from '../../state/sketch.ts';
import { areaOf, contains } from './chains.ts';
import { outlinesAround } from './outlinesAround.ts';

type Area = Box & { readonly outline: readonly Vec2[]; readonly size: number; readonly place: Vec2 };

const triangulated = (rings: readonly (readonly Vec2[])[]): number[][] => {
  const [contour = [], ...holes] = rings.map(ring => ring.map(at => new Vector2(...at)));
  return ShapeUtils.triangulateShape(contour, holes);
};

const sizeOf = (outline: readonly Vec2[]) => Math.abs(areaOf(outline));

/** The middle of its largest triangle: outlines may touch each other anywhere, but not there. */
function placeIn(outline: readonly Vec2[]): Vec2 {
  const triangles = triangulated([outline]).map(corners =>
    corners.map((corner): Vec2 => outline[corner] ?? [0, 0]),
  );
  const [largest = []] = triangles.sort((a, b) => sizeOf(b) - sizeOf(a));
  return times(largest.reduce(add, [0, 0]), 1 / 3);
}

/** Outlines never cross each other, so one place in the smaller one tells. */
const isWithin = (inner: Area, outer: Area): boolean =>
  inner.size < outer.size && !areApart(inner, outer) && contains(outer.outline, inner.place);

/** An outline may come to a place twice. By rounding these would be two, and it would cross itself there. */
const asOnePlace = ([x, y]: Vec2): Vec2 => [Math.round(x * 1e9) / 1e9, Math.round(y * 1e9) / 1e9];

/** A hair smaller, also where it is hollow: each place goes inwards with all sides that end there. */
function shrunk(outline: readonly Vec2[]): Vec2[] {
  const hair = Math.sign(areaOf(outline)) * 1e-6;
  const places = new Map(outline.map(at => [at.join(), at]));
  for (const [i, to] of outline.entries()) {
    const from = outline.at(i - 1) ?? to;
    const inwards = times(left(unit(minus(to, from))), hair);
    for (const end of [from, to]) places.set(end.join(), add(places.get(end.join()) ?? end, inwards));
  }
  return outline.map(at => places.get(at.join()) ?? at);
}

/** Triangles over everything that is enclosed; an outline within another one is a hole, and one within that is not. */
export function fillAreas(curves: readonly SketchCurve[]): { points: Vec2[]; triangles: number[] } {
  const outlines = outlinesAround(curves.filter(({ reference }) => !reference));
  const areas = outlines.map((drawn): Area => {
    const outline = drawn.map(asOnePlace);
    return { outline, size: sizeOf(outline), place: placeIn(outline), ...boxOf(outline) };
  });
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
    // A hole that touches the outline or another one would be lost.
    const rings = [outer.outline, ...holes.map(({ outline }) => shrunk(outline))];
    for (const corners of triangulated(rings))
      triangles.push(...corners.map(corner => corner + points.length));
    points.push(...rings.flat());
  }
  return { points, triangles };
}
