import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { Service } from '../../../../service/main.ts';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { coeditorManager } from '../coeditors/coeditorManager.ts';
import { SyncOperationType, SyncVersionType } from '../coeditors/notices.ts';
import { syncHub } from '../coeditors/syncHub.ts';
import { openPlace } from '../documents/openPlace.ts';
import { joinColleague, openSample } from './testWorkspace.ts';

let service: Service;
let project: string;
let documentId: string;
let colleague: Awaited<ReturnType<typeof joinColleague>>;
beforeEach(async () => {
  service = await signedInService();
  ({ project, documentId } = await openSample(service));
  await until(() => expect(service.server.log.join()).toContain('SUBSCRIBE /user/queryCommandResult'));
  colleague = await joinColleague(service, project, documentId);
  await until(() => expect(coeditorManager.getCoeditor(colleague.session)).toBeDefined());
});

it('tells co-editors what this user does', async () => {
  const { session, listen, messages } = colleague;
  const { VERSION } = SyncVersionType;
  const { START } = SyncOperationType;
  const inVersion = `${documentId}/${openPlace().nodeId}`;
  const notices: [topic: string, tell: () => void, told: Record<string, unknown>][] = [
    [`syncCommand/${inVersion}`, () => syncHub.syncCommand('CmdHole', START), { cmdMode: 'CmdHole' }],
    [`syncFeature/${inVersion}`, () => syncHub.syncFeature(7, START, 0), { featureId: '7', mateIndex: '0' }],
    [`syncMessage/${inVersion}`, () => syncHub.syncMessage('隐藏轴'), { message: '隐藏轴' }],
    [`syncVersion/${documentId}`, () => syncHub.syncVersion('V2', VERSION), { name: 'V2' }],
    [`syncDeleteDocument/${project}`, () => syncHub.syncDeleteDocument(['a']), { documentIds: ['a'] }],
    [`syncRenameDocument/${project}`, () => syncHub.syncRenameDocument('a', '轴'), { newDocumentName: '轴' }],
  ];
  for (const [topic] of notices) listen(`/${topic}/${session}`);
  // When the service has received the last notice, it has received all.
  await until(() => expect(service.server.log.at(-1)).toContain('/syncRenameDocument/'));
  for (const [, tell] of notices) tell();
  await until(() => expect(messages).toHaveLength(notices.length));
  expect(messages.map(({ body }) => JSON.parse(body))).toMatchObject(notices.map(([, , told]) => told));
});

it('puts into words what co-editors do, and passes over what makes no sense', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { client } = colleague;
  const tips: string[] = [];
  onTestFinished(eventBus.on('setCoeditorTip', tip => tips.push(tip)));
  const onCommand = vi.fn();
  onTestFinished(eventBus.on('coeditorSyncCommand', onCommand));

  const place = { projectId: project, documentId, mvId: openPlace().nodeId };
  const docInfo = JSON.stringify({ id: 'new', documentName: '端盖', projectId: project });
  const notices: [destination: string, headers: Record<string, string>][] = [
    ['/syncCreatingCommand', { syncOpType: 'PAUSE' }],
    ['/syncCreateDocument', { docInfo: '{' }],
    ['/syncCreateDocument', { docInfo }],
    ['/syncRenameDocument', { documentId: 'new', newName: '阀盖' }],
    ['/syncDeleteDocument', { documentIds: '["new"]' }],
    ['/syncMessage', { message: '隐藏All Solid' }],
    ['/syncVersion', { name: 'V2', syncVersionType: 'VERSION' }],
    ['/syncVersion', { name: '加厚', syncVersionType: 'BRANCH' }],
  ];
  for (const [destination, headers] of notices)
    client.publish({ destination, headers: { ...place, ...headers } });
  await until(() =>
    expect(tips).toEqual([
      '周敏创建了文档端盖',
      '周敏重命名了文档阀盖',
      '周敏删除了文档阀盖',
      '周敏隐藏全部实体',
      '周敏创建了版本V2',
      '周敏创建了分支加厚',
    ]),
  );
  expect(onCommand).not.toHaveBeenCalled();
});
