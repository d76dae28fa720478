// What the panel's fields say, as the rigid movement of the faces.
import { Euler, MathUtils, Matrix4, Quaternion, Vector3 } from 'three';

/** Along, or about, the x, y and z axis. Null while the field holds something that is no number. */
export type Fields = readonly [x: number | null, y: number | null, z: number | null];

export interface Movement {
  /** The faces turn by the angles about the origin. Otherwise they move by the offsets. The other fields don't count. */
  turning: boolean;
  /** Millimetres. */
  offsets: Fields;
  /** Degrees: first about x, then about the turned y and z. */
  angles: Fields;
  /** The point that stays in its place when the faces turn. */
  origin: Fields;
}

export const noMove: Movement = { turning: false, offsets: [0, 0, 0], angles: [0, 0, 0], origin: [0, 0, 0] };

export const isValid = ({ turning, offsets, angles, origin }: Movement): boolean =>
  (turning ? [...angles, ...origin] : offsets).every(value => value !== null);

export const vectorOf = ([x, y, z]: Fields): Vector3 => new Vector3(x ?? 0, y ?? 0, z ?? 0);
/** Fields take three decimals, and no minus before a zero. */
const round = (value: number) => Math.round(value * 1000) / 1000 + 0;
export const fieldsOf = ({ x, y, z }: { x: number; y: number; z: number }): Fields => [
  round(x),
  round(y),
  round(z),
];

export function turnOf({ turning, angles: [x, y, z] }: Movement): Quaternion {
  const { degToRad } = MathUtils;
  if (!turning) return new Quaternion();
  return new Quaternion().setFromEuler(new Euler(degToRad(x ?? 0), degToRad(y ?? 0), degToRad(z ?? 0)));
}

/** Two sets of angles make the same turn, and so do full turns more. A drag goes on from those that the user has seen. */
export function anglesOf(frame: Matrix4, before: Fields): Fields {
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
  const { turning, offsets, origin } = movement;
  const turn = turnOf(movement);
  const fixed = vectorOf(origin);
  const way = turning ? fixed.clone().sub(fixed.applyQuaternion(turn)) : vectorOf(offsets);
  const { elements } = new Matrix4().compose(way, turn, new Vector3(1, 1, 1));
  return [0, 1, 2, 4, 5, 6, 8, 9, 10, 12, 13, 14].map(i => elements[i] ?? 0);
}

/** Whether both bring the faces to the same place, as two turns around different points of an axis do. */
export function isSameMove(a: Movement, b: Movement): boolean {
  const other = transformOf(b);
  return transformOf(a).every((number, i) => number === other[i]);
}

/** The movement that a transform of the kernel makes. The origin of a turn is where its axis comes nearest to `middle`. */
export function movementOf(transform: Matrix4, middle: Vector3): Movement {
  const angles = anglesOf(transform, noMove.angles);
  const way = middle.clone().applyMatrix4(transform).sub(middle);
  if (angles.every(angle => angle === 0))
    return { ...noMove, offsets: fieldsOf(way), origin: fieldsOf(middle) };
  const { x, y, z, w } = new Quaternion().setFromRotationMatrix(transform);
  // The middle goes along a chord of the circle about that point.
  const axis = new Vector3(x, y, z);
  const aside = axis
    .clone()
    .cross(way)
    .multiplyScalar(w / (2 * axis.lengthSq()));
  const origin = middle.clone().addScaledVector(way, 0.5).add(aside);
  return { ...noMove, turning: true, angles, origin: fieldsOf(origin) };
}
