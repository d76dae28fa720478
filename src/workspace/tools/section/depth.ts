import { type Matrix4, Vector3 } from 'three';
import type { SectionPlane } from '../../scene/effects/ClippingManager.ts';

type Placed = Pick<SectionPlane, 'frame' | 'start'>;

const placeOf = (frame: Matrix4) => new Vector3().setFromMatrixPosition(frame);
const normalOf = (frame: Matrix4) => new Vector3().setFromMatrixColumn(frame, 0);

/** How far a plane has gone into the model from its first place. */
export function depthOf({ frame, start }: Placed): number {
  const depth = start.clone().sub(placeOf(frame)).dot(normalOf(frame));
  // Fields take three decimals, and no minus before a zero.
  return Math.round(depth * 1000) / 1000 + 0;
}

export function atDepth({ frame, start }: Placed, depth: number): Matrix4 {
  const way = depthOf({ frame, start }) - depth;
  return frame.clone().setPosition(placeOf(frame).addScaledVector(normalOf(frame), way));
}
