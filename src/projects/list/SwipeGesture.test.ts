import { expect, test } from 'vitest';
import { eventBus } from '../../common/eventBus.ts';
import { SwipeGesture } from './SwipeGesture.ts';

const row = (id: string, width = 150) => {
  const places: number[] = [];
  const gesture = new SwipeGesture({ id }, width, x => places.push(x));
  const swipe = (to: [number, number], onControl = true) => {
    gesture.begin({ x: 200, y: 100 }, onControl);
    for (const share of [0.5, 1]) gesture.drag({ x: 200 + to[0] * share, y: 100 + to[1] * share });
    gesture.end({ x: 200 + to[0], y: 100 + to[1] });
    return places.at(-1) ?? 0;
  };
  return { gesture, swipe, places };
};

test.each([
  { name: 'far enough from a button', move: [-80, 4], open: true },
  { name: 'short from a button', move: [-28, 4], open: false },
  { name: 'exactly sideways from a button', move: [-80, 0], open: false },
  { name: 'short beside the buttons', move: [-8, 0], onControl: false, open: true },
  { name: 'to the right', move: [80, 4], open: false },
] as { name: string; move: [number, number]; onControl?: boolean; open: boolean }[])(
  'a swipe $name opens the row: $open',
  ({ move, onControl, open }) => {
    expect(row('a').swipe(move, onControl)).toBe(open ? -150 : 0);
  },
);

test('a row closes for a swipe back, a touch on another row and an action, and leaves no listener behind', () => {
  eventBus.emit('slideHome');
  const listeners = eventBus.size;
  const [one, other] = [row('one'), row('other', 70)];
  one.swipe([-80, 4]);
  expect(one.swipe([90, 4])).toBe(0);

  one.swipe([-80, 4]);
  expect(other.swipe([-80, 4])).toBe(-70);
  expect(one.places.at(-1)).toBe(0);

  eventBus.emit('slideHome');
  expect(other.places.at(-1)).toBe(0);
  expect(eventBus.size).toBe(listeners);
});

test('a swipe from a button that is told as one movement opens the row', () => {
  const { gesture, places } = row('a');
  gesture.begin({ x: 200, y: 100 }, true);
  gesture.drag({ x: 120, y: 104 });
  gesture.end({ x: 120, y: 104 });
  expect(places.at(-1)).toBe(-150);
});

test.each([
  [240, 205],
  [240, 195],
  [120, 190],
])('a finger that goes to %i and comes back to %i opens no row, not even in part', (turn, end) => {
  const { gesture, places } = row('a');
  gesture.begin({ x: 200, y: 100 }, true);
  for (const x of [turn, end]) gesture.drag({ x, y: 104 });
  gesture.end({ x: end, y: 104 });
  expect(places.at(-1)).toBe(0);
});

test('a list that scrolls takes the touch away and the row goes back', () => {
  const { gesture, places } = row('a');
  gesture.begin({ x: 200, y: 100 }, false);
  gesture.drag({ x: 190, y: 90 });
  gesture.cancel();
  expect(places.at(-1)).toBe(0);
});
