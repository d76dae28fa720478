import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { viewManager } from '../../model/annotations/viewManager.ts';
import { emptyWorkspace } from '../../model/testPart.ts';
import { openSample } from '../joining/testWorkspace.ts';
import { opening } from '../opening.ts';
import { createCustomView, loadViews, saveNextView } from './customViews.ts';

async function open() {
  const service = await signedInService();
  emptyWorkspace();
  await openSample(service);
  await until(() => expect(opening.state.phase).toBe('shown'));
  return service;
}

it('lists a view that was saved though the answer got lost', async () => {
  await open();
  const send = fetch;
  const network = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, options) => {
    const reply = await send(address, options);
    if (String(address).includes('/createCustomView')) throw new TypeError('the connection broke');
    return reply;
  });
  onTestFinished(() => network.mockRestore());
  await expect(createCustomView('正面')).rejects.toThrow('没有收到答复');
  await until(() => expect(viewManager.listed.map(({ viewName }) => viewName)).toEqual(['正面']));
});

it('gives a view its own name though the list is opened again before it is saved', async () => {
  const { server } = await open();
  await createCustomView('视图1');
  await loadViews();
  // As if somebody else had saved it.
  viewManager.customViews = [];
  server.faults.push(
    { path: '/customView', delay: 100, times: 1 },
    { path: '/customView', delay: 300, times: 1 },
  );
  const saved = saveNextView();
  const listed = loadViews();
  expect(await saved).toBe('视图2');
  await listed;
});

it('tells each of two people who save in the same moment what his view is called', async () => {
  await open();
  const names = ['视图1', '视图2'];
  expect(await Promise.all(names.map(() => createCustomView('视图1')))).toEqual(names);
  await until(() => expect(viewManager.listed.map(({ viewName }) => viewName)).toEqual(names));
});
