import { expect, test } from 'vitest';
import type { GestureEvent } from '../gestures/GestureTaker.ts';
import { CameraFingers } from './CameraFingers.ts';

const at = (locationX: number, isTap = false): GestureEvent => ({
  locationX,
  locationY: 0,
  clientX: 0,
  clientY: 0,
  pointerType: 'touch',
  ctrlKey: false,
  isTap,
  touches: [],
});

test('the model stands still until the finger drags, then catches up with it without a jump', () => {
  const fingers = new CameraFingers();
  const turned = (time: number) => {
    fingers.clear();
    fingers.read(time);
    return fingers.turn.x;
  };
  fingers.press(at(100));
  expect(fingers.drag(at(120, true))).toBe(false);
  expect(turned(0)).toBe(0);
  expect(fingers.drag(at(130))).toBe(true);

  const steps = Array.from({ length: 30 }, (_, frame) => turned(16 * (frame + 1)));
  expect(Math.max(...steps)).toBeLessThan(10);
  expect(steps.reduce((sum, step) => sum + step)).toBeCloseTo(30);
});
