import { LineSegments, Material } from 'three';
import { expect, test } from 'vitest';
import { DatumPlaneHelper } from './DatumPlaneHelper.ts';

test('only the three first planes show axes, whatever the user calls his own', () => {
  const hasAxes = (name: string) => {
    const plane = new DatumPlaneHelper(10, 10, name, new Material(), new Material());
    plane.buildPlane();
    return plane.children.some(child => child instanceof LineSegments);
  };
  expect(['前视基准面', '右视基准面', '上视基准面'].map(hasAxes)).toEqual([true, true, true]);
  expect(['constructor', 'toString', '__proto__'].map(hasAxes)).toEqual([false, false, false]);
});
