import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { viewManager } from '../../model/annotations/viewManager.ts';
import { emptyWorkspace } from '../../model/testPart.ts';
import { openSample } from '../joining/testWorkspace.ts';
import { opening } from '../opening.ts';
import { createCustomView } from './customViews.ts';

it('lists a view that was saved though the answer got lost', async () => {
  const service = await signedInService();
  emptyWorkspace();
  await openSample(service);
  await until(() => expect(opening.state.phase).toBe('shown'));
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
