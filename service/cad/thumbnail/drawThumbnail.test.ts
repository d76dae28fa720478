import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import type { CadBody } from '../CadModel.ts';
import { drawThumbnail } from './drawThumbnail.ts';

/** A square that lies flat at a height. */
const square = (height: number, color: string, opacity = 1): CadBody => ({
  name: color,
  color,
  opacity,
  faces: [],
  mesh: {
    V: [-9, height, -9, -9, height, 9, 9, height, 9, 9, height, -9],
    N: [0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0],
    I: [0, 1, 2, 0, 2, 3],
  },
});

function middleOf(...bodies: CadBody[]): [red: number, green: number, blue: number] {
  const model = { parts: { part: { name: '', bodies } }, instances: [], missing: [] };
  const { data, width, height } = PNG.sync.read(Buffer.from(drawThumbnail(model) ?? []));
  expect([...data.subarray(0, 3)]).toEqual([0xe9, 0xee, 0xf5]);
  const [red = 0, green = 0, blue = 0] = data.subarray(4 * (width * (height / 2) + width / 2));
  return [red, green, blue];
}

test('what is nearer to the viewer hides the rest, unless it is clear', () => {
  const [red, , blue] = middleOf(square(1, '#0000ff'), square(0, '#ff0000'));
  expect(blue).toBeGreaterThan(red + 100);
  const [behind, , before] = middleOf(square(1, '#0000ff', 0.3), square(0, '#ff0000'));
  expect(Math.abs(behind - before)).toBeLessThan(30);
  expect(drawThumbnail({ parts: {}, instances: [], missing: [] })).toBeUndefined();
});
