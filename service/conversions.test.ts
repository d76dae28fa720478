import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { convert } from './cad/convert.ts';
import { keepModel } from './cad/kept.ts';
import { newComment, newText } from './comments.ts';
import { conversionOf, renewModel, renewSingleParts } from './conversions.ts';
import type { Data } from './data.ts';
import { copyDocuments } from './documents.ts';
import type { ProjectDocument } from './records.ts';
import { signedInService } from './testing.ts';

const projectOf = (data: Data): string => data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';

/** A busy machine starts the reading process late. */
const isRead = (data: Data, { id }: ProjectDocument) =>
  expect.poll(() => conversionOf(data, id)?.status, { timeout: 50_000 }).toBe('SUCCESS');

async function importFile(data: Data, fileName: string, content: BlobPart): Promise<ProjectDocument> {
  const form = new FormData();
  form.set('projectId', projectOf(data));
  form.set('fileName', fileName);
  form.set('file', new Blob([content]));
  await fetch(`${location.origin}/prod/importModelForProject`, { method: 'POST', body: form });
  const document = data.documents.get(projectOf(data))?.at(-1) as ProjectDocument;
  await isRead(data, document);
  return document;
}

function copyOf(data: Data, document: ProjectDocument): ProjectDocument {
  const [copy] = copyDocuments([document], projectOf(data)).values();
  return copy as ProjectDocument;
}

it('reads a model from its upload again when the kept one is lost, and keeps the picture that the app drew', async () => {
  const { data } = await signedInService();
  const original = await importFile(data, 'plate.step', readFileSync('service/cad/plate.step'));
  const model = original.model ?? '';
  // Only a copy is left.
  const document = copyOf(data, original);
  data.documents.set(projectOf(data), [document]);
  data.files.remove(model);
  Object.assign(document, { thumbnail: 'drawnLater' });
  expect(() => renewModel(data, model)).toThrow('正在重新转换');
  await isRead(data, document);
  expect(data.files.read(model)).toBeDefined();
  expect(document.thumbnail).toBe('drawnLater');
  expect(renewModel(data, 'flange')).toBeUndefined();

  await fetch(`${location.origin}/prod/convertingFile/${document.id}`);
  expect(data.tasks[0]?.status).toBe('RUNNING');
  await isRead(data, document);
});

it('makes a part of an assembly that holds nothing else, unless somebody has changed it or a file is missing', async () => {
  const { data } = await signedInService();
  const pins = readFileSync('service/cad/pins.step', 'utf8');
  const step = pins.replace(
    "ADVANCED_BREP_SHAPE_REPRESENTATION('',(#11,#259)",
    "SHAPE_REPRESENTATION('',(#11)",
  );
  const lacking = await importFile(
    data,
    'pins.step',
    step.replace('DATA;', "DATA; /* DOCUMENT_FILE('pin.step') */"),
  );
  const document = await importFile(data, 'pins.step', step);
  expect([lacking, document].map(({ documentType }) => documentType)).toEqual([
    'AssemblyDocument',
    'PartDocument',
  ]);

  const copy = copyOf(data, document);
  data.documents.get(projectOf(data))?.push(copy);
  // An older service has read it.
  const { model } = await convert(new Map([['pins.step', Buffer.from(step)]]), 'pins.step');
  await keepModel(data.files, document.model ?? '', model);
  const copies = [document, copy];
  for (const each of copies) each.documentType = 'AssemblyDocument';
  const author = { id: '1', nickname: '林工' };
  const places = { projectId: projectOf(data), documentId: copy.id };
  const comment = newComment(newText(author, { ...places, text: '太薄' }), '1/import#23');
  data.comments.set(projectOf(data), [comment]);
  data.begun.add(copy.id);
  const types = async () => {
    await renewSingleParts(data);
    return copies.map(({ documentType }) => documentType);
  };
  expect(await types()).toEqual(['AssemblyDocument', 'AssemblyDocument']);
  data.begun.clear();
  expect(await types()).toEqual(['PartDocument', 'PartDocument']);
  expect(comment.elementTopoId).toBe('import#23');
});
