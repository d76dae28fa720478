import '../../../../service/testing.ts';
import { Vector3 } from 'three';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { Service } from '../../../../service/main.ts';
import { writeMessage } from '../../../../service/model/messages/writer.ts';
import { until } from '../../../../service/until.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { changeDocument } from '../../commands/changeDocument.ts';
import { finishWork } from '../../commands/finishWork.ts';
import { valueEntry } from '../../commands/panel/valueEntry.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { toolbarController } from '../../commands/toolbarController.ts';
import { VariableCommands } from '../../commands/variables/VariableCommands.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { ElementType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import type { ElementId } from '../../scene/types.ts';
import { DocumentType } from '../../session/documents/Document.ts';
import { documentController } from '../../session/documents/documentController.ts';
import { openPlace } from '../../session/documents/openPlace.ts';
import { StompClient } from '../../session/hub/StompClient.ts';
import { hubConnection } from '../../session/joining/hubConnection.ts';
import { opening } from '../../session/opening.ts';
import { unanswered } from '../../session/unanswered.ts';
import {
  switchMicroversionNode,
  switchVersionNode,
  switchWorkspace,
} from '../../session/versionList/switchDocument.ts';
import { MicroVersionNode, VersionNode } from '../../session/versions/VersionNode.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import {
  begin,
  closeAndReturn,
  drawn,
  leaveAndReturn,
  openSketch,
  reopen,
  runningTool,
  slide,
  tap,
  withoutView,
} from '../testSketch.ts';
import { sketchService } from './sketchService.ts';

let service: Service;

type Place = readonly [x: number, y: number];
const at = ([x, y]: Place) => fromXoy(new Vector3(x, y));
const line = (start: Place, end: Place) => SketchCommands.createLine(at(start), at(end), []);
const select = (ids: readonly ElementId[] = []) =>
  selectionManager.addMultipleSelectElements(ids.map(id => sketchManager.getElementById(id)));

const way: readonly Place[] = [[0, 0], [40, 50], [90, 20], [130, 70]]; // biome-ignore format: one line

/** What the user has on the screen or has done in haste, and what the sketch must hold afterwards. */
const work: Record<string, [act: () => unknown, kept: readonly string[]]> = {
  'a spline that could go on': [
    () => {
      begin('InterpolationSpline');
      for (const [x, y] of way) tap(x, y);
    },
    ['0,0 130,70'],
  ],
  'a chain that could go on': [
    () => {
      begin('Line');
      for (const [x, y] of way) tap(x, y);
    },
    ['0,0 40,50', '40,50 90,20', '90,20 130,70'],
  ],
  'a polygon whose sides can still be counted': [
    () => {
      begin('InscribedPolygon');
      tap(0, 0);
      tap(60, 0);
      runningTool().recount(3);
    },
    ['-30,-52 60,0', '-30,52 -30,-52', '60,0 -30,52', 'R60 0,0'],
  ],
  'a rounded corner that is only shown': [
    async () => {
      select(await changeSketch([line([200, 0], [250, 0]), line([200, 0], [200, 60])]));
      begin('Fillet2d');
    },
    ['200,10 200,60', '210,0 250,0', 'R10 210,10 200,10 210,0'],
  ],
  'what is left after quick deleting': [
    async () => {
      const [, ...others] = (await changeSketch([0, 20, 40, 60].map(y => line([0, y], [90, y])))) ?? [];
      for (const id of others) changeSketch([SketchCommands.delElements([id])]);
    },
    ['0,0 90,0'],
  ],
  'the end of a drag': [
    async () => {
      await changeSketch([SketchCommands.createCircle(at([0, 0]), at([40, 0]), [])]);
      slide([40, 0], [60, 0], [80, 0], [100, 0]);
    },
    ['R100 0,0'],
  ],
};

const waysOut: Record<string, () => unknown> = {
  'by the end of the sketch': leaveAndReturn,
  'by the way out of the document': async () => {
    await finishWork();
    await closeAndReturn(service);
  },
  'by loading the document anew': () => closeAndReturn(service),
  'by loading the document anew after its picture was lost': () => {
    opening.lose('三维画面无法恢复');
    return closeAndReturn(service);
  },
  'by the back key': async () => {
    runningCommand.conclude();
    await leaveAndReturn();
  },
  'for another tool': async () => {
    begin('CenterCircle');
    await unanswered.settled();
  },
};

it.each(Object.keys(work).flatMap(what => Object.keys(waysOut).map(way => [what, way] as const)))(
  'keeps %s when the user leaves %s',
  async (what, way) => {
    service.server.faults.push({ path: '/executeCommands', delay: 60 });
    const [act, kept] = work[what] ?? [];
    await act?.();
    await waysOut[way]?.();
    expect(drawn()).toEqual(kept);
  },
);

beforeEach(async () => {
  service = await openSketch();
});

it('has what was changed last in the history of the document, though the user goes at once', async () => {
  await sketchService.sketchOK();
  service.server.faults.push({ path: '/executeCommands', delay: 200 });
  const step = { OperationType: 'CreateVariable', OperationTarget: 'wall' };
  const wall = { variableName: 'wall', expression: '3', variableValue: 3, systemValue: 3 };
  const kind = { variableType: 'Length', variableUnit: 'mm', variableDescription: '' } as const;
  changeDocument(VariableCommands.createVariable({ ...wall, ...kind }), () => step);
  await finishWork();
  const steps = () => service.data.savedChanges.map(({ operationTarget }) => operationTarget);
  await until(() => expect(steps()).toContain('wall'));
});

