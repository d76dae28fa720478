import { Box2, OrthographicCamera, Vector2, Vector3 } from 'three';
import { expect, it } from 'vitest';
import { edge, vertex } from '../registry/testModel.ts';
import { isInBox } from './isInBox.ts';

// One pixel a unit; the world's origin stands at (110, 120) in the window.
const canvas = { left: 10, top: 20, width: 200, height: 200 };
const camera = new OrthographicCamera(-100, 100, 100, -100, -100, 100);
const box = new Box2(new Vector2(100, 110), new Vector2(120, 130));

const line = (x1: number, y1: number, x2: number, y2: number) =>
  edge('line', new Vector3(x1, y1, 0), new Vector3(x2, y2, 0));

it.each([
  ['inside', line(-5, -5, 5, 5), true, true],
  ['half inside', line(0, 0, 50, 0), false, true],
  ['across, with both ends outside', line(-50, -50, 50, 50), false, true],
  ['past a corner', line(-30, 0, 0, 30), false, false],
  ['far away', line(50, 50, 60, 60), false, false],
  ['a point inside', vertex('point', new Vector3(3, -3, 0)), true, true],
  ['a point outside', vertex('point', new Vector3(30, 0, 0)), false, false],
])('a box takes what lies %s as it was drawn', (_, { obj3d }, drawnRight, drawnLeft) => {
  if (!obj3d) throw new Error('The element shows nothing');
  expect(isInBox(obj3d, box, false, camera, canvas)).toBe(drawnRight);
  expect(isInBox(obj3d, box, true, camera, canvas)).toBe(drawnLeft);
});
