// Sketches that the sample parts begin with.
import type { Outline } from '../bodies/profile.ts';
import type { Frame } from '../geometry/vector.ts';
import { shapeOf } from '../sketches/shapes.ts';
import type { Constraint, SketchData } from '../sketches/sketch.ts';
import { joints, upright } from './joints.ts';
import { settled } from './settle.ts';

/** A sketch of outlines, which hold together. Its pieces are numbered from 1. */
export function sketchOf(frame: Frame, ...outlines: readonly Outline[]): SketchData {
  const shapes = outlines.flat().map(shapeOf);
  const constraints = [...joints(shapes), ...upright(shapes)].map(
    ({ type, picks }, i): Constraint => ({
      id: shapes.length + 1 + i,
      type,
      on: picks.map(({ id, snap }) => ({ id: -id, snap })),
    }),
  );
  return settled({ frame, curves: shapes.map((shape, i) => ({ ...shape, id: i + 1 })), constraints });
}

/** The same sketch with other ids. */
export function renumbered(sketch: SketchData, idOf: (id: number) => number): SketchData {
  return {
    ...sketch,
    curves: sketch.curves.map(curve => ({ ...curve, id: idOf(curve.id), first: undefined })),
    constraints: sketch.constraints.map(one => ({
      ...one,
      id: idOf(one.id),
      on: one.on.map(place => (place.outside ? place : { ...place, id: idOf(place.id) })),
    })),
  };
}
