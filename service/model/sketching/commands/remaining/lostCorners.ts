// A corner that is cut off stays as a point where something is held by it: the sides of a polygon, and what is measured from one
// end of a side to the other.
import type { Run } from '../../../commands/command.ts';
import { point } from '../../../sketchShapes/shapes.ts';
import { pointOf, Snap } from '../../../sketchShapes/spots.ts';
import {
  type Constraint,
  firstOf,
  isSamePlace,
  type Place,
  type SketchCurve,
} from '../../../state/sketch.ts';
import { Kind, ofEnds } from '../../solving/constraints.ts';
import { draw, openSketchOf } from '../openSketch.ts';

const wholeSides: readonly number[] = [Kind.LENGTH, Kind.EQUAL_LENGTH];

const isMeasuredFrom = (ends: readonly Place[], { type, on }: Constraint): boolean =>
  on.some(place =>
    ends.some(({ id, snap }) => {
      if (id !== place.id) return false;
      if (place.snap === Snap.ALL) return wholeSides.includes(type);
      return place.snap === Snap.MIDDLE || (snap === place.snap && ofEnds.includes(type));
    }),
  );

/** Draws a point where a side is about to lose its end, unless there is one. */
export function markCorner(run: Run, side: SketchCurve, snap: number): void {
  const { curves, constraints } = openSketchOf(run).sketch;
  const isAt = (place: Place) => (other: Place) => isSamePlace(other, place);
  const ends: Place[] = [{ id: side.id, snap }];
  // The list grows while it is read: ends are joined to further ends.
  for (const end of ends)
    for (const { type, on } of constraints)
      if (type === Kind.COINCIDENCE && on.some(isAt(end)))
        ends.push(...on.filter(place => !ends.some(isAt(place))));
  const isOwn = (circle?: Place) =>
    curves.some(curve => curve.id === circle?.id && firstOf(curve).id === firstOf(side).id);
  const isCorner = constraints.some(
    ({ type, on }) => type === Kind.REGULAR && isOwn(on[0]) && on.some(corner => ends.some(isAt(corner))),
  );
  const isCenter = ends.some(({ snap }) => snap === Snap.CENTER);
  const isMeasured = ends.length > 1 && (isCenter || constraints.some(one => isMeasuredFrom(ends, one)));
  if (!(isCorner || isMeasured) || ends.some(place => place.snap === Snap.POINT)) return;
  draw(run, {
    shapes: [point(pointOf({ shape: side, snap }))],
    bonds: ends
      // A bond can't tell the inner points of a spline apart. The side's end hands its own on to them.
      .filter(({ outside, snap }) => !outside && snap !== Snap.KNOT)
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
