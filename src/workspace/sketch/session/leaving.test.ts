import '../../../../service/testing.ts';
import { beforeEach, expect, it } from 'vitest';
import type { Service } from '../../../../service/main.ts';
import { writeMessage } from '../../../../service/model/writer.ts';
import { until } from '../../../../service/until.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { hubConnection } from '../../session/hub/hubConnection.ts';
import { opening } from '../../session/opening.ts';
import { openPlace } from '../../session/openPlace.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { openSketch } from '../testSketch.ts';
import { sketchService } from './sketchService.ts';

let service: Service;

beforeEach(async () => {
  service = await openSketch();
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

it('lets the user out of a sketch that a co-editor has ended', async () => {
  const { documentId, nodeId: mvId } = openPlace();
  const headers = { projectId: hubConnection.projectId, documentId, mvId };
  // The kernel closes it as if somebody else had asked for that.
  hubConnection.client?.send('/queryCommands', headers, JSON.stringify([SketchCommands.exitSketch()]));
  sketchService.sketchOK();
  await until(() => expect(sketchMode.active).toBe(false));
  expect(opening.state.lost).toBe('协同人员已结束此草图');
});
