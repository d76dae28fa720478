// Arcs that end near a quarter or a half turn end exactly there.
import { MathUtils, type Vector3 } from 'three';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { roundThrough } from '../../scene/sketchPlane/rounds.ts';
import { getCurCloseness } from '../../scene/sketchPlane/tolerances.ts';
import type { Inference } from './infer.ts';

/** In degrees. It shrinks as the user zooms in, because he draws more exactly then. */
function tolerance(): number {
  const zoom = getCurCloseness();
  return zoom >= 1 ? 2 / Math.sqrt(zoom) : Math.abs(Math.cos(zoom) / Math.cos(1));
}

const across = ({ x, y }: Vector3, to: Vector3) => to.set(-y, x, 0);

/** Which of the two turns lies between the directions from the centre, if any. */
function turnBetween(center: Vector3, a: Vector3, b: Vector3): 90 | 180 | undefined {
  const angle = MathUtils.radToDeg(a.clone().sub(center).angleTo(b.clone().sub(center)));
  return ([90, 180] as const).find(turn => Math.abs(angle - turn) <= tolerance());
}

/** A quarter turn shows the sign of a right angle. */
const turned = (at: Vector3, turn: 90 | 180): Inference => ({
  at,
  inferred: [],
  suggestions: [
    {
      type:
        turn === 90
          ? ConstraintType.CONSTRAINT_LOGICAL_PERPENDICULARITY
          : ConstraintType.CONSTRAINT_DIM_ANGLE,
    },
  ],
});

/** For the end of an arc whose centre and start are settled. */
export function turnAbout(center: Vector3, start: Vector3, end: Vector3): Inference | undefined {
  const turn = turnBetween(center, start, end);
  if (!turn) return undefined;
  const radius = start.clone().sub(center);
  if (turn === 180) return turned(center.clone().sub(radius), turn);
  const aside = across(radius, radius.clone());
  const [one, other] = [center.clone().add(aside), center.clone().sub(aside)];
  return turned(one.distanceTo(end) <= other.distanceTo(end) ? one : other, turn);
}

/** For the point through which an arc between two settled ends runs. */
export function turnThrough(start: Vector3, end: Vector3, via: Vector3): Inference | undefined {
  const drawn = roundThrough(start, end, via)?.center;
  const turn = drawn && turnBetween(drawn, start, end);
  if (!turn) return undefined;
  const middle = start.clone().add(end).divideScalar(2);
  const half = end.clone().sub(start).divideScalar(2);
  const aside = across(half, half.clone());
  // For a half turn the centre lies on the chord, for a quarter turn half a chord away from it.
  const over = turn === 180 ? 0 : Math.sign(drawn.clone().sub(middle).dot(aside)) || 1;
  const center = middle.clone().addScaledVector(aside, over);
  const radius = center.distanceTo(start);
  const side = Math.sign(via.clone().sub(middle).dot(aside)) || 1;
  return turned(center.clone().addScaledVector(aside.normalize(), side * radius), turn);
}
