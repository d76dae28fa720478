import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { createData } from '../data.ts';
import { documentsOf } from '../documents.ts';
import { AssemblyDocument } from '../model/assembly/AssemblyDocument.ts';
import { runOnAssembly } from '../model/assembly/commands.ts';
import { type Assembly, InstanceTree } from '../model/assembly/state.ts';
import type { KernelCommand } from '../model/commands/command.ts';
import { noMemories } from '../model/history/memory.ts';
import { Kernel } from '../model/kernel.ts';
import { runOnPart } from '../model/part/commands.ts';
import { PartDocument } from '../model/part/PartDocument.ts';
import { fixture } from '../model/samples/fixture.ts';
import { joint } from '../model/samples/joint.ts';
import { sightGlass } from '../model/samples/sightGlass.ts';
import { at, command } from '../model/sketching/testClient.ts';
import { Snap } from '../model/sketchShapes/spots.ts';
import type { State } from '../model/state/state.ts';
import { DocumentMemory } from './DocumentMemory.ts';
import { openFolder } from './folder.ts';
import { documentSteps } from './forms.ts';

let path = '';
beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'document-'));
  path = join(folder, 'part.log');
  onTestFinished(() => rmSync(folder, { recursive: true }));
});

const opened = () => new PartDocument(fixture, new DocumentMemory<State>(path));

it('finds a part again after every step, also within a sketch, with the same way back and forth', () => {
  const document = opened();
  const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: document.idOf('XY') };
  const sketch = [command('setWorkPlane', plane), command('newSketch')];
  const circle = (x: number) => command('createCircle', { CenterPnt: at(x, 0), CirclePnt: at(x + 5, 0) });
  const drag = (to: number) => {
    const CurveId = document.state.open?.sketch.curves[0]?.id;
    const place = { SnapType: Snap.CENTER, PickPnt: at(0, 0), DragToPnt: at(to, to) };
    return { ...command('dragCurve', { CurveId, ...place }), FeatureUUID: 'drag' };
  };
  const [undo, redo, exit] = ['undo', 'redo', 'exitSketch'].map(name => command(name));
  const steps = [
    () => [command('setEntityVisible', { EntityIds: ['plate'], IsVisible: 0 })],
    () => sketch,
    () => [circle(0)],
    () => [circle(20)],
    () => [drag(1)],
    () => [drag(2)],
    () => [drag(3), command('dragCurveEnd')],
    () => [undo],
    () => [redo],
    () => [command('createVariable', { VariableName: 'wall', Expression: 'sqrt(4)/-2' })],
    () => [exit],
    () => [undo],
    () => [undo],
    () => [exit],
    () => [command('deleteFeature', {}, document.idOfFeature('cover'))],
    () => [undo],
    () => [command('assignVariable', { VariableName: 'height', Expression: '20' })],
    () => [command('createVariable', { VariableName: 'half', Expression: 'height/2' })],
    () => [undo],
    () => sketch,
    () => [exit],
  ] as (() => KernelCommand[])[];
  for (const step of steps) {
    const list = step();
    expect(runOnPart(document, list).Error).toBeUndefined();
    // The moves of a finger are kept when it lifts.
    if (list.at(-1)?.Type === 'dragCurve') continue;
    const again = opened();
    expect(again.state).toEqual(document.state);
    expect(again.history.steps).toEqual(document.history.steps);
    expect(again.content).toEqual(document.content);
  }
  const again = opened();
  for (const way of [
    undo,
    undo,
    undo,
    undo,
    undo,
    undo,
    redo,
    redo,
    redo,
    redo,
    redo,
    redo,
  ] as KernelCommand[])
    expect(runOnPart(again, [way])).toEqual(runOnPart(document, [way]));
});

it('finds an assembly again', () => {
  const open = () => new AssemblyDocument(joint, new DocumentMemory<Assembly>(path));
  const document = open();
  const [instance] = document.state.instances;
  const hide = command('setEntityVisible', {
    EntityType: 'instance',
    EntityIds: [`instance${instance?.id}`],
    IsVisible: 0,
  });
  const remove = command('deleteInstance', { InstanceId: document.state.instances.at(-1)?.id });
  for (const list of [[hide], [remove], [command('undo')]]) {
    runOnAssembly(document, list);
    expect(open().load()).toEqual(document.load());
  }
  expect(runOnAssembly(open(), [command('redo')])).toEqual(runOnAssembly(document, [command('redo')]));
});

it('brings what was kept in an older form up to date, and nothing twice', () => {
  const hide = command('setEntityVisible', { EntityIds: ['plate'], IsVisible: 0 });
  const show = command('setEntityVisible', { EntityIds: ['plate'], IsVisible: 1 });
  runOnPart(opened(), [hide]);
  const mark = (thing: object) =>
    'key' in thing && 'name' in thing ? { ...thing, name: `${thing.name}!` } : thing;
  const newer = () => new PartDocument(fixture, new DocumentMemory<State>(path, [...documentSteps, mark]));
  const names = ({ state }: PartDocument) => state.features.map(({ name }) => name);
  const marked = names(opened()).map(name => `${name}!`);
  const document = newer();
  expect(names(document)).toEqual(marked);
  runOnPart(document, [show]);
  expect(names(newer())).toEqual(marked);
  expect(newer().load()).toEqual(document.load());
  expect(opened).toThrow('无法打开');
});

