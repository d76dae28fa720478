// The corner of a polygon whose side is cut off stays as a point.
// A polygon holds its sides by their ends.
import type { Run } from '../../../commands/command.ts';
import { point } from '../../../sketchShapes/shapes.ts';
import { pointOf, Snap } from '../../../sketchShapes/spots.ts';
import { firstOf, type Place, type SketchCurve } from '../../../state/sketch.ts';
import { Kind } from '../../solving/constraints.ts';
import { draw, openSketchOf } from '../openSketch.ts';

/** Draws a point where a side is about to lose its end, unless there is one. */
export function markCorner(run: Run, side: SketchCurve, snap: number): void {
  const { curves, constraints } = openSketchOf(run).sketch;
  const isAt = (place: Place) => (other: Place) => other.id === place.id && other.snap === place.snap;
  const end: Place = { id: side.id, snap };
  const joined = constraints.filter(({ type, on }) => type === Kind.COINCIDENCE && on.some(isAt(end)));
  const ends = [end, ...joined.flatMap(({ on }) => on.filter(place => !isAt(end)(place)))];
  const isOwn = (circle?: Place) =>
    curves.some(curve => curve.id === circle?.id && firstOf(curve).id === firstOf(side).id);
  const isCorner = constraints.some(
    ({ type, on }) => type === Kind.REGULAR && isOwn(on[0]) && on.some(corner => ends.some(isAt(corner))),
  );
  if (!isCorner || ends.some(place => place.snap === Snap.POINT)) return;
  draw(run, {
    shapes: [point(pointOf({ shape: side, snap }))],
    bonds: ends
      .filter(({ outside }) => !outside)
      .map(({ id, snap }) => ({
        type: Kind.COINCIDENCE,
        picks: [
          { id: -1, snap: Snap.POINT },
          { id, snap },
        ],
        hidden: true,
      })),
    partOf: side,
  });
}
