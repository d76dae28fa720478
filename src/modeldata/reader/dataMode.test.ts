/*
 * Checks how the service's answer becomes the data mode, and when that may happen. Each test
 * replaces `fetch` and makes its own `DataModeQuery`, so no answer carries over. The mode itself
 * is shared and is put back afterwards.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { DataModeType, dataMode, setDataMode } from '../../common/dataMode.ts';
import { DataModeQuery } from './dataMode.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  setDataMode(DataModeType.FlatBuffer);
});

// An unusable answer is logged and leaves the mode at FlatBuffer, which is 1.
it.each([
  ['{"dataMode": 0}', 0],
  ['{"dataMode": 1}', 1],
  ['{"dataMode": 7}', 1],
  ['{}', 1],
  ['null', 1],
  ['<html>', 1],
])('takes the answer %s as mode %i', async (body, mode) => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.stubGlobal('fetch', async () => new Response(body));
  expect((await new DataModeQuery().holdDataMode()).mode).toBe(mode);
});

it('keeps the mode of an open document when the answer comes late', async () => {
  let answer = (_: Response) => {};
  vi.stubGlobal('fetch', () => new Promise(resolve => (answer = resolve)));
  const query = new DataModeQuery();
  const { mode, release } = await query.holdDataMode(5);
  answer(new Response('{"dataMode": 0}'));
  await query.getDataMode();
  // The answer has arrived, but the open document still holds the mode; only `release` lets it
  // take effect.
  expect([mode, dataMode]).toEqual([DataModeType.FlatBuffer, DataModeType.FlatBuffer]);
  release();
  expect(dataMode).toBe(DataModeType.JSON);
});

it('lets only the first document wait for a service that never answers', async () => {
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  const query = new DataModeQuery();
  await query.holdDataMode(5);
  // With an hour's patience, a second wait would run into the test's time limit.
  expect((await query.holdDataMode(3_600_000)).mode).toBe(DataModeType.FlatBuffer);
});
