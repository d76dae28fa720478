import { BufferGeometry, Float32BufferAttribute } from 'three';
import { expect, test } from 'vitest';
import { assignUV } from './assignUV.ts';

// The box is 2 × 4 × 8, so the middle corner's coordinates tell the axes apart: 1.5, 1.25 and 1.125.
const corners = [0, 0, 0, 1, 1, 1, 2, 4, 8];
const [x, y, z] = [1.5, 1.25, 1.125];

test.each([
  { normal: [0, 0, 1], uv: [x, y] },
  { normal: [0, -1, 0], uv: [x, z] },
  { normal: [0.6, 0.8, 0], uv: [z, x] },
  { normal: [0.8, 0.6, 0], uv: [z, y] },
  { normal: [0.5, 0.5, 0.5], uv: [x, y] },
])('a corner with the normal $normal is projected onto the other two axes', ({ normal, uv }) => {
  const geometry = new BufferGeometry()
    .setAttribute('position', new Float32BufferAttribute(corners, 3))
    .setAttribute('normal', new Float32BufferAttribute([normal, normal, normal].flat(), 3));
  assignUV(geometry);
  const made = geometry.getAttribute('uv');
  expect([made.getX(1), made.getY(1)]).toEqual(uv);
});
