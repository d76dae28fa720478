import { beforeEach, expect, onTestFinished, test } from 'vitest';
import type { Service } from '../../../service/main.ts';
import { signedInService } from '../../../service/testing.ts';
import { until } from '../../../service/until.ts';
import { eventBus } from '../../common/eventBus.ts';
import { userSession } from '../../common/userSession.ts';
import { projectManager } from '../records/projectManager.ts';
import { TaskRecord } from './TaskRecord.ts';
import { TaskManager } from './taskManager.ts';

let service: Service;
let tasks: TaskManager;
let notices: string[];
beforeEach(async () => {
  service = await signedInService();
  tasks = new TaskManager();
  projectManager.projectList = [];
  notices = [];
  onTestFinished(eventBus.on('changeLoadingMessage', (text, kind) => notices.push(`${kind} ${text}`)));
  onTestFinished(eventBus.on('updateList', () => notices.push('updateList')));
  onTestFinished(() => userSession.end());
});

const ids = (list: readonly TaskRecord[]) => list.map(({ id }) => id).join(' ');
const report = (reply: object[]) =>
  service.server.faults.push({ path: '/task/checkTaskByUndoneTaskId', reply, times: 1 });

test('what this client creates stands first, what it hears of last, and nothing twice', async () => {
  expect(tasks.parseTaskRes(undefined)).toBeUndefined();
  const created = tasks.parseTaskRes(await tasks.createTask('阀体.step', 'UPLOAD', '1030'));
  expect(created).toMatchObject({ name: '阀体.step', projectId: '1030', status: 'START', loaded: false });
  tasks.parseTaskRes({ _id: 'newer' });
  tasks.parseTasks([{ id: 'newer' }, { id: 'heard' }]);
  expect(ids(tasks.taskList)).toBe(`newer ${created?.id} heard`);
});

test('an empty list of unfinished tasks empties the own one, a full one adds what is new', async () => {
  const answer = (reply: object[]) =>
    service.server.faults.push({ path: '/task/getUndoneTasks', reply, times: 1 });
  answer([{ id: 'a' }]);
  answer([{ id: 'a' }, { id: 'b' }]);
  answer([]);
  await tasks.getUndoneTasks();
  await tasks.getUndoneTasks();
  expect(ids(tasks.undoneTaskList)).toBe('a b');
  await tasks.getUndoneTasks();
  expect(tasks.undoneTaskList).toEqual([]);
});

test.each([
  ['SUCCESS', 'UPLOAD', 'success 上传成功！'],
  ['RUNNING', 'CONVERTING', 'loading 上传完成，正在转换中...'],
  ['WAITING', 'CONVERTING', 'loading 上传完成，等待转换中...'],
  ['FAILURE', 'CONVERTING', 'error 文件转换失败！'],
  ['DECOMPRESSION', 'CONVERTING', 'loading '],
])('%s of %s is told as "%s"', async (status, type, notice) => {
  tasks.undoneTaskList = [TaskRecord.build({ id: 'a' })];
  report([{ id: 'a', status, type }]);
  await tasks.checkTaskByUndoneStatus();
  expect(notices).toEqual([notice]);
  expect(ids(tasks.undoneTaskList)).toBe('a');
});

test('a conversion that has ended brings its project, but not to the next user', async () => {
  const project = service.data.projects.find(({ folderCode, inTrash }) => folderCode === '0' && !inTrash);
  const done = [{ id: 'a', status: 'SUCCESS', type: 'CONVERTING', projectId: project?.id }];
  tasks.undoneTaskList = [TaskRecord.build({ id: 'a' })];
  report(done);
  await tasks.checkTaskByUndoneStatus();
  expect(tasks.undoneTaskList).toEqual([]);
  await until(() => expect(projectManager.projectList[0]?.id).toBe(project?.id));
  expect(notices).toEqual(['success 转换完成！', 'updateList']);

  projectManager.projectList = [];
  report(done);
  await tasks.checkTaskByUndoneStatus();
  userSession.end();
  await new Promise(resolve => setTimeout(resolve, 600));
  expect(projectManager.projectList).toEqual([]);
});

test('a project that the service refuses is no row', async () => {
  report([{ id: 'a', status: 'SUCCESS', type: 'CONVERTING', projectId: 'p1' }]);
  service.server.faults.push({ path: '/project/p1', reply: { code: 403, message: '没有权限' } });
  await tasks.checkTaskByUndoneStatus();
  await new Promise(resolve => setTimeout(resolve, 600));
  expect(projectManager.projectList).toEqual([]);
});

test('with nothing unfinished the service is asked all the same', async () => {
  await tasks.checkTaskByUndoneStatus();
  expect(service.server.log.at(-1)).toBe('POST /prod/task/checkTaskByUndoneTaskId');
  expect(notices).toEqual([]);
});
