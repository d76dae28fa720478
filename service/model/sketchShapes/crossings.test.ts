import { expect, it } from 'vitest';
import { crossings, endless } from './crossings.ts';
import { arcThrough } from './shapes.ts';

it('finds what crosses an almost straight arc beyond its end, without going all around its circle', () => {
  const arc = arcThrough([0, 0], [50, 1e-5], [100, 0]);
  const control = {
    kind: 'control',
    points: [
      [150, -20],
      [150, 0],
      [160, 20],
    ],
  } as const;
  if (!arc) throw new Error('no arc');
  const [found, ...others] = crossings(arc, control, endless(arc));
  expect(others).toEqual([]);
  expect(found?.at[0]).toBeCloseTo(152.5, 3);
});
