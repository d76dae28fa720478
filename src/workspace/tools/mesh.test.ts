import type { ReactElement } from 'react';
import { expect, it, onTestFinished } from 'vitest';
import { keepModel } from '../../../service/cad/kept.ts';
import { documentsOf } from '../../../service/documents.ts';
import { signedInService } from '../../../service/testing.ts';
import { until } from '../../../service/until.ts';
import { appToast } from '../../common/notice.ts';
import { runningCommand } from '../commands/runningCommand.ts';
import { emptyWorkspace } from '../model/testPart.ts';
import { clippingManager } from '../scene/effects/ClippingManager.ts';
import { canvasGestures } from '../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../scene/gestures/GestureTaker.ts';
import { openSample } from '../session/joining/testWorkspace.ts';
import { opening } from '../session/opening.ts';
import { middlePlanes } from './section/middlePlanes.ts';
import type { SectionView } from './section/SectionView.ts';
import { userOptionManager } from './units/userOptionManager.ts';

const tetrahedron = {
  V: [0, 0, 0, 30, 0, 0, 0, 30, 0, 0, 0, 30],
  N: [-1, -1, -1, 1, 0, 0, 0, 1, 0, 0, 0, 1],
  I: [0, 2, 1, 0, 1, 3, 0, 3, 2, 1, 2, 3],
};

it('says that a mesh can’t be measured, moved or cut', async () => {
  const service = await signedInService();
  const scene = emptyWorkspace();
  const bodies = [{ name: '', faces: [], mesh: tetrahedron }];
  const model = { parts: { scan: { name: '扫描件', bodies } }, instances: [], missing: [] };
  await keepModel(service.data.files, 'scan', model);
  const project = service.data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  Object.assign(documentsOf(service.data, project)[1] ?? {}, { model: 'scan' });
  await openSample(service, 'scan');
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  scene.cameraTransition.arrive();
  scene.cameraControl.update();
  const said: string[] = [];
  appToast.current = { show: text => said.push(text), hide() {} };
  onTestFinished(() => {
    appToast.current = null;
    runningCommand.end();
  });
  const middle = { locationX: 500, locationY: 500, touches: [] } as unknown as GestureEvent;
  for (const tool of ['Measure', 'MoveFace', 'SectionalView'] as const) {
    runningCommand.begin(tool);
    canvasGestures.claims.offer('tap', middle);
  }
  const { command } = (runningCommand.state.panel as ReactElement<{ command: SectionView }>).props;
  for (const plane of middlePlanes) command.cutAt(plane);
  expect(said).toEqual(Array(6).fill('网格模型不支持此操作'));
  expect(clippingManager.state.planes).toEqual([]);
  // What measuring has asked for is answered before the service ends.
  await userOptionManager.getUserOption();
});