it.each([
  ['whole after everything was hidden', sightGlass.instances.map(({ id }) => id), ['11', '12', '13', '14']],
  ['without what was hidden in it alone', ['10', '12'], ['11', '13', '14']],
])('brings a sub-assembly that an older service has hidden back %s', (_, hidden, shown) => {
  const older = new AssemblyDocument(sightGlass, new DocumentMemory<Assembly>(path, []));
  const instances = older.state.instances.map(instance => ({
    ...instance,
    hidden: hidden.includes(instance.id),
  }));
  older.change({ ...older.state, instances }, '');
  const document = new AssemblyDocument(sightGlass, new DocumentMemory<Assembly>(path));
  const show = { EntityType: 'instance', EntityIds: ['instance10'], IsVisible: 1 };
  runOnAssembly(document, [command('setEntityVisible', show)]);
  const tree = new InstanceTree(document.state);
  const inside = instances.filter(({ parent }) => parent === '10').map(({ id }) => id);
  expect(inside.filter(id => tree.isShown(id))).toEqual(shown);
});

it('makes no step that the disk does not take', () => {
  const document = opened();
  const hide = command('setEntityVisible', { EntityIds: ['plate'], IsVisible: 0 });
  const show = command('setEntityVisible', { EntityIds: ['plate'], IsVisible: 1 });
  runOnPart(document, [hide]);
  const before = document.load();
  renameSync(path, `${path}.away`);
  mkdirSync(path);
  for (const refused of [show, command('undo')])
    expect(runOnPart(document, [refused]).Error?.Description).toContain('更改未保存');
  expect(document.load()).toEqual(before);
  rmSync(path, { recursive: true });
  renameSync(`${path}.away`, path);
  runOnPart(document, [show]);
  expect(opened().load()).toEqual(document.load());
});

it('gives a copy what the document shows and no step back, and nothing to ids that nobody knows', async () => {
  const folder = join(path, '..', 'service');
  const data = await openFolder(folder);
  const [first, second, third] = documentsOf(data, data.projects[0]?.id ?? '').map(({ id }) => id);
  const hide = command('setEntityVisible', { EntityIds: ['plate'], IsVisible: 0 });
  const open = (id = '') => new PartDocument(fixture, data.memories.of<State>(id));
  const document = open(first);
  for (const id of [document, open('../service')]) runOnPart(id, [hide]);
  runOnPart(document, [command('deleteFeature', {}, document.idOfFeature('cover'))]);
  // The disk was full when this was to be written down.
  data.begun.clear();
  data.memories.copy(first ?? '', second ?? '');
  data.memories.copy(third ?? '', 'nobody');
  expect(open(second).state).toEqual(document.state);
  expect(open(second).load()).toEqual({ ...document.load(), UndoStepNum: 0, RedoStepNum: 0 });
  expect(readdirSync(join(folder, 'documents'))).toHaveLength(2);
  data.memories.remove(first ?? '');
  expect(readdirSync(join(folder, 'documents'))).toEqual([`${second}.log`]);
  // Whoever still has it open changes nothing any more.
  expect(runOnPart(document, [command('undo')]).Status).toBe(1);

  const log = join(folder, 'documents', `${second}.log`);
  // The disk was full when the first change was to be written down.
  writeFileSync(log, '');
  data.memories.copy(second ?? '', third ?? '');
  expect(data.memories.of(third ?? '').hasLost).toBe(false);
  rmSync(log);
  data.memories.copy(second ?? '', third ?? '');
  const ids = [first, second, third] as string[];
  expect(ids.map(id => data.memories.of(id).hasLost)).toEqual([false, true, true]);
});

it('gives a copy the same without a folder', () => {
  const { memories } = createData();
  const open = (id: string) => new PartDocument(fixture, memories.of<State>(id));
  const document = open('first');
  runOnPart(document, [command('deleteFeature', {}, document.idOfFeature('cover'))]);
  memories.copy('first', 'second');
  expect(open('second').load()).toEqual({ ...document.load(), UndoStepNum: 0, RedoStepNum: 0 });
});

it('tells whoever opens a document next that steps of it are lost, unless the last one was only cut off', () => {
  const told = vi.spyOn(console, 'error').mockReturnValue();
  const hide = command('setEntityVisible', { EntityIds: ['plate'], IsVisible: 0 });
  const show = command('setEntityVisible', { EntityIds: ['plate'], IsVisible: 1 });
  const open = () =>
    new Kernel(undefined, { ...noMemories, of: () => new DocumentMemory(path) }).document('fixture');
  for (const step of [hide, show, hide]) runOnPart(opened(), [step]);
  const whole = readFileSync(path, 'utf8');
  writeFileSync(path, whole.slice(0, -9));
  expect(open().load().Error).toBeUndefined();
  open().run([hide], '');
  expect(open().load()).toMatchObject({ UndoStepNum: 3 });
  expect(told).not.toHaveBeenCalled();

  writeFileSync(path, whole.replace(/(.*)"go"/s, '$1"no"'));
  const copy = join(path, '..', 'copy.log');
  new DocumentMemory(path).copyTo(copy);
  expect(new DocumentMemory(copy).hasLost).toBe(true);
  const document = open();
  expect([document.load(), document.load()].map(message => message.Error?.Description)).toEqual([
    expect.stringContaining('已丢失'),
    undefined,
  ]);
  document.run([hide], '');
  expect(open().load().Error).toBeUndefined();
  expect(told).toHaveBeenCalledOnce();
});
