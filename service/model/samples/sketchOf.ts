// Sketches that the sample parts begin with.
import { add, FULL, toward, type Vec2 } from '../geometry/flat.ts';
import type { Frame } from '../geometry/vector.ts';
import { joints, upright } from '../sketching/commands/joints.ts';
import { settled } from '../sketching/solving/settle.ts';
import { arc, circle, line, type Shape } from '../sketchShapes/shapes.ts';
import type { Constraint, SketchData } from '../state/sketch.ts';
import type { Outline, Segment } from '../sweeping/outline.ts';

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

function shapeOf(segment: Segment): Shape {
  if (segment.kind === 'line') return line(segment.from, segment.to);
  const { center, radius, from, sweep } = segment;
  if (Math.abs(sweep) >= FULL - 1e-9) return circle(center, radius);
  const ends = [from, from + sweep].map(angle => add(center, toward(angle, radius))) as [Vec2, Vec2];
  return arc(center, ...(sweep > 0 ? ends : (ends.reverse() as [Vec2, Vec2])));
}
