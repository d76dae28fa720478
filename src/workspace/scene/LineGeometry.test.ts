import { expect, test } from 'vitest';
import { LineGeometry } from './LineGeometry.ts';

const [a, b, c, d] = [
  [0, 0, 0],
  [1, 0, 0],
  [1, 2, 0],
  [5, 2, 3],
] as const;

const segmentsOf = (geometry: LineGeometry) => {
  const start = geometry.getAttribute('instanceStart');
  const end = geometry.getAttribute('instanceEnd');
  return Array.from({ length: geometry.instanceCount }, (_, i) => [
    [start.getX(i), start.getY(i), start.getZ(i)],
    [end.getX(i), end.getY(i), end.getZ(i)],
  ]);
};
const pointsOf = (geometry: LineGeometry) => geometry.rayGeometry.vertices.map(point => point.toArray());

test('a polyline joins its points', () => {
  const line = new LineGeometry().setPositions([a, b, c].flat());
  expect(segmentsOf(line)).toEqual([
    [a, b],
    [b, c],
  ]);
  expect(pointsOf(line)).toEqual([a, b, c]);
});

test('separate segments stay apart', () => {
  const line = new LineGeometry().setPositionsSegmented([a, b, c, d].flat());
  expect(segmentsOf(line)).toEqual([
    [a, b],
    [c, d],
  ]);
  expect(pointsOf(line)).toEqual([a, c, d]);
});

test.each([[[]], [[1, 2, 3]]])('%j makes no line', points => {
  const line = new LineGeometry().setPositions(points).setColors([]);
  expect(segmentsOf(line)).toEqual([]);
  expect(pointsOf(line)).toEqual([]);
});
