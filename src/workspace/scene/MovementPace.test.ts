import { expect, test } from 'vitest';
import { MovementPace } from './MovementPace.ts';

let time = 0;

/** Moves for some frames and rests for some. Tells how many of the moving ones were hasty. */
function show(pace: MovementPace, moving: readonly number[], resting = Array(20).fill(16.7)): number {
  let hasty = 0;
  const go = (took: number) => {
    time += took;
    return pace.next(time);
  };
  go(16.7);
  for (const took of moving) {
    pace.move();
    if (pace.isHasty) hasty += 1;
    go(took);
  }
  const ends = resting.filter(go).length;
  expect(pace.isHasty).toBe(false);
  expect(ends).toBe(hasty > 0 ? 1 : 0);
  return hasty;
}
const frames = (count: number, took: number): number[] => Array(count).fill(took);

test.each([
  ['fifty frames a second', frames(200, 20), 0],
  ['a pause that something else has caused', [...frames(30, 16.7), 900, ...frames(30, 16.7)], 0],
  ['very slow frames', frames(20, 300), 18],
  ['frames that are a little late', frames(40, 33.3), 36],
])('%s', (_, moving, hasty) => {
  expect(show(new MovementPace(), moving)).toBe(hasty);
});

test('the next movement begins in haste only if haste alone was not enough', () => {
  const slow = new MovementPace();
  show(slow, frames(20, 300));
  expect(show(slow, frames(5, 100))).toBe(5);
  const helped = new MovementPace();
  show(helped, [...frames(3, 100), ...frames(60, 16.7)]);
  expect(show(helped, frames(2, 16.7))).toBe(0);
});

test('smooth edges follow a moment after the first picture, however long that took', () => {
  const pace = new MovementPace();
  pace.begin();
  const ends = [5000, 900, 400, ...frames(10, 16.7)].map(took => {
    time += took;
    return pace.next(time);
  });
  expect(ends.indexOf(true)).toBeGreaterThan(4);
  expect(pace.isHasty).toBe(false);
});

test('a phone that saves power draws smoothly', () => {
  const pace = new MovementPace();
  show(pace, [], frames(60, 33.3));
  expect(show(pace, frames(60, 33.3))).toBe(0);
});
