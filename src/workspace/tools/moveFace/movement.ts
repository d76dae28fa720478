// What the panel's fields say, as the rigid movement of the faces and as the place of the handle that shows it.
import { Euler, MathUtils, Matrix4, Quaternion, Vector3 } from 'three';

/** Along, or about, the x, y and z axis. Null while the field holds something that is no number. */
export type Fields = readonly [x: number | null, y: number | null, z: number | null];

export interface Movement {
  /** Millimetres. */
  offsets: Fields;
  /** Degrees: first about x, then about the turned y and z. */
  angles: Fields;
  /** The point that stays in its place when the faces only turn. */
  origin: Fields;
}

export const noMove: Movement = { offsets: [0, 0, 0], angles: [0, 0, 0], origin: [0, 0, 0] };

export const isValid = ({ offsets, angles, origin }: Movement): boolean =>
  [...offsets, ...angles, ...origin].every(value => value !== null);

const vectorOf = ([x, y, z]: Fields) => new Vector3(x ?? 0, y ?? 0, z ?? 0);
/** Fields take three decimals, and no minus before a zero. */
const round = (value: number) => Math.round(value * 1000) / 1000 + 0;
export const fieldsOf = ({ x, y, z }: { x: number; y: number; z: number }): Fields => [
  round(x),
  round(y),
  round(z),
];

function turnOf({ angles: [x, y, z] }: Movement): Quaternion {
  const { degToRad } = MathUtils;
  return new Quaternion().setFromEuler(new Euler(degToRad(x ?? 0), degToRad(y ?? 0), degToRad(z ?? 0)));
}

/** Where the origin is after the movement, with the axes turned along. */
export function frameOf(movement: Movement): Matrix4 {
  const place = vectorOf(movement.origin).add(vectorOf(movement.offsets));
  return new Matrix4().compose(place, turnOf(movement), new Vector3(1, 1, 1));
}

/** The movement that brings the origin to a frame. */
export function movementTo(frame: Matrix4, { origin, angles }: Movement): Movement {
  const way = new Vector3().setFromMatrixPosition(frame).sub(vectorOf(origin));
  return { origin, offsets: fieldsOf(way), angles: anglesOf(frame, angles) };
}

/** Two sets of angles make the same turn, and so do full turns more. A drag goes on from those that the user has seen. */
function anglesOf(frame: Matrix4, before: Fields): Fields {
  const { x, y, z } = new Euler().setFromRotationMatrix(frame);
  const near = (...angles: number[]) =>
    new Vector3().fromArray(
      angles.map((angle, i) => {
        const degrees = MathUtils.radToDeg(angle);
        return degrees + 360 * Math.round(((before[i] ?? 0) - degrees) / 360);
      }),
    );
  const ways = [near(x, y, z), near(x + Math.PI, Math.PI - y, z + Math.PI)] as const;
  const seen = vectorOf(before);
  return fieldsOf(ways[1].distanceTo(seen) < ways[0].distanceTo(seen) ? ways[1] : ways[0]);
}

/** Twelve numbers, as the kernel moves faces: the turned axes, and where the world's origin goes. */
export function transformOf(movement: Movement): number[] {
  const back = vectorOf(movement.origin).negate();
  const { elements } = frameOf(movement).multiply(new Matrix4().setPosition(back));
  return [0, 1, 2, 4, 5, 6, 8, 9, 10, 12, 13, 14].map(i => elements[i] ?? 0);
}

/** The movement that a transform of the kernel makes, told by a point that turns in its place. */
export function movementOf(transform: Matrix4, origin: Vector3): Movement {
  const frame = transform.clone().setPosition(origin.clone().applyMatrix4(transform));
  return movementTo(frame, { ...noMove, origin: fieldsOf(origin) });
}
