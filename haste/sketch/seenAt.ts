// What a user sees at a place of the sketch, worked out from what is drawn there, without the app's own picking.
import { Line3, Vector3 } from 'three';
import { DimensionElement } from '../../src/workspace/model/annotations/DimensionElement.ts';
import { ConstraintElement } from '../../src/workspace/model/elements/ConstraintElement.ts';
import { CurveElement } from '../../src/workspace/model/elements/CurveElement.ts';
import { sketchManager } from '../../src/workspace/scene/registry/sketchManager.ts';
import { toXoy } from '../../src/workspace/scene/sketchPlane/frame.ts';
import { isSpline, pointsOf } from '../../src/workspace/sketch/kernel/splines.ts';
import type { Place } from './stage.ts';

/** How far a finger may miss a curve, in pixels. */
const reach = 22;

/** Each curve that runs there, and each sign that stands there. */
export type Seen = readonly { readonly ends: readonly Vector3[]; readonly isReference: boolean }[];

export function curvesAt([x, y]: Place, within = reach): Seen {
  const at = new Vector3(x, y);
  return sketchManager.elementList.flatMap(element => {
    if (!(element instanceof CurveElement)) return [];
    const line = lineOf(element);
    const [from, to] = [line[0], line.at(-1)];
    const isReference = element.params.reference === true;
    const runsHere = line.some(
      (point, i) => closest(at, line[i - 1] ?? point, point).distanceTo(at) < within,
    );
    return from && to && runsHere ? [{ ends: [from, to], isReference }] : [];
  });
}

/** A curve runs where the finger's reach ends, so a tiny difference decides whether it is taken. */
export const isBarelyTouched = (place: Place): boolean =>
  curvesAt(place, reach - 2).length < curvesAt(place, reach + 2).length;

/** The middle of a dimension's number. */
export function numberOf({ drawing }: DimensionElement): Vector3 | undefined {
  const [box] = drawing?.ink.textBoxes ?? [];
  return box && drawing?.fromXoy(new Vector3(box.x, box.y));
}

/** The numbers of dimensions, the signs of constraints and the points of splines. */
export const signsAt = ([x, y]: Place): Seen =>
  sketchManager.elementList
    .flatMap(element => {
      if (element instanceof DimensionElement) return numberOf(element) ?? [];
      if (element instanceof ConstraintElement) return element.place ?? [];
      return isSpline(element) ? pointsOf(element) : [];
    })
    .map(sign => toXoy(sign.clone()))
    .filter(at => at.distanceTo(new Vector3(x, y)) < reach)
    .map(at => ({ ends: [at], isReference: false }));

/** Whether a user would take both for the same, though they have moved by less than `slack`. */
export const isAlike = (a: Seen, b: Seen, slack: number): boolean =>
  a.length === b.length &&
  a.every(one =>
    b.some(
      other =>
        one.isReference === other.isReference &&
        one.ends.length === other.ends.length &&
        one.ends.every((end, i) => end.distanceTo(other.ends[i] ?? end) < slack),
    ),
  );

const closest = (at: Vector3, from: Vector3, to: Vector3) =>
  new Line3(from, to).closestPointToPoint(at, true, new Vector3());

const lineOf = ({ shapes }: CurveElement): Vector3[] =>
  shapes.flatMap(({ attributes: { position } }) =>
    Array.from({ length: position?.count ?? 0 }, (_, i) =>
      toXoy(new Vector3(position?.getX(i), position?.getY(i), position?.getZ(i))),
    ),
  );
