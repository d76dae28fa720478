// A curve under a finger, and what follows it.
import type { Command } from '../../commands/command.ts';
import { add, cross, distance, dot, left, minus, times, type Vec2 } from '../../geometry/flat.ts';
import { carried, roundOf, type Shape } from '../../sketchShapes/shapes.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import type { SketchData } from '../../state/sketch.ts';
import { withSame } from '../../state/stepFrom.ts';
import { pulled } from '../solving/pulled.ts';
import { curveIn, openSketchOf, put, reader } from './openSketch.ts';

/** Turns and stretches the plane about a point that stays, so that another one gets where it should. */
function stretched(fixed: Vec2, from: Vec2, to: Vec2): (at: Vec2) => Vec2 {
  const [old, now] = [minus(from, fixed), minus(to, fixed)];
  const [same, aside] = [dot(old, now), cross(old, now)].map(part => part / (dot(old, old) || 1));
  return at => {
    const arm = minus(at, fixed);
    return add(fixed, add(times(arm, same ?? 1), times(left(arm), aside ?? 0)));
  };
}

/** Where the finger alone would bring a shape. */
function dragged(shape: Shape, snap: number, from: Vec2, to: Vec2): Shape {
  const whole = carried(shape, at => add(at, minus(to, from)));
  if (shape.kind === 'line') {
    const [start, end] = shape.points;
    if (snap === Snap.START) return { ...shape, points: [to, end] };
    return snap === Snap.END ? { ...shape, points: [start, to] } : whole;
  }
  const center = roundOf(shape)?.center;
  if (!center || snap === Snap.CENTER) return whole;
  if (shape.kind === 'arc') {
    const [, start, end] = shape.points;
    if (snap === Snap.START) return carried(shape, stretched(end, start, to));
    if (snap === Snap.END) return carried(shape, stretched(start, end, to));
  }
  if (shape.kind === 'ellipse' && snap >= Snap.QUARTER) {
    const isTip = (snap - Snap.QUARTER) % 2 === 0;
    if (!isTip) return { ...shape, size: distance(center, to) };
    return { ...shape, points: [center, snap === Snap.QUARTER ? to : minus(times(center, 2), to)] };
  }
  const growth = distance(center, to) / (distance(center, from) || 1);
  const grown = carried(shape, at => add(center, times(minus(at, center), growth)));
  return 'size' in grown ? { ...grown, size: grown.size * growth } : grown;
}

/** Where a finger has taken hold of a curve, and the sketch as it was then. */
type Grip = { readonly name: string; readonly at: Vec2; readonly sketch: SketchData };

/** What is being dragged, by what the last move has made of the sketch. */
const grips = new WeakMap<SketchData, Grip>();

export const draggingCommands: Record<string, Command> = {
  /** Each move is worked out from where the drag began, so the way that the finger takes doesn't count. */
  dragCurve: (run, { CurveId, SnapType, PickPnt, DragToPnt }) => {
    const at = reader(run);
    const { sketch } = openSketchOf(run);
    const name = `${CurveId}/${SnapType}`;
    const held = grips.get(sketch);
    const grip = held?.name === name ? held : { name, at: at(PickPnt), sketch };
    const curve = curveIn(grip.sketch, CurveId);
    const to = at(DragToPnt);
    const moved = pulled(
      grip.sketch,
      { ...curve, ...dragged(curve, SnapType, grip.at, to) },
      { snap: SnapType, at: to },
    );
    // What can't follow any further stays where it is.
    const next = moved === grip.sketch ? sketch : withSame(sketch, moved);
    grips.delete(sketch);
    grips.set(next, grip);
    run.isHeld = true;
    put(run, next);
  },
  dragCurveEnd: run => {
    const { sketch } = openSketchOf(run);
    grips.delete(sketch);
    run.isHeld = false;
    put(run, sketch);
  },
};
