import { type Matrix4, Vector3 } from 'three';
import type { SectionPlane } from '../../scene/effects/ClippingManager.ts';

type Placed = Pick<SectionPlane, 'frame' | 'start' | 'negated'>;

const placeOf = (frame: Matrix4) => new Vector3().setFromMatrixPosition(frame);
/** The direction in which the plane first pointed out of the model. Reversing the cut turns the frame, but not this. */
const outOf = ({ frame, negated }: Placed) =>
  new Vector3().setFromMatrixColumn(frame, 0).multiplyScalar(negated ? -1 : 1);

/** How far a plane has gone into the model from its first place. */
export function depthOf(plane: Placed): number {
  const depth = placeOf(plane.start).sub(placeOf(plane.frame)).dot(outOf(plane));
  // Fields take three decimals, and no minus before a zero.
  return Math.round(depth * 1000) / 1000 + 0;
}

export function atDepth(plane: Placed, depth: number): Matrix4 {
  const way = depthOf(plane) - depth;
  return plane.frame.clone().setPosition(placeOf(plane.frame).addScaledVector(outOf(plane), way));
}
