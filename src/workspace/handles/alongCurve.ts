// Places on a curve, which is drawn as a chain of points.
import { Line3, Vector3 } from 'three';
import { CurveElement } from '../model/elements/CurveElement.ts';
import { EdgeElement } from '../model/elements/EdgeElement.ts';
import type { ElementView, ViewTouch } from '../scene/types.ts';
import { onScreen } from './screenWays.ts';

type Chain = readonly Vector3[];

/** The points by which a curve or an edge is drawn. */
export function chainOf(curve: ElementView): Vector3[] {
  const positions =
    curve instanceof EdgeElement
      ? curve.points
      : curve instanceof CurveElement
        ? curve.shapes.map(shape => shape.getAttribute('position').array)
        : [];
  return positions.flatMap(numbers =>
    Array.from({ length: numbers.length / 3 }, (_, i) => new Vector3().fromArray(numbers, 3 * i)),
  );
}

interface Place {
  /** How far along the curve it lies: 0 at the start, 1 at the end. */
  share: number;
  /** From the finger, in pixels. */
  distance: number;
}

const seen = (point: Vector3): Vector3 => {
  const { x, y } = onScreen(point);
  return new Vector3(x, y);
};

/** From the finger to the place at a share of the curve's length, in pixels. */
export const distanceTo = (curve: Chain, share: number, { locationX, locationY }: ViewTouch): number =>
  seen(placeAt(curve, share)).distanceTo(new Vector3(locationX, locationY));

/** The place of a curve that looks nearest to the finger. */
export function nearestPlace(curve: Chain, { locationX, locationY }: ViewTouch): Place {
  const finger = new Vector3(locationX, locationY);
  const drawn = curve.map(seen);
  let nearest: Place = { share: 0, distance: Number.POSITIVE_INFINITY };
  let before = 0;
  for (const [start, end, i] of pieces(curve)) {
    const line = new Line3(drawn[i], drawn[i + 1]);
    const part = line.closestPointToPointParameter(finger, true);
    const distance = line.at(part, new Vector3()).distanceTo(finger);
    const length = start.distanceTo(end);
    if (distance < nearest.distance) nearest = { share: before + part * length, distance };
    before += length;
  }
  return { ...nearest, share: before > 0 ? nearest.share / before : 0 };
}

/** The place at a share of the curve's length. */
export function placeAt(curve: Chain, share: number): Vector3 {
  const all = pieces(curve);
  let rest = share * all.reduce((sum, [start, end]) => sum + start.distanceTo(end), 0);
  for (const [start, end] of all) {
    const length = start.distanceTo(end);
    if (rest <= length) return start.clone().lerp(end, length > 0 ? rest / length : 0);
    rest -= length;
  }
  return curve.at(-1)?.clone() ?? new Vector3();
}

const pieces = (curve: Chain) => curve.slice(1).map((end, i) => [curve[i] as Vector3, end, i] as const);
