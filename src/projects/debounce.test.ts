import { expect, test, vi } from 'vitest';
import { debounce } from './debounce.ts';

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
