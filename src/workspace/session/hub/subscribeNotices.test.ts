import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { coeditorManager } from '../coeditors/coeditorManager.ts';
import { openPlace } from '../openPlace.ts';
import { joinColleague, openSample } from './testWorkspace.ts';

it('puts into words what co-editors do, and passes over what makes no sense', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const service = await signedInService();
  const { project, documentId } = await openSample(service);
  await until(() => expect(service.server.log.join()).toContain('SUBSCRIBE /user/queryCommandResult'));
  const { client, session } = await joinColleague(service, project, documentId);
  await until(() => expect(coeditorManager.getCoeditor(session)).toBeDefined());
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
