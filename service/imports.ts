// Files that come in: upload tasks, conversions that take their time, and the tasks that the user can look up.
import { randomUUID } from 'node:crypto';
import type { Data, Project, ProjectDocument, Task, User } from './data.ts';
import { documentsOf, findDocument, newDocument } from './documents.ts';
import { type Call, type LocalServer, ok, refuse } from './server.ts';
import { userOf } from './users.ts';

const known =
  /^(igs|iges|stp|step|cat(product|part)|x_[tb]|sld(asm|prt)|asm|prt|stl|obj|3dm|rvt|rfa|ifc|zip)$/;
const samples = ['housing', 'fixture', 'flange'];

/** The way of a conversion, each state with the share of its time at which it ends. */
const states = [
  ['WAITING', 0.2],
  ['DECOMPRESSION', 0.4],
  ['RUNNING', 1],
] as const;

export function importPaths(server: LocalServer, data: Data): void {
  const on = (path: string, answer: (user: User, call: Call) => unknown) =>
    server.on(path, call => {
      const user = userOf(data, call);
      return user ? answer(user, call) : refuse(401, '请先登录');
    });
  const onForm = (path: string, answer: (user: User, form: FormData) => unknown) =>
    on(`POST /prod/${path}`, async (user, { request }) => answer(user, await request.formData()));

  const tasks = (user: User) => {
    if (!data.tasks.some(({ createUserId }) => createUserId === user.id))
      data.tasks.push(...sampleTasks(data, user));
    return data.tasks
      .filter(({ createUserId }) => createUserId === user.id)
      .map(task => progressed(data, task));
  };
  const conversionOf = (documentId: string) => {
    const task = data.tasks.find(({ type, documentId: own }) => type === 'CONVERTING' && own === documentId);
    return task && progressed(data, task);
  };

  onForm('task/create/', (user, form) => {
    const fields = { name: text(form, 'name'), type: text(form, 'type'), projectId: text(form, 'projectId') };
    const task = { ...newTask(user, fields), status: 'START' };
    // The older ones have to be there before the first new one.
    tasks(user);
    data.tasks.unshift(task);
    return task;
  });

  /** Puts the file into a project: a PDF or drawing is there at once, a model has to be converted. */
  function receive(user: User, form: FormData, kind: string, projectId: string, folderCode: string): void {
    const file = form.get('file') as File;
    const upload = data.tasks.find(({ id }) => id === text(form, 'taskId'));
    if (upload) Object.assign(upload, { status: 'SUCCESS', projectId });
    const isModel = kind === 'Model';
    const documentType = { Model: 'ToConvertDocument', Pdf: 'PdfDocument' }[kind] ?? 'DrawingDocument';
    const documentName = text(form, 'fileName') || file.name;
    const document = newDocument(projectId, { documentName, documentType, folderCode });
    documentsOf(data, projectId).push(document);
    if (!isModel) return;
    const task = newTask(user, { name: documentName, type: 'CONVERTING', projectId });
    data.tasks.unshift({ ...task, documentId: document.id });
  }

  for (const kind of ['Model', 'Pdf', 'Drawing']) {
    onForm(`import${kind}AsProject`, (user, form) => {
      const projectName = text(form, 'fileName').replace(/\.[^.]*$/, '');
      const project = newProject(user, projectName, text(form, 'folderCode'));
      data.projects.unshift(project);
      data.documents.set(project.id, []);
      receive(user, form, kind, project.id, '0');
      return project;
    });
    onForm(`import${kind}ForProject`, (user, form) => {
      receive(user, form, kind, text(form, 'projectId'), text(form, 'folderCode'));
      return ok();
    });
  }

  const isUndone = ({ status }: Task) => ['START', ...states.map(([state]) => state)].includes(status);
  const undone = (user: User) => tasks(user).filter(isUndone);

  on('GET /prod/task/getUndoneConvertTasks/:project', (user, { params }) =>
    ok(undone(user).filter(({ type, projectId }) => type === 'CONVERTING' && projectId === params.project)),
  );
  onForm('getDocConvertResultById', (_, form) => {
    const { status, failureReason } = conversionOf(text(form, 'docId')) ?? {};
    return { status, failureReason };
  });
  on('GET /prod/convertingFile/:document', (user, { params }) => {
    const document = findDocument(data, params.document ?? '');
    if (!document) return refuse(404, '文档不存在');
    const { documentName: name, projectId, id } = document;
    data.tasks.unshift({ ...newTask(user, { name, type: 'CONVERTING', projectId }), documentId: id });
    return ok();
  });

  onForm('task/getTasksByPage', (user, form) => {
    const [page, size] = [Number(text(form, 'pageNumber')), Number(text(form, 'pageSize'))];
    const all = tasks(user).filter(({ type }) => type === text(form, 'taskType'));
    return {
      content: all.slice(page * size, (page + 1) * size),
      totalPages: Math.ceil(all.length / size),
    };
  });
  on('POST /prod/task/getUndoneTask', undone);
  on('GET /prod/task/getUndoneTasks', undone);
  onForm('task/checkTaskByUndoneTaskId', (user, form) => {
    const ids = form.getAll('undoneTaskIds');
    return tasks(user).filter(({ id }) => ids.includes(id));
  });
  on(
    'GET /prod/task/getTaskStatusById/:id',
    (user, { params }) => tasks(user).find(({ id }) => id === params.id)?.status,
  );
}

