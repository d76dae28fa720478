import { BoxGeometry, type BufferGeometry, CylinderGeometry, PlaneGeometry, SphereGeometry } from 'three';
import { expect, it } from 'vitest';
import { findBends } from './bends.ts';

it.each<[string, BufferGeometry, number]>([
  ['a flat sheet', new PlaneGeometry(1, 1, 4, 4), 0],
  ['six faces that share no points', new BoxGeometry(), 12],
  ['a tube that ends where it began', new CylinderGeometry(1, 1, 1, 32, 1, true), 32],
  ['a ball with its poles', new SphereGeometry(1, 8, 4), 3 * 8 + 4 * 8],
])('finds every bend of %s once', (_, { attributes, index }, count) => {
  const { position } = findBends(attributes.position?.array as Float32Array, index?.array ?? []);
  expect(position.length / 6).toBe(count);
});
