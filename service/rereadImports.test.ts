import { readFileSync } from 'node:fs';
import { expect, it, onTestFinished, vi } from 'vitest';
import { newComment, newText } from './comments.ts';
import { conversionOf } from './conversions.ts';
import { createData, type Data } from './data.ts';
import { NotKept } from './disk.ts';
import { copyDocuments, findDocument, newDocument } from './documents.ts';
import { filesOf } from './keptFiles.ts';
import { openModels } from './openModels.ts';
import type { ProjectDocument } from './records.ts';
import { modelNamed, readOutdated } from './rereadImports.ts';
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
  expect(() => modelNamed(data, model)).toThrow('正在重新转换');
  await isRead(data, document);
  expect(data.files.read(model)).toBeDefined();
  expect(document.thumbnail).toBe('drawnLater');
  expect(modelNamed(data, 'flange')).toBeUndefined();

  await fetch(`${location.origin}/prod/convertingFile/${document.id}`);
  expect(data.tasks[0]?.status).toBe('RUNNING');
  await isRead(data, document);
});

it('makes a part of an assembly that holds nothing else, unless somebody has changed it, a file is missing or the disk is full', async () => {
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
  // An older service has read it: the same assembly as that which lacks a file.
  const copies = [document, copy];
  const readByOlder = async () => {
    await data.files.write(document.model ?? '', data.files.read(lacking.model ?? '') ?? Buffer.of());
    for (const each of copies) each.documentType = 'AssemblyDocument';
  };
  await readByOlder();
  vi.spyOn(console, 'log').mockReturnValue();
  const { model: file = '', imported = '' } = document;
  const types = async () => {
    data.outdated.add(imported);
    await readOutdated(data);
    return copies.map(({ documentType }) => documentType);
  };
  data.begun.add(copy.id);
  expect(await types()).toEqual(['AssemblyDocument', 'AssemblyDocument']);
  data.begun.clear();
  data.outdated.add(imported);
  expect(() => modelNamed(data, file)).toThrow('正在更新');
  expect(await types()).toEqual(['PartDocument', 'PartDocument']);
  expect(modelNamed(data, file)).toHaveProperty('features');

  // The service was stopped between the new model and its documents.
  for (const each of copies) each.documentType = 'AssemblyDocument';
  expect(() => modelNamed(data, file)).toThrow('正在更新');
  await expect.poll(() => copy.documentType, { timeout: 50_000 }).toBe('PartDocument');

  // The new model finds no room. Whoever has the old one open then can work on, also when there is room again.
  await readByOlder();
  const write = vi.spyOn(data.files, 'write').mockRejectedValue(new NotKept(new Error()));
  vi.spyOn(console, 'error').mockReturnValue();
  data.outdated.add(imported);
  await expect.poll(() => modelNamed(data, file), { timeout: 50_000 }).toHaveProperty('instances');
  write.mockRestore();
  expect(await types()).toEqual(['AssemblyDocument', 'AssemblyDocument']);
});

it('leaves a part that somebody has changed, commented on or opened as it is where a newer service reads an assembly', async () => {
  const { data } = await signedInService();
  const plate = readFileSync('service/cad/plate.step');
  const { id, model = '', imported = '' } = await importFile(data, 'plate.step', plate);
  await data.files.write(filesOf(imported).upload, readFileSync('service/cad/pins.step'));
  vi.spyOn(console, 'log').mockReturnValue();
  const stays = async () => {
    await readOutdated(data);
    expect(findDocument(data, id)?.documentType).toBe('PartDocument');
    expect(modelNamed(data, model)).toHaveProperty('features');
  };
  data.begun.add(id);
  data.outdated.add(imported);
  await stays();
  data.begun.clear();
  const places = { projectId: projectOf(data), documentId: id };
  const comment = newComment(
    newText({ id: '1', nickname: '林工' }, { ...places, text: '太薄' }),
    'import#23',
  );
  data.comments.set(projectOf(data), [comment]);
  data.outdated.add(imported);
  await stays();
  data.comments.clear();
  data.outdated.add(imported);
  openModels(data)(id, true);
  vi.spyOn(console, 'error').mockReturnValue();
  await stays();
  // The next start tries again.
  expect(data.outdated).toContain(imported);
});

it('names an import whose reader did not last, and keeps it for the next start', async () => {
  const { data } = await signedInService();
  const { model = '', imported = '' } = await importFile(
    data,
    'plate.step',
    readFileSync('service/cad/plate.step'),
  );
  const { execPath } = process;
  onTestFinished(() => void Object.assign(process, { execPath }));
  process.execPath = '/gone/node';
  vi.spyOn(console, 'log').mockReturnValue();
  const told = vi.spyOn(console, 'error').mockReturnValue();
  data.outdated.add(imported);
  await readOutdated(data);
  expect(told).toHaveBeenCalledWith('reading plate.step anew', expect.any(Error));
  expect(data.outdated).toContain(imported);
  expect(modelNamed(data, model)).toHaveProperty('features');
});

it('opens a document with its new model once nobody has the old one open', () => {
  const data = createData();
  const document = newDocument('p', { documentName: '', documentType: 'PartDocument', imported: 'i' });
  data.documents.set('p', [document]);
  const opened = openModels(data);
  data.outdated.add('i');
  const old = opened(document.id, true);
  data.outdated.clear();
  expect(opened(document.id)).toBe(old);
  const renewed = opened(document.id, true);
  expect(renewed).not.toBe(old);
  expect(opened(document.id, true)).toBe(renewed);
});
