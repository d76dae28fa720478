import { readFileSync } from 'node:fs';
import { deserialize } from 'node:v8';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { CadModel } from './cad/CadModel.ts';
import { fakeReader } from './cad/fakeReader.ts';
import { NotKept } from './disk.ts';
import { documentsOf } from './documents.ts';
import { createService } from './main.ts';
import type { Project, Task, User } from './records.ts';
import { signedInService } from './testing.ts';

const plate = readFileSync('service/cad/plate.step');

/** Old Chinese programs write two bytes for each character, here those of "安装板". */
const inOldCode = (step: Buffer) => {
  const text = step.toString('latin1').replaceAll('\\X2\\5B8988C5677F\\X0\\', '\xb0\xb2\xd7\xb0\xb0\xe5');
  return Buffer.from(text, 'latin1');
};

/** Each conversion takes some seconds, on a busy machine many. */
const converted = (check: () => void) => vi.waitFor(check, 55_000);

async function ask<Reply>(path: string, fields: Record<string, string | Blob>): Promise<Reply> {
  const body = new FormData();
  for (const [name, value] of Object.entries(fields)) body.set(name, value);
  return (await fetch(`${location.origin}/prod/${path}`, { method: 'POST', body })).json();
}

const openTask = async (name: string) =>
  (await ask<Task>('task/create/', { name, type: 'UPLOAD', projectId: '' })).id;

async function importFile(
  kind: string,
  fileName: string,
  content: Buffer<ArrayBuffer>,
  taskId?: string,
  folderCode = '0',
) {
  taskId ??= await openTask(fileName);
  const fields = { file: new Blob([content]), taskId, fileName, folderCode };
  return ask<Project & { code?: number }>(`import${kind}AsProject`, fields);
}

test('conversions wait in a row, and one that a stop has cut off begins anew', async () => {
  const { data } = await signedInService();
  const { id } = await importFile('Model', '上盖.step', plate);
  const other = await importFile('Model', '底座.stp', inOldCode(plate));
  const conversions = () => data.tasks.filter(({ type, documentId }) => type === 'CONVERTING' && documentId);
  const states = () =>
    conversions()
      .slice(0, 2)
      .map(({ name, status }) => `${name} ${status}`);
  expect(states()).toEqual(['底座.stp WAITING', '上盖.step RUNNING']);
  await converted(() => expect(states()).toEqual(['底座.stp SUCCESS', '上盖.step SUCCESS']));

  const [document] = documentsOf(data, id);
  const made = { documentName: '上盖', documentType: 'PartDocument', thumbnail: document?.imported };
  expect(document).toMatchObject(made);
  const picture = await fetch(`${location.origin}/prod/thumbnails/${document?.thumbnail}`);
  expect(picture.headers.get('content-type')).toBe('image/png');
  // Its file is for those who may export it.
  expect((await fetch(`${location.origin}/prod/loadPdf/${document?.id}`)).status).toBe(404);

  const { model: file = '' } = documentsOf(data, other.id)[0] ?? {};
  const model: CadModel = deserialize(data.files.read(file) ?? Buffer.of());
  expect(Object.values(model.parts).map(({ name }) => name)).toEqual(['安装板']);

  Object.assign(document ?? {}, { documentType: 'ToConvertDocument' });
  Object.assign(conversions()[1] ?? {}, { status: 'RUNNING' });
  createService(data);
  await converted(() => expect(documentsOf(data, id)[0]).toMatchObject(made));
});

/** It opens, but its pages are missing. */
const pagelessPdf = (pages: string) => `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/${pages}>>endobj
trailer<</Root 1 0 R>>`;

test('a PDF comes back as it came in, and of a refused drawing only the failed task is left', async () => {
  const { data } = await signedInService();
  const content = readFileSync('service/pdf/instructions.pdf');
  const { id } = await importFile('Pdf', '说明.pdf', content);
  const [document] = documentsOf(data, id);
  const pages = await fetch(`${location.origin}/prod/loadPdf/${document?.id}`);
  expect(Buffer.from(await pages.arrayBuffer()).equals(content)).toBe(true);
  await converted(() => expect(document?.thumbnail).toBeTruthy());
  const pictures = () => ask('projectsthumbnails', { projectIds: id });
  for (const path of ['putintotrash', 'restore']) {
    await ask(path, { ids: id });
    expect(await pictures()).toEqual({ [id]: expect.stringContaining(document?.thumbnail ?? '') });
  }
  await ask('deleteDocument', { documentIds: document?.id ?? '' });
  expect(await pictures()).toEqual({ [id]: '' });

  const projects = data.projects.length;
  for (const pages of ['Count 1/Kids[3 0 R]', 'Count 2/Kids[3 0 R 4 0 R]'])
    expect((await importFile('Pdf', '缺页.pdf', Buffer.from(pagelessPdf(pages)))).code).toBe(415);
  expect((await importFile('Drawing', '图纸.dwg', Buffer.from('AC1032'))).code).toBe(415);
  expect(data.projects).toHaveLength(projects);
  expect(data.tasks[0]).toMatchObject({ name: '图纸.dwg', type: 'UPLOAD', status: 'FAILURE' });
});

