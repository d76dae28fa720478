import { expect, test } from 'vitest';
import { IOSAdapterInstance } from './IOSAdapterInstance.ts';

test.each([
  [390, 844, 'ios', 48],
  [393, 852, 'ios', 0],
  [390, 844, 'android', 0],
] as const)(
  'the app bar of a window of %i × %i on %s keeps %i from the top',
  (width, height, platform, distance) => {
    expect(IOSAdapterInstance.Adapter({ width, height }, platform).marginAreaDistance).toBe(distance);
  },
);