const text = (form: FormData, field: string) => String(form.get(field) ?? '');

function newTask(user: User, fields: Pick<Task, 'name' | 'type' | 'projectId'>): Task {
  const people = { createUserId: user.id, createUserName: user.nickname };
  const now = Date.now();
  return { id: randomUUID(), status: 'WAITING', ...people, createTime: now, lastEditTime: now, ...fields };
}

function newProject({ id, nickname }: User, projectName: string, folderCode: string): Project {
  const owner = { ownerId: id, ownerName: nickname, createUserId: id, createUserName: nickname };
  const times = { createTime: Date.now(), lastEditTime: Date.now(), inTrash: false };
  const counts = { labels: [], likeCount: 0, copyCount: 0, thumbnail: '' };
  return { id: randomUUID(), folderCode, projectName, privateOwned: true, ...owner, ...times, ...counts };
}

/** Brings a conversion to where it is by now. */
function progressed(data: Data, task: Task): Task {
  if (task.type !== 'CONVERTING' || !states.some(([state]) => state === task.status)) return task;
  const share = (Date.now() - task.createTime) / data.conversionTime;
  const isZip = task.name.endsWith('.zip');
  const state = states.find(([name, end]) => share < end && (isZip || name !== 'DECOMPRESSION'));
  if (state) task.status = state[0];
  else finish(task, findDocument(data, task.documentId ?? ''));
  return task;
}

function finish(task: Task, document: ProjectDocument | undefined): void {
  const ending =
    task.name
      .toLowerCase()
      .replace(/(\.(prt|asm))\.\d+$/, '$1')
      .split('.')
      .pop() ?? '';
  if (!document || !known.test(ending))
    return void Object.assign(task, { status: 'FAILURE', failureReason: 'NOT_SUPPORTED' });
  task.status = 'SUCCESS';
  const isAssembly = /asm|product|zip/.test(ending);
  Object.assign(document, {
    documentType: isAssembly ? 'AssemblyDocument' : 'PartDocument',
    documentName: document.documentName.replace(/\.[^.]*$/, ''),
    sample: isAssembly ? 'joint' : samples[document.documentName.length % samples.length],
    thumbnail: isAssembly ? 'coupling' : 'endcap',
    // The parts of an assembly are files of their own: only an archive brings them along.
    losePartMessage: isAssembly && ending !== 'zip' ? '缺少零件' : undefined,
  });
}

/** What an engineer has done in the last weeks. */
function sampleTasks(data: Data, user: User): Task[] {
  const own = data.projects.filter(({ ownerId, inTrash }) => ownerId === user.id && !inTrash).slice(0, 24);
  return own.flatMap(({ id: projectId, projectName, createTime }, place) => {
    const model = documentsOf(data, projectId).find(({ sample }) => sample);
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
}