test('a file that is sent again, because its answer was lost, comes in once', async () => {
  const { data } = await signedInService();
  const taskId = await openTask('说明.pdf');
  const content = readFileSync('service/pdf/instructions.pdf');
  const folder = data.folders.find(({ ownerId }) => ownerId === '1')?.id;
  const send = () => importFile('Pdf', '说明.pdf', content, taskId, folder);
  const projects = data.projects.length;
  const [{ id }, ...others] = [...(await Promise.all([send(), send()])), await send()];
  expect(others.map(project => project.id)).toEqual([id, id]);
  expect(data.projects).toHaveLength(projects + 1);
  expect(data.projects[0]?.folderCode).toBe(folder);
  expect(documentsOf(data, id).map(({ folderCode }) => folderCode)).toEqual(['0']);
});

test('an upload that never came has failed after a minute, and counts when it comes after all', async () => {
  const { data } = await signedInService();
  const taskId = await openTask('说明.pdf');
  const status = async () => (await fetch(`${location.origin}/prod/task/getTaskStatusById/${taskId}`)).json();
  expect(await status()).toBe('START');
  Object.assign(data.tasks[0] ?? {}, { createTime: Date.now() - 61_000 });
  expect(await status()).toBe('FAILURE');
  await importFile('Pdf', '说明.pdf', readFileSync('service/pdf/instructions.pdf'), taskId);
  expect(await status()).toBe('SUCCESS');
});

test.each([
  ['the disk is full', 'importModelAsProject', 507],
  ['its project has been deleted meanwhile', 'importModelForProject', 404],
])('an upload has failed at once when %s', async (_, path, code) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { data } = await signedInService();
  const taskId = await openTask('上盖.step');
  data.files.write = () => Promise.reject(new NotKept({ code: 'ENOSPC' }));
  const file = { taskId, file: new Blob([plate]), fileName: '上盖.step', folderCode: '0' };
  const projectId = path.endsWith('ForProject') ? 'gone' : '';
  expect(await ask(path, { ...file, projectId })).toMatchObject({ code });
  expect(data.tasks.find(({ id }) => id === taskId)?.status).toBe('FAILURE');
});

test('a project that its user has just made has no tasks', async () => {
  const { data } = await signedInService();
  data.users.push({ ...(data.users[0] as User), id: 'new' });
  data.sessions.set('unit', 'new');
  const body = JSON.stringify({ projectName: '新项目', privateOwned: 'true', folderCode: '0' });
  const headers = { 'Content-Type': 'application/json' };
  await fetch(`${location.origin}/prod/newproject`, { method: 'POST', headers, body });
  expect(data.projects[0]?.ownerId).toBe('new');
  const page = { taskType: 'UPLOAD', pageNumber: '0', pageSize: '10' };
  expect(await ask('task/getTasksByPage', page)).toEqual({ content: [], totalPages: 0 });
});

test('a file whose reader could not start is read again when its document is opened', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { data } = await signedInService();
  const { execPath } = process;
  onTestFinished(() => void Object.assign(process, { execPath }));
  process.execPath = '/gone/node';
  const { id } = await importFile('Model', '上盖.step', plate);
  const [document] = documentsOf(data, id);
  const status = () => data.tasks.find(({ documentId }) => documentId === document?.id)?.status;
  await converted(() => expect(status()).toBe('FAILURE'));
  process.execPath = execPath;
  const open = async () => (await fetch(`${location.origin}/prod/activeVersionOfDoc/${document?.id}`)).json();
  expect((await open()).message).toContain('正在重新转换');
  await converted(() => expect(document?.documentType).toBe('PartDocument'));
  expect(await open()).toMatchObject({ id: document?.activeVersionId });
});

test('a file whose reader the system ends twice is not read again', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { data } = await signedInService();
  fakeReader('kill -KILL $$');
  const { id } = await importFile('Model', '上盖.step', plate);
  const [document] = documentsOf(data, id);
  const open = async () => {
    await converted(() => expect(data.tasks[0]?.status).toBe('FAILURE'));
    return (await fetch(`${location.origin}/prod/activeVersionOfDoc/${document?.id}`)).json();
  };
  expect((await open()).message).toContain('正在重新转换');
  expect((await open()).message).toContain('无法打开');
});

test('a project that is copied while its file is read gets the result, also when the first one is deleted', async () => {
  const { data } = await signedInService();
  const { id } = await importFile('Model', '上盖.step', plate);
  await ask('copyproject', { projectId: id, folderCode: '0' });
  const [copy] = documentsOf(data, data.projects[0]?.id ?? '');
  const open = async () => (await fetch(`${location.origin}/prod/activeVersionOfDoc/${copy?.id}`)).json();
  expect((await open()).message).toContain('正在转换');
  await ask('putintotrash', { ids: id });
  await ask('delete', { ids: id });
  await converted(() => expect(copy).toMatchObject({ documentName: '上盖', documentType: 'PartDocument' }));
  expect(await open()).toMatchObject({ id: copy?.activeVersionId });
  expect(data.files.read(copy?.model ?? '')).toBeDefined();
});

test('a project that is deleted for good while its file is read leaves nothing', async () => {
  const { data } = await signedInService();
  const written: string[] = [];
  const { write } = data.files;
  data.files.write = (name, content) => {
    written.push(name);
    return write(name, content);
  };
  const { id } = await importFile('Model', '上盖.step', plate);
  const [task] = data.tasks;
  await ask('putintotrash', { ids: id });
  await ask('delete', { ids: id });
  await converted(() => expect(task?.status).toBe('CANCEL'));
  expect(written.length).toBeGreaterThan(1);
  expect(written.filter(name => data.files.read(name))).toEqual([]);
});
