import { expect, it, onTestFinished } from 'vitest';
import type { Plain } from '../../../../service/model/messages/records.ts';
import { writeMessage } from '../../../../service/model/messages/writer.ts';
import { runOnPart } from '../../../../service/model/part/commands.ts';
import { PartDocument } from '../../../../service/model/part/PartDocument.ts';
import { fixture } from '../../../../service/model/samples/fixture.ts';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { changeHistory } from '../../commands/changeHistory.ts';
import { EntityCommandBuilder } from '../../commands/EntityCommandBuilder.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { readPicks } from '../../session/following/pickSync.ts';
import { KernelCommands } from '../../session/hub/KernelCommand.ts';
import { kernel } from '../../session/hub/kernel.ts';
import { joinColleague, openSample } from '../../session/joining/testWorkspace.ts';
import { opening } from '../../session/opening.ts';
import { unanswered } from '../../session/unanswered.ts';
import { versionController } from '../../session/versions/versionController.ts';
import { modelTree } from './modelTree.ts';
import {
  setAllEntitiesVisible,
  setEntityVisible,
  setOtherEntitiesVisible,
  setOtherInstancesVisible,
  setSketchVisible,
} from './visibility.ts';

const refusal = writeMessage({ Status: 1, Error: { Code: '1', Description: '没有权限' } });

it.each([
  ['is refused', { reply: refusal }, undefined, true],
  ['is refused after a colleague has hidden the body himself', { reply: refusal }, 0, false],
  ['comes after a colleague has shown the body', {}, 1, false],
] as const)('shows what the document says when hiding a body %s', async (_, fault, colleagues, isVisible) => {
  const service = await signedInService();
  const { project, documentId } = await openSample(service);
  const other = await joinColleague(service, project, documentId);
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  await kernel.ask('weigh', [KernelCommands.queryMassAttribute()]);
  modelTree.open();
  modelTree.toggle('part');
  const body = () => entityManager.entityList.find(({ type }) => type === EntityType.SOLID);
  const key = `entity ${body()?.id}`;
  const isTappable = () => {
    const [face] = elementManager.getElementsByEntity(body()?.id ?? '');
    return elementManager.elementObj3dList.some(object => object === face?.pickObject);
  };
  const isShown = () => modelTree.state.rows.find(row => row.key === key)?.isVisible;
  const seen = () => [body()?.visible, isShown(), isTappable()];
  await until(() => expect(seen()).toEqual([true, true, true]));

  const said: string[] = [];
  onTestFinished(eventBus.on('setStatusTip', text => said.push(text)));
  service.server.faults = [{ path: 'AndBroadcast', delay: 1500, times: 1, ...fault }];
  modelTree.toggleVisible(key);
  await until(() => expect(service.server.faults[0]?.times).toBe(0));
  if (colleagues !== undefined)
    other.client.publish({
      destination: '/executeCommandsAndBroadcast',
      headers: { ...other.headers, mvId: versionController.activeNode?.id ?? '' },
      body: JSON.stringify(
        EntityCommandBuilder.setEntityVisible([body()?.topoId ?? ''], colleagues, 'solid'),
      ),
    });
  const done = () => service.server.log.filter(line => line === 'SEND /executeCommandsAndBroadcast').length;
  if (colleagues !== undefined) await until(() => expect(done()).toBe(1));
  // The user's own choice is seen until he has the answer.
  expect(seen()).toEqual([false, false, false]);
  await until(() =>
    expect(said.includes('没有权限') || service.server.log.includes('SEND /syncMessage')).toBe(true),
  );
  await until(() => expect(seen()).toEqual([isVisible, isVisible, isVisible]));
});

it('leaves alone what the user hides and selects in a sub-assembly before the answer that shows it', async () => {
  const service = await signedInService();
  await openSample(service, 'sightGlass');
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  modelTree.open();
  const saved = () => service.data.savedChanges.length;
  modelTree.toggleVisible('instance 10');
  await until(() => expect(saved()).toBe(1));
  service.server.faults = [{ path: 'AndBroadcast', delay: 500 }];
  modelTree.toggle('instance 10');
  modelTree.toggleVisible('instance 10');
  await until(() => expect(modelTree.state.rows.some(({ key }) => key === 'instance 12')).toBe(true));
  modelTree.press('instance 12');
  modelTree.toggleVisible('instance 12');
  const look = () => modelTree.state.rows.find(({ key }) => key === 'instance 12');
  await until(() => expect(look()).toMatchObject({ isSelected: true, isVisible: false }));
  await until(() => expect(saved()).toBe(2));
  await until(() => expect(look()).toMatchObject({ isSelected: true, isVisible: false }));
  expect(assemblyManager.getInstance('11')?.visible).toBe(true);
});

