import { expect, it } from 'vitest';
import { AssemblyDocument } from '../assembly/AssemblyDocument.ts';
import { runOnAssembly } from '../assembly/commands.ts';
import type { KernelCommand } from '../commands/command.ts';
import { numbers } from '../geometry/vector.ts';
import type { PlainMessage } from '../messages/records.ts';
import { runOnPart } from '../part/commands.ts';
import { PartDocument } from '../part/PartDocument.ts';
import { fixture } from '../samples/fixture.ts';
import { joint } from '../samples/joint.ts';
import { at, command, picks, SketchClient } from '../sketching/testClient.ts';

const [HORIZONTAL, FIXED] = [10, 12];

type Send = (...list: KernelCommand[]) => PlainMessage;

/** After an undo, a command that changes nothing leaves what was undone to be made again. */
function expectNoStep(send: Send, change: KernelCommand, idle: readonly (readonly KernelCommand[])[]): void {
  send(change);
  const { Status, UndoStepNum, RedoStepNum } = send(command('undo'));
  expect([Status, RedoStepNum]).toEqual([0, 1]);
  for (const list of idle)
    expect([list[0]?.Type, send(...list)]).toEqual([
      list[0]?.Type,
      expect.objectContaining({ Status: 0, UndoStepNum, RedoStepNum }),
    ]);
  expect(send(command('redo')).Status).toBe(0);
}

it('makes no step of what changes nothing in a part', () => {
  const document = new PartDocument(fixture);
  const [outline, thread] = ['outline', 'thread'].map(key => document.idOfFeature(key));
  const hide = (EntityId: string, IsVisible: 0 | 1) =>
    command('setEntityVisible', { EntityIds: [EntityId], IsVisible });
  const send: Send = (...list) => runOnPart(document, list);
  expectNoStep(send, hide('plate', 0), [
    [hide('plate', 1)],
    [hide('washer', 0)],
    [command('renameEntity', { EntityId: 'plate', Name: '底板' })],
    [command('setEntityColor', { EntityId: 'cover', IsDefault: 1 })],
    [command('unsuppressFeature', undefined, thread)],
    [command('rollForward')],
    [command('assignVariable', { VariableName: 'height', Expression: 14 })],
  ]);
  send(command('undo'));
  // Whoever only looks at a sketch has changed nothing either.
  send(command('initSketch', undefined, outline), command('getSketchData', { Type: 0 }));
  const left = send(command('editSketch', undefined, outline));
  expect(left).toMatchObject({ Status: 0, SketchWorkState: false, UndoStepNum: 0, RedoStepNum: 1 });
});

it('makes no step of what changes nothing in a sketch', () => {
  const client = new SketchClient();
  const line = (y: number) =>
    client.change('createLine', { StartPnt: at(0, y), EndPnt: at(20, y + 3) })[0] ?? 0;
  const [level, fixed] = [line(0), line(10)];
  const bind = (Type: number, id: number) => command('addConstraint', { Type, ...picks([id]) });
  client.send(bind(HORIZONTAL, level));
  client.send(bind(FIXED, fixed));
  const drag = (x: number) =>
    command('dragCurve', { CurveId: fixed, SnapType: 3, PickPnt: at(20, 13), DragToPnt: at(x, 30) });
  const circle = command('createCircle', { CenterPnt: at(50, 0), CirclePnt: at(55, 0) });
  expectNoStep((...list) => client.send(...list), circle, [
    [bind(HORIZONTAL, level)],
    [drag(25)],
    [drag(30), command('dragCurveEnd')],
    [command('dragCurveEnd')],
  ]);
});

it('makes no step of what changes nothing in an assembly', () => {
  const document = new AssemblyDocument(joint);
  const [, second] = joint.instances;
  const InstanceId = second?.id;
  const show = (IsVisible: 0 | 1, config: object) => command('setEntityVisible', { IsVisible, ...config });
  const instances = { EntityType: 'instance', EntityIds: [], IsAll: 1 };
  expectNoStep((...list) => runOnAssembly(document, list), show(0, instances), [
    [show(1, instances)],
    [show(0, { EntityType: 'plane', EntityIds: ['XY'] })],
    [command('moveInstance', { InstanceId, Matrix: second && numbers(second.frame) })],
    [command('replaceInstance', { InstanceId, ProtoId: second?.proto })],
  ]);
});
