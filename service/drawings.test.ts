import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { documentsOf } from './documents.ts';
import type { ProjectDocument } from './records.ts';
import { signedInService } from './testing.ts';

const get = (path: string) => fetch(`${location.origin}/prod/${path}`);

async function post(path: string, fields: Record<string, string>) {
  const body = new FormData();
  for (const [name, value] of Object.entries(fields)) body.set(name, value);
  return (await fetch(`${location.origin}/prod/${path}`, { method: 'POST', body })).json();
}

async function sheetIn(data: Parameters<typeof documentsOf>[0]) {
  const project = data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  const fields = { projectId: project, docName: 'Drawing 9', docType: 'DrawingDocument' };
  const { id }: ProjectDocument = await post('createDocument', fields);
  return {
    project,
    id,
    find: (name: string) => documentsOf(data, project).find(({ model }) => model === name),
  };
}

it('draws the model while others use the service, and leads from each drawing to its own one', async () => {
  const { data } = await signedInService();
  const { project, id: drawingDocId, find } = await sheetIn(data);
  const modelDocId = find('housing')?.id ?? '';
  const drawingParamsStr = JSON.stringify({ drawingSize: 1, drawingType: 0, hiddenLinesVisible: 1 });
  const order = { projectId: project, drawingDocId, modelDocId, drawingParamsStr };
  let isDrawn = false;
  const drawn = post('generateDrawingFromModelDoc', order).then(reply => {
    isDrawn = true;
    return reply;
  });
  for (let i = 0; i < 5; i += 1) await get('useroption');
  expect(isDrawn).toBe(false);
  const copied = post('copyproject', { projectId: project });
  expect(await drawn).toBe(true);

  const sheet = Buffer.from(await (await get(`loadDrawingPdf/${drawingDocId}`)).arrayBuffer());
  expect(sheet.subarray(0, 5).toString()).toBe('%PDF-');
  expect(sheet.equals(readFileSync('service/pdf/drawing.pdf'))).toBe(false);
  const { thumbnail } = documentsOf(data, project).find(({ id }) => id === drawingDocId) ?? {};
  expect((await get(`thumbnails/${thumbnail}`)).headers.get('Content-Type')).toBe('image/png');

  await copied;
  for (const copy of [project, data.projects[0]?.id ?? '']) {
    const drawings = documentsOf(data, copy).filter(({ documentType }) => documentType === 'DrawingDocument');
    const models = drawings.map(({ id }) => post('GetModelDocFromDrawingDoc', { drawingDocId: id }));
    const named = { projectId: copy, documentName: expect.any(String) };
    expect(await Promise.all(models)).toMatchObject([
      { ...named, documentName: '法兰盘 DN80' },
      { ...named, documentName: '减速器箱体' },
    ]);
  }
});

it('tells why a drawing could not be made, and shows no other sheet in its place', async () => {
  const { data } = await signedInService();
  const { project, id: drawingDocId, find } = await sheetIn(data);
  const model = find('housing');
  // What was imported is damaged.
  if (model) Object.assign(model, { model: 'lost', imported: 'lost' });
  const order = { projectId: project, drawingDocId, modelDocId: model?.id ?? '', drawingParamsStr: '{}' };
  expect(await post('generateDrawingFromModelDoc', order)).toMatchObject({ code: 409 });
  expect((await get(`loadDrawingPdf/${drawingDocId}`)).status).toBe(404);
  const opening = await (await get(`activeVersionOfDoc/${drawingDocId}`)).json();
  expect(opening.message).toContain('请稍后再打开或重新创建');
  await post('copyproject', { projectId: project });
  const copies = documentsOf(data, data.projects[0]?.id ?? '');
  expect(copies.filter(({ documentType }) => documentType === 'DrawingDocument')).toHaveLength(1);
});

it('leaves nothing of a drawing that was deleted for good before it was made', async () => {
  const { data } = await signedInService();
  const { project, id: drawingDocId } = await sheetIn(data);
  const { files } = data;
  const written: string[] = [];
  data.files = {
    ...files,
    async write(name, content) {
      written.push(name);
      await files.write(name, content);
    },
  };
  const order = { projectId: project, drawingDocId, drawingParamsStr: '{}' };
  const drawn = post('generateEmptyDrawing', order);
  await get('useroption'); // By then the drawing is under way.
  await post('putintotrash', { ids: project });
  await post('delete', { ids: project });
  expect(await drawn).toMatchObject({ code: 404 });
  expect(written).not.toEqual([]);
  expect(written.filter(name => files.read(name))).toEqual([]);
});
