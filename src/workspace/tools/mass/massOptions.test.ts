import { expect, test } from 'vitest';
import { documentsOf } from '../../../../service/documents.ts';
import { signedInService } from '../../../../service/testing.ts';
import { Document } from '../../session/documents/Document.ts';
import { documentController } from '../../session/documents/documentController.ts';
import { massOptions } from './massOptions.ts';

const open = (id = '') => documentController.setActiveDocument(Object.assign(new Document('part'), { id }));

test('units that are slow to save apply to their own document, also when it is looked at meanwhile', async () => {
  const { server, data } = await signedInService();
  const project = data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  const [first, second] = documentsOf(data, project);
  open(first?.id);
  await massOptions().load();
  server.faults.push({ path: '/setMassAttributeOption', delay: 60 });
  const inMetres = { ...massOptions().state, isCustom: true, length: 'm' } as const;
  const saved = massOptions().save(inMetres);
  await massOptions().load();
  expect(massOptions().state).toEqual(inMetres);

  await saved;
  const savedLate = massOptions().save({ ...inMetres, length: 'cm' });
  open(second?.id);
  await massOptions().load();
  await savedLate;
  expect(massOptions().state).toMatchObject({ isCustom: false, length: 'mm' });
});