it('lets followers see through what is selected, too', async () => {
  const service = await signedInService();
  await openSample(service, 'joint');
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  modelTree.open();
  modelTree.press('instance 2');
  const told: string[] = [];
  await readPicks(topoId => told.push(topoId));
  expect(told[0]).toMatch(/^2\//);
  modelTree.toggleTransparent('instance 2');
  told.length = 0;
  await readPicks(topoId => told.push(topoId));
  expect(told).toEqual(['']);
});

const bodies = () => entityManager.entityList.filter(({ type }) => type === EntityType.SOLID);

it('hides all but one, or everything, and the history names it', async () => {
  const service = await signedInService();
  await openSample(service, 'fixture');
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  const [body, ...others] = bodies();
  if (!body) throw new Error('The sample has no body');
  const seen = () => bodies().map(({ visible }) => visible);
  const saved = () => service.data.savedChanges.at(-1)?.operationTarget;

  setOtherEntitiesVisible(body, false, 'Solid', others);
  await until(() => expect(saved()).toBe(`All Solid Expect ${body.name} false`));
  expect(seen()).toEqual([true, ...others.map(() => false)]);
  setAllEntitiesVisible(false);
  await until(() => expect(saved()).toBe('All Entity false'));
  expect(new Set(seen())).toEqual(new Set([false]));
  // The eye of a mesh stands in the row of its feature.
  expect(featureManager.featureList.find(({ type }) => type === 'Mesh')?.visible).toBe(false);
});

it.each(['ModElements', 'DelElements'])(
  'takes over %s of a sketch that the answer brings besides',
  async list => {
    const service = await signedInService();
    await openSample(service, 'fixture');
    await until(() => expect(opening.state.phase).not.toBe('loading'));
    const document = new PartDocument(fixture);
    const [body] = bodies();
    const [curve] = elementManager.elementList.filter(({ type }) => type === ElementType.CURVE);
    if (!body || !curve) throw new Error('The sample has no body or no sketch');
    const hide = EntityCommandBuilder.setEntityVisible([body.topoId ?? ''], 0, 'solid');
    const answer = runOnPart(document, hide);
    const id = Number(curve.id);
    const told = list === 'DelElements' ? id : document.content.elements.get(id);
    const reply = writeMessage({
      ...answer,
      Data: { ...(answer.Data as Plain<'IncrementalData'>), [list]: [told] },
    });
    service.server.faults = [{ path: 'AndBroadcast', reply, times: 1 }];
    setEntityVisible(body, false);
    await until(() => expect(elementManager.elementMap.get(curve.id) === curve).toBe(false));
    expect(bodies().map(({ visible }) => visible)).toContain(false);
  },
);

it('hides after both steps are taken back that the user has taken back before', async () => {
  const service = await signedInService();
  await openSample(service, 'fixture');
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  for (const visible of [false, true]) setAllEntitiesVisible(visible);
  await unanswered.settled();
  service.server.faults.push({ path: 'AndBroadcast', delay: 100 });
  changeHistory('undo');
  changeHistory('undo');
  setAllEntitiesVisible(false);
  await unanswered.settled();
  const steps = () => service.data.savedChanges.slice(2).map(({ operationType }) => operationType);
  await until(() => expect(steps()).toEqual(['Undo', 'Undo', 'SetEntityVisible']));
  expect(bodies().some(({ visible }) => visible)).toBe(false);
});

it('hides all instances but one', async () => {
  const service = await signedInService();
  await openSample(service, 'joint');
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  const [first, ...others] = assemblyManager.instanceTree ?? [];
  if (!first) throw new Error('The sample has no instance');
  setOtherInstancesVisible(first, false);
  const saved = () => service.data.savedChanges.at(-1)?.operationTarget;
  await until(() => expect(saved()).toBe(`Instances except ${first.name} false`));
  const seen = (assemblyManager.instanceTree ?? []).map(({ visible }) => visible);
  expect(seen).toEqual([true, ...others.map(() => false)]);
});

it('hides a sketch for good without a word to anybody', async () => {
  const service = await signedInService();
  const open = async () => {
    const { close } = await openSample(service, 'fixture');
    await until(() => expect(opening.state.phase).not.toBe('loading'));
    return close;
  };
  const sketch = () => entityManager.entityList.find(({ type }) => type === EntityType.SKETCH);
  const close = await open();
  const shown = sketch();
  if (!shown) throw new Error('The sample has no sketch');
  expect(shown.visible).toBe(true);
  setSketchVisible(shown);
  await kernel.ask('weigh', [KernelCommands.queryMassAttribute()]);
  close();
  await open();
  expect(sketch()?.visible).toBe(false);
  expect(service.data.savedChanges).toEqual([]);
  expect(service.server.log).not.toContain('SEND /syncMessage');
});
