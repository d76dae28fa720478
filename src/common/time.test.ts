import { expect, test } from 'vitest';
import { getFormatTime } from './time.ts';

test('a time is written in the local zone with two digits each', () => {
  expect(getFormatTime(new Date(2026, 2, 5, 9, 7, 2).getTime())).toBe('2026-03-05 09:07:02');
});
