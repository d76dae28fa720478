// The tasks that a user can look up: his uploads, downloads and conversions.
import { randomUUID } from 'node:crypto';
import { refusalOf, visitorOf } from './access.ts';
import type { Data } from './data.ts';
import { documentsOf, findDocument, shown } from './documents.ts';
import { latestFirst, pageOf, type Task, type User } from './records.ts';
import { isSample } from './sampleProjects.ts';
import { type Call, fieldsOf, type LocalServer, ok } from './server.ts';
import { userOf, userPaths } from './users.ts';

const unfinished = ['START', 'WAITING', 'DECOMPRESSION', 'RUNNING'];
export const isUndone = ({ status }: Task): boolean => unfinished.includes(status);

/** In milliseconds. Apps send a file as soon as they have its task, and give up when nothing moves for so long. */
const patience = 60_000;
const isLost = ({ type, status, createTime }: Task) =>
  type === 'UPLOAD' && status === 'START' && createTime < Date.now() - patience;

export function taskPaths(server: LocalServer, data: Data): void {
  const { on, onForm } = userPaths(server, data);

  const isSending = (user: User) =>
    [...server.uploads.values()].some(calls => [...calls].some(call => userOf(data, call) === user));
  const tasks = (user: User) => {
    const own = () => data.tasks.filter(({ createUserId }) => createUserId === user.id);
    if (own().length === 0) data.tasks.push(...sampleTasks(data, user));
    if (!isSending(user)) for (const task of own()) if (isLost(task)) task.status = 'FAILURE';
    return own();
  };
  const undone = (user: User) => tasks(user).filter(isUndone);

  onForm('task/create/', 'session', (user, { name = '', type = '', projectId = '' }) => {
    const task = { ...newTask(user, { name, type, projectId }), status: 'START' };
    // The sample tasks have to be made now, because they are only made for a user without tasks.
    tasks(user);
    data.tasks.unshift(task);
    return task;
  });
  onForm('task/getTasksByPage', 'session', (user, { pageNumber, pageSize, taskType }) => {
    const all = tasks(user).filter(({ type }) => type === taskType);
    return {
      content: pageOf(all, pageNumber, pageSize),
      totalPages: Math.ceil(all.length / Number(pageSize)),
    };
  });
  on('GET /prod/task/getUndoneConvertTasks/:project', 'session', (user, { params }) =>
    ok(undone(user).filter(({ type, projectId }) => type === 'CONVERTING' && projectId === params.project)),
  );
  on('POST /prod/task/getUndoneTask', 'session', undone);
  on('GET /prod/task/getUndoneTasks', 'session', undone);
  onForm('task/checkTaskByUndoneTaskId', 'session', (user, _, form) => {
    const ids = form.getAll('undoneTaskIds');
    return tasks(user).filter(({ id }) => ids.includes(id));
  });
  on(
    'GET /prod/task/getTaskStatusById/:id',
    'session',
    (user, { params }) => tasks(user).find(({ id }) => id === params.id)?.status,
  );

  /** The document that a task has made, while the user may see it. */
  const madeBy = (user: User, call: Call, taskId = '') => {
    const { documentId = '' } = tasks(user).find(({ id }) => id === taskId) ?? {};
    const document = findDocument(data, documentId);
    const refusal = refusalOf(data, visitorOf(data, call), 'Read', [['documentId', documentId]]);
    return document && !refusal ? [shown(document, call)] : [];
  };
  on('GET /prod/getDocsByConvertingTaskId/:task', 'session', (user, call) =>
    madeBy(user, call, call.params.task),
  );
  on('POST /prod/getDocsByUploadTaskId', 'session', async (user, call) =>
    madeBy(user, call, (await fieldsOf(call)).taskId),
  );
}

export function newTask(user: User, fields: Pick<Task, 'name' | 'type' | 'projectId'>): Task {
  const people = { createUserId: user.id, createUserName: user.nickname };
  const now = Date.now();
  return { id: randomUUID(), status: 'WAITING', ...people, createTime: now, lastEditTime: now, ...fields };
}

/** What a user would have done in the last weeks to have his sample projects. */
function sampleTasks(data: Data, user: User): Task[] {
  const own = data.projects.filter(
    project => project.ownerId === user.id && !project.inTrash && isSample(project),
  );
  const tasks = own.slice(0, 24).flatMap(({ id: projectId, projectName, createTime }, place) => {
    const model = documentsOf(data, projectId).find(document => document.model);
    const task = (type: string, ending: string, status = 'SUCCESS'): Task => ({
      ...newTask(user, { name: projectName + ending, type, projectId }),
      createTime,
      lastEditTime: createTime,
      status,
    });
    const converted = task('CONVERTING', '.step', place % 9 === 4 ? 'FAILURE' : 'SUCCESS');
    const loaded = place % 3 === 0 ? [task('DOWNLOAD', '.stl', place === 6 ? 'STOP' : 'SUCCESS')] : [];
    return [task('UPLOAD', '.step'), { ...converted, documentId: model?.id }, ...loaded];
  });
  return latestFirst(tasks);
}
