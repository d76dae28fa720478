// Files that come in: upload tasks, conversions that take their time, and the tasks that the user can look up.
import { randomUUID } from 'node:crypto';
import type { Data } from './data.ts';
import { documentsOf, findDocument, newDocument } from './documents.ts';
import { addProject, newProject, pageOf } from './projects.ts';
import { latestFirst, type ProjectDocument, type Task, type User } from './records.ts';
import { type LocalServer, ok, refuse } from './server.ts';
import { userPaths } from './users.ts';

const known =
  /^(igs|iges|stp|step|cat(product|part)|x_[tb]|sld(asm|prt)|asm|prt|stl|obj|3dm|rvt|rfa|ifc|zip)$/;
const samples = ['housing', 'fixture', 'flange'];

/** The documents that uploads make, by the words in the upload paths. */
const kinds = {
  Model: { documentType: 'ToConvertDocument', thumbnail: '' },
  Pdf: { documentType: 'PdfDocument', thumbnail: 'doc_instructions' },
  Drawing: { documentType: 'DrawingDocument', thumbnail: 'doc_drawing' },
};
type Kind = keyof typeof kinds;

type Upload = { taskId?: string; fileName?: string };

/** The states of a conversion, each with the share of the whole time at which it ends. */
const states = [
  ['WAITING', 0.2],
  ['DECOMPRESSION', 0.4],
  ['RUNNING', 1],
] as const;

export function importPaths(server: LocalServer, data: Data): void {
  const { on, onForm } = userPaths(server, data);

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

  onForm('task/create/', (user, { name = '', type = '', projectId = '' }) => {
    const task = { ...newTask(user, { name, type, projectId }), status: 'START' };
    // The sample tasks have to be made now, because they are only made for a user without tasks.
    tasks(user);
    data.tasks.unshift(task);
    return task;
  });

  /** Puts the file into a project: a PDF or drawing is there at once, a model has to be converted. */
  function receive(user: User, fields: Upload, kind: Kind, projectId: string, folderCode = '0'): void {
    const documentName = fields.fileName ?? '';
    const document = newDocument(projectId, { documentName, folderCode, ...kinds[kind] });
    documentsOf(data, projectId).push(document);
    showInProject(data, document);
    const upload = data.tasks.find(({ id }) => id === fields.taskId);
    if (upload) Object.assign(upload, { status: 'SUCCESS', projectId, documentId: document.id });
    if (kind !== 'Model') return;
    const task = newTask(user, { name: documentName, type: 'CONVERTING', projectId });
    data.tasks.unshift({ ...task, documentId: document.id });
  }

  for (const kind of ['Model', 'Pdf', 'Drawing'] as const) {
    onForm(`import${kind}AsProject`, (user, fields) => {
      const projectName = fields.fileName?.replace(/\.[^.]*$/, '') ?? '';
      const project = newProject(user, { projectName, folderCode: fields.folderCode });
      addProject(data, project);
      receive(user, fields, kind, project.id);
      return project;
    });
    onForm(`import${kind}ForProject`, (user, fields) =>
      receive(user, fields, kind, fields.projectId ?? '', fields.folderCode),
    );
  }

  const isUndone = ({ status }: Task) => ['START', ...states.map(([state]) => state)].includes(status);
  const undone = (user: User) => tasks(user).filter(isUndone);

  on('GET /prod/task/getUndoneConvertTasks/:project', (user, { params }) =>
    ok(undone(user).filter(({ type, projectId }) => type === 'CONVERTING' && projectId === params.project)),
  );
  onForm('getDocConvertResultById', (_, { docId = '' }) => {
    const { status, failureReason } = conversionOf(docId) ?? {};
    return { status, failureReason };
  });
  on('GET /prod/convertingFile/:document', (user, { params }) => {
    const document = findDocument(data, params.document ?? '');
    if (!document) return refuse(404, '文档不存在');
    const { documentName: name, projectId, id } = document;
    data.tasks.unshift({ ...newTask(user, { name, type: 'CONVERTING', projectId }), documentId: id });
    return ok();
  });

  onForm('task/getTasksByPage', (user, { pageNumber, pageSize, taskType }) => {
    const all = tasks(user).filter(({ type }) => type === taskType);
    return {
      content: pageOf(all, pageNumber, pageSize),
      totalPages: Math.ceil(all.length / Number(pageSize)),
    };
  });
  on('POST /prod/task/getUndoneTask', undone);
  on('GET /prod/task/getUndoneTasks', undone);
  onForm('task/checkTaskByUndoneTaskId', (user, _, form) => {
    const ids = form.getAll('undoneTaskIds');
    return tasks(user).filter(({ id }) => ids.includes(id));
  });
  on(
    'GET /prod/task/getTaskStatusById/:id',
    (user, { params }) => tasks(user).find(({ id }) => id === params.id)?.status,
  );
}

function newTask(user: User, fields: Pick<Task, 'name' | 'type' | 'projectId'>): Task {
  const people = { createUserId: user.id, createUserName: user.nickname };
  const now = Date.now();
  return { id: randomUUID(), status: 'WAITING', ...people, createTime: now, lastEditTime: now, ...fields };
}

/** Updates the state of a conversion by the time that has passed. */
function progressed(data: Data, task: Task): Task {
  if (task.type !== 'CONVERTING' || !states.some(([state]) => state === task.status)) return task;
  const share = (Date.now() - task.createTime) / data.conversionTime;
  const isZip = task.name.endsWith('.zip');
  const state = states.find(([name, end]) => share < end && (isZip || name !== 'DECOMPRESSION'));
  if (state) task.status = state[0];
  else finish(data, task);
  return task;
}

function finish(data: Data, task: Task): void {
  const document = findDocument(data, task.documentId ?? '');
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
  const sample = isAssembly ? 'joint' : samples[document.documentName.length % samples.length];
  Object.assign(document, {
    documentType: isAssembly ? 'AssemblyDocument' : 'PartDocument',
    documentName: document.documentName.replace(/\.[^.]*$/, ''),
    sample,
    thumbnail: `doc_${sample}`,
    // The parts of an assembly are files of their own: only an archive brings them along.
    losePartMessage: isAssembly && ending !== 'zip' ? '缺少零件' : undefined,
  });
  showInProject(data, document);
}

/** A project without a picture shows that of its document. */
function showInProject(data: Data, { projectId, thumbnail }: ProjectDocument): void {
  const project = data.projects.find(({ id }) => id === projectId);
  if (project) project.thumbnail ||= thumbnail;
}

/** Sample tasks of the last weeks. */
function sampleTasks(data: Data, user: User): Task[] {
  const own = data.projects.filter(({ ownerId, inTrash }) => ownerId === user.id && !inTrash).slice(0, 24);
  const tasks = own.flatMap(({ id: projectId, projectName, createTime }, place) => {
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
  return latestFirst(tasks);
}
