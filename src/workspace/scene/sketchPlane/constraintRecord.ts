/** A constraint as sketch commands carry it; the service reads these names as they are spelt. */
export interface ConstraintRecord {
  niType: number;
  /** -1 is the geometry that the same command creates, 0 the sketch's snap point. */
  firstId: number;
  /** Which point of the geometry, 0 for the whole. */
  firstSnapeType: number;
  firstPosX: number;
  firstPosY: number;
  firstPosZ: number;
  /** 0 with the snap type 0 is no second geometry. */
  secondId: number;
  secondSnapeType: number;
  secondPosX: number;
  secondPosY: number;
  secondPosZ: number;
}

type Row = readonly [
  number,
  number,
  number,
  number,
  number,
  number,
  number,
  number,
  number,
  number,
  number,
  ...number[],
];

export function buildConstraintData(row: Row): ConstraintRecord {
  const [niType, firstId, firstSnapeType, firstPosX, firstPosY, firstPosZ, ...second] = row;
  const [secondId, secondSnapeType, secondPosX, secondPosY, secondPosZ] = second;
  return {
    niType,
    firstId,
    firstSnapeType,
    firstPosX,
    firstPosY,
    firstPosZ,
    secondId,
    secondSnapeType,
    secondPosX,
    secondPosY,
    secondPosZ,
  };
}
