import { BoxGeometry, type BufferGeometry, CylinderGeometry, TorusGeometry } from 'three';
import { expect, test } from 'vitest';
import { isClosed } from './isClosed.ts';

/** A box whose first triangles are missing or turned over. */
function changedBox(change: (corners: number[]) => number[]): BufferGeometry {
  const box = new BoxGeometry(3, 4, 5);
  const corners = [...(box.index?.array ?? [])];
  return box.setIndex([...change(corners.slice(0, 6)), ...corners.slice(6)]);
}

test.each([
  { surface: 'a box', parts: [new BoxGeometry(3, 4, 5).translate(1000, 20, -3)], closed: true },
  { surface: 'a ring', parts: [new TorusGeometry(30, 5)], closed: true },
  { surface: 'a box without a side', parts: [changedBox(() => [])], closed: false },
  { surface: 'a box with a turned side', parts: [changedBox(side => side.reverse())], closed: false },
  { surface: 'an open tube', parts: [new CylinderGeometry(5, 5, 20, 32, 1, true)], closed: false },
  { surface: 'a box inside out', parts: [new BoxGeometry(3, 4, 5).scale(-1, 1, 1)], closed: false },
  { surface: 'nothing', parts: [], closed: false },
])('the backs of $surface can be left out: $closed', ({ parts, closed }) => {
  expect(isClosed(parts)).toBe(closed);
});
