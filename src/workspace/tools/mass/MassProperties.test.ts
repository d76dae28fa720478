import { expect, it, onTestFinished } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { changeHistory } from '../../commands/changeHistory.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { joinColleague, openSample } from '../../session/hub/testWorkspace.ts';
import { opening } from '../../session/opening.ts';
import { unanswered } from '../../session/unanswered.ts';
import { versionController } from '../../session/versions/versionController.ts';
import { userOptionManager } from '../units/userOptionManager.ts';
import { MassProperties } from './MassProperties.ts';

function begin(): MassProperties {
  runningCommand.begin('QualityAttributy', 'CmdQualityAttributy');
  return new MassProperties();
}

it('weighs what is listed as the model is now, and shows no other figure meanwhile', async () => {
  const service = await signedInService();
  const { project, documentId, close } = await openSample(service, 'joint');
  const { client, headers } = await joinColleague(service, project, documentId);
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  onTestFinished(() => runningCommand.end());
  const [one, other] = assemblyManager.instanceTree ?? [];
  if (!one || !other) throw new Error('The sample has no two flanges');

  let command = begin();
  const names = () => [command.state.listed].flat().map(info => (info === 'document' ? info : info.name));
  const volume = () => command.state.mass?.Volume ?? 0;
  eventBus.emit('itemSelected', { instanceId: one.id });
  await until(() => expect(volume()).toBeGreaterThan(0));
  const single = volume();
  eventBus.emit('itemSelected', { instanceId: other.id });
  expect(command.state.mass).toBeUndefined();
  await until(() => expect(volume()).toBeCloseTo(2 * single, 3));

  client.publish({
    destination: '/executeCommandsAndBroadcast',
    headers: { ...headers, mvId: versionController.activeNode?.id ?? '' },
    body: JSON.stringify([new KernelCommand('deleteInstance', 0, { InstanceId: one.id })]),
  });
  await until(() => expect([names(), volume()]).toEqual([[other.name], single]));

  runningCommand.end();
  command = begin();
  await until(() => expect([names(), volume()]).toEqual([[other.name], single]));

  changeHistory('undo');
  await unanswered.settled();
  expect(runningCommand.state.tool).toBe('QualityAttributy');
  await until(() => expect([names(), volume()]).toEqual([[other.name], single]));
  runningCommand.end();
  close();
  expect(begin().state.listed).toEqual([]);
  // Waits until the service has answered.
  await userOptionManager.getUserOption();
});

it('leaves out what the user has hidden in a sub-assembly', async () => {
  await openSample(await signedInService(), 'sightGlass');
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  onTestFinished(() => runningCommand.end());
  const inner = assemblyManager.instances.find(({ parent, protoRef }) => parent && protoRef);
  if (!inner) throw new Error('The sample has no sub-assembly');
  const command = begin();
  const weigh = async (list: () => void) => {
    list();
    await until(() => expect(command.state.mass?.Volume).toBeGreaterThan(0));
    return command.state.mass?.Volume ?? 0;
  };
  const [whole, alone] = [
    await weigh(() => command.takeDocument()),
    await weigh(() => eventBus.emit('itemSelected', { instanceId: inner.id })),
  ];
  inner.setVisible(false);
  expect(whole - (await weigh(() => command.takeDocument()))).toBeCloseTo(alone, 3);
});
