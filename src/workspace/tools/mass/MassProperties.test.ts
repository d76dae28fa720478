import { expect, it, onTestFinished } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { changeHistory } from '../../commands/changeHistory.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { EntityType } from '../../scene/enums.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { joinColleague, openSample } from '../../session/joining/testWorkspace.ts';
import { opening } from '../../session/opening.ts';
import { unanswered } from '../../session/unanswered.ts';
import { versionController } from '../../session/versions/versionController.ts';
import { showHidden } from '../../session/view/hiddenInside.ts';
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

const parts = () =>
  assemblyManager.instances.flatMap(part => (part.protoRef ? { part, item: { instanceId: part.id } } : []));
const bodies = () =>
  entityManager.entityList.flatMap(part =>
    part.type === EntityType.SOLID ? { part, item: { entityId: part.id } } : [],
  );

it.each([
  ['sightGlass', parts],
  ['fixture', bodies],
])('weighs what the user alone sees in "%s", and not what he alone has hidden', async (sample, pieces) => {
  await openSample(await signedInService(), sample);
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  onTestFinished(() => runningCommand.end());
  const command = begin();
  const weigh = async (list: () => void) => {
    list();
    await until(() => expect(command.state.mass).toBeDefined());
    return command.state.mass?.Volume ?? 0;
  };
  const whole = () => weigh(() => command.takeDocument());
  const alone = (item: object) => weigh(() => eventBus.emit('itemSelected', item));

  const shown = pieces().findLast(({ part }) => part.visible);
  const hidden = pieces().find(({ part }) => !part.savedVisible);
  if (!shown || !hidden) throw new Error('The sample has nothing to hide or to show');
  const before = await whole();
  const less = await alone(shown.item);
  hidden.part.setVisible(true);
  await whole();
  const more = await alone(hidden.item);
  shown.part.setVisible(false);
  expect([less > 0, more > 0]).toEqual([true, true]);
  expect(await whole()).toBeCloseTo(before + more - less, 3);
});

it('weighs anew when the user whom this one follows hides a part of a sub-assembly', async () => {
  await openSample(await signedInService(), 'sightGlass');
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  onTestFinished(() => runningCommand.end());
  const command = begin();
  const volume = () => command.state.mass?.Volume ?? 0;
  command.takeDocument();
  await until(() => expect(volume()).toBeGreaterThan(0));
  const before = volume();
  showHidden(parts().flatMap(({ part }) => (part.parent ? part.id : [])));
  expect(command.state.mass).toBeUndefined();
  await until(() => expect(volume()).toBeGreaterThan(0));
  expect(volume()).toBeLessThan(before);
});