it('takes an expression that the kernel still works out before the tool for which it was typed ends', async () => {
  service.server.faults.push({ path: '/executeCommands', delay: 200 });
  begin('Fillet2d');
  const taken: unknown[] = [];
  const label = { getBoundingClientRect: () => ({}) as DOMRect };
  const accept = (value: number) => taken.push(value, runningCommand.state.tool);
  valueEntry.ask({ title: '半径', value: 10, label, accept });
  if (valueEntry.state.asked) valueEntry.answer(valueEntry.state.asked, '2*4');
  await finishWork();
  expect(taken).toEqual([8, 'Fillet2d']);
});

it('stays in the sketch while a busy kernel refuses everything, and leaves once it can', async () => {
  const reply = writeMessage({ Status: 1, Error: { Code: '1', Description: '服务繁忙' } });
  service.server.faults.push({ path: '/executeCommands', reply });
  await sketchService.sketchOK();
  await sketchService.leaveIfLost();
  service.server.faults.length = 0;
  expect([sketchMode.active, opening.state.lost]).toEqual([true, '']);
  await sketchService.sketchOK();
  expect([sketchMode.active, opening.state.lost]).toEqual([false, '']);
});

it('lets the user keep the tool that he has begun while a sketch was slow to open', async () => {
  await sketchService.sketchOK();
  service.server.faults.push({ path: '/executeCommands', delay: 200 });
  begin('Sketch');
  const plane = elementManager.elementList.find(({ type }) => type === ElementType.DATUMPLANE);
  const opened = sketchService.newSketch({ kind: 'plane', id: plane?.id ?? 0 });
  begin('MoveFace');
  await opened;
  await unanswered.settled();
  expect([runningCommand.state.tool, sketchMode.active, sketchManager.sketchId]).toEqual([
    'MoveFace',
    false,
    0,
  ]);
  expect(featureManager.featureList.filter(({ type }) => type === 'Sketch')).toEqual([]);
});

it('lets the user go on with the section that he has begun while a sketch was slow to close', async () => {
  await changeSketch([line([0, 0], [90, 0])]);
  service.server.faults.push({ path: '/executeCommands', delay: 200 });
  const left = sketchService.sketchOK();
  begin('SectionalView');
  await left;
  expect([runningCommand.state.tool, sketchMode.active]).toEqual(['SectionalView', false]);
});

it('lets the user go on in the model as soon as he has ended an empty sketch', async () => {
  service.server.faults.push({ path: '/executeCommands', delay: 200 });
  const left = sketchService.sketchOK();
  const face = elementManager.elementList.find(({ type }) => type === ElementType.FACE);
  selectionManager.addSelectElement(face);
  begin('MoveFace');
  await left;
  expect(selectionManager.selectedElements).toEqual([face]);
  await until(() => expect([runningCommand.state.tool, sketchMode.active]).toEqual(['MoveFace', false]));
});

it('begins no tool in a document that was loaded anew while the sketch was slow to close', async () => {
  service.server.faults.push({ path: '/executeCommands', delay: 200 });
  toolbarController.leaveSketch();
  begin('MoveFace');
  await reopen(service);
  await unanswered.settled();
  expect(runningCommand.state.tool).toBe('');
});

it('asks no question about a sketch whose document has closed', async () => {
  const asked = vi.fn();
  onTestFinished(eventBus.on('confirm', asked));
  service.server.faults.push({ path: '/executeCommands', delay: 200 });
  changeSketch([line([0, 0], [90, 0])]);
  Object.assign(sketchManager.sketchFeature ?? {}, { normal: false });
  toolbarController.leaveSketch();
  await reopen(service);
  await unanswered.settled();
  expect(asked).not.toHaveBeenCalled();
});

it('lets the user out of a sketch that a co-editor has ended', async () => {
  const { documentId, nodeId: mvId } = openPlace();
  const headers = { projectId: hubConnection.projectId, documentId, mvId };
  // The kernel closes it as if somebody else had asked for that.
  hubConnection.client?.send('/executeCommands', headers, JSON.stringify([SketchCommands.exitSketch()]));
  sketchService.sketchOK();
  await until(() => expect(sketchMode.active).toBe(false));
  expect(opening.state.lost).toBe('协同人员已结束此草图');
});

it.each<[string, (documentId: string) => unknown]>([
  [
    'document',
    id =>
      switchWorkspace(
        documentController.documentList.find(
          other => other.id !== id && other.type === DocumentType.PartDocument,
        ),
      ),
  ],
  ['version', documentId => switchVersionNode(VersionNode.build({ id: 'saved', documentId }))],
  [
    'saved change',
    documentId => switchMicroversionNode(MicroVersionNode.parse({ id: 'change', documentId })),
  ],
])('closes the sketch where it was drawn when the user goes to another %s', async (_, go) => {
  const { documentId, nodeId: mvId } = openPlace();
  const sent = vi.spyOn(StompClient.prototype, 'send').mockClear();
  withoutView();
  go(documentId);
  const closing = await until(() => {
    const found = sent.mock.calls.find(([, , body]) => body?.includes('exitSketch'));
    expect(found).toBeDefined();
    return found;
  });
  expect(closing?.[1]).toMatchObject({ documentId, mvId });
});
