import type { Vector3 } from 'three';
import type { PointOnCurveType } from './pointTypes.ts';

/** A constraint as sketch commands carry it; the service reads these names as they are spelt. */
export interface ConstraintRecord {
  niType: number;
  /** -1 is the geometry that the same command creates, 0 the sketch's snap point. */
  firstId: number;
  /** Which point of the geometry, 0 for the whole. */
  firstSnapeType: PointOnCurveType | 0;
  firstPosX: number;
  firstPosY: number;
  firstPosZ: number;
  /** 0 with the snap type 0 is no second geometry. */
  secondId: number;
  secondSnapeType: PointOnCurveType | 0;
  secondPosX: number;
  secondPosY: number;
  secondPosZ: number;
}

/**
 * An element in a constraint: which of its points is meant, 0 for the whole, and if it matters, where that lies in
 * the model.
 */
export interface Side {
  id: number;
  snap?: PointOnCurveType | 0;
  at?: Vector3;
}

const nowhere = { x: 0, y: 0, z: 0 };

export function constraint(type: number, first: Side, second: Side = { id: 0 }): ConstraintRecord {
  const [from, to] = [first.at ?? nowhere, second.at ?? nowhere];
  return {
    niType: type,
    firstId: first.id,
    firstSnapeType: first.snap ?? 0,
    firstPosX: from.x,
    firstPosY: from.y,
    firstPosZ: from.z,
    secondId: second.id,
    secondSnapeType: second.snap ?? 0,
    secondPosX: to.x,
    secondPosY: to.y,
    secondPosZ: to.z,
  };
}
