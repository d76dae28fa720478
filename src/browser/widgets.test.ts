import { expect, test, vi } from 'vitest';
import { debounce } from './debounce.ts';
import { accessRightsText, grantedRights } from './dialogs/sharing.ts';
import { IOSAdapterInstance } from './IOSAdapterInstance.ts';

test('of calls in quick succession only the first runs, and each prolongs the wait', () => {
  vi.useFakeTimers({ now: 0 });
  const run = vi.fn();
  const call = debounce(run);
  for (const at of [0, 300, 700, 1300]) {
    vi.setSystemTime(at);
    call(at);
  }
  vi.useRealTimers();
  expect(run.mock.calls).toEqual([[0], [1300]]);
});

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

test('readers are given neither export nor sharing on, whatever is ticked', () => {
  const all = { Copy: true, Export: true, Comment: true, Share: true };
  expect(grantedRights('Write', all)).toEqual(['Copy', 'Export', 'Comment', 'Share']);
  expect(grantedRights('Read', all)).toEqual(['Copy', 'Comment']);
  expect(accessRightsText(['Share', 'Embed', 'Copy'])).toBe('复制,分享');
});
