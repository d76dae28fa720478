import { readFileSync } from 'node:fs';
import { deserialize } from 'node:v8';
import { expect, test, vi } from 'vitest';
import type { CadModel } from './cad/CadModel.ts';
import { documentsOf } from './documents.ts';
import { createService } from './main.ts';
import type { Project, Task } from './records.ts';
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

async function importFile(kind: string, fileName: string, content: Buffer<ArrayBuffer>) {
  const { id: taskId } = await ask<Task>('task/create/', { name: fileName, type: 'UPLOAD', projectId: '' });
  const fields = { file: new Blob([content]), taskId, fileName, folderCode: '0' };
  return ask<Project & { code?: number }>(`import${kind}AsProject`, fields);
}

test('conversions wait in a row, and one that a stop has cut off begins anew', {
  timeout: 120_000,
}, async () => {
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

  const { model: file = '' } = documentsOf(data, other.id)[0] ?? {};
  const model: CadModel = deserialize(data.files.read(file) ?? Buffer.of());
  expect(Object.values(model.parts).map(({ name }) => name)).toEqual(['安装板']);

  Object.assign(document ?? {}, { documentType: 'ToConvertDocument' });
  Object.assign(conversions()[1] ?? {}, { status: 'RUNNING' });
  createService(data);
  await converted(() => expect(documentsOf(data, id)[0]).toMatchObject(made));
});

test('a PDF comes back as it came in, and of a refused drawing only the failed task is left', async () => {
  const { data } = await signedInService();
  const content = readFileSync('service/pdf/instructions.pdf');
  const { id } = await importFile('Pdf', '说明.pdf', content);
  const [document] = documentsOf(data, id);
  const pages = await fetch(`${location.origin}/prod/loadPdf/${document?.id}`);
  expect(Buffer.from(await pages.arrayBuffer()).equals(content)).toBe(true);
  await converted(() => expect(document?.thumbnail).toBeTruthy());

  const projects = data.projects.length;
  expect((await importFile('Drawing', '图纸.dwg', Buffer.from('AC1032'))).code).toBe(415);
  expect(data.projects).toHaveLength(projects);
  expect(data.tasks[0]).toMatchObject({ name: '图纸.dwg', type: 'UPLOAD', status: 'FAILURE' });
});
