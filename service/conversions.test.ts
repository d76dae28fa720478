import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { conversionOf, renewModel } from './conversions.ts';
import { copyDocuments } from './documents.ts';
import { signedInService } from './testing.ts';

it('reads a model from its upload again when the kept one is lost, and keeps the picture that the app drew', async () => {
  const { data } = await signedInService();
  const project = data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  const form = new FormData();
  form.set('projectId', project);
  form.set('fileName', 'plate.step');
  form.set('file', new Blob([readFileSync('service/cad/plate.step')]));
  await fetch(`${location.origin}/prod/importModelForProject`, { method: 'POST', body: form });
  let document = data.documents.get(project)?.at(-1);
  // A busy machine starts the reading process late.
  const isRead = () =>
    expect.poll(() => conversionOf(data, document?.id ?? '')?.status, { timeout: 50_000 }).toBe('SUCCESS');
  await isRead();
  const model = document?.model ?? '';
  // Only a copy is left.
  [document] = copyDocuments(document ? [document] : [], project).values();
  data.documents.set(project, document ? [document] : []);
  data.files.remove(model);
  Object.assign(document ?? {}, { thumbnail: 'drawnLater' });
  expect(() => renewModel(data, model)).toThrow('正在重新转换');
  await isRead();
  expect(data.files.read(model)).toBeDefined();
  expect(document?.thumbnail).toBe('drawnLater');
  expect(renewModel(data, 'flange')).toBeUndefined();

  await fetch(`${location.origin}/prod/convertingFile/${document?.id}`);
  expect(data.tasks[0]?.status).toBe('RUNNING');
  await isRead();
});
