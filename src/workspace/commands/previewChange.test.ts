import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInService } from '../../../service/testing.ts';
import { until } from '../../../service/until.ts';
import { hubConnection } from '../session/hub/hubConnection.ts';
import { KernelCommands } from '../session/hub/KernelCommand.ts';
import { openSample } from '../session/hub/testWorkspace.ts';
import { opening } from '../session/opening.ts';
import { previewChange } from './previewChange.ts';

it('goes on with the newest change when the kernel has lost one', async () => {
  const { server, ...service } = await signedInService();
  await openSample({ server, ...service });
  await until(() => expect(opening.state.loading).toBe(false));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  server.faults.push({ path: '/executeCommands', delay: 1e9, times: 1 });
  const heard: string[] = [];
  const command = KernelCommands.getIdFromTopoId2('nothing');
  for (const change of ['lost', 'passed over', 'newest']) previewChange([command], () => heard.push(change));
  vi.advanceTimersByTime(10_000);
  hubConnection.executeCommands([command], () => heard.push('something else'));
  await until(() => expect(heard).toEqual(['newest', 'something else']));
});
