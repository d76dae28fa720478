import { expect, it } from 'vitest';
import { documentsOf } from '../../../../service/documents.ts';
import { signedInService } from '../../../../service/testing.ts';
import { documentController } from '../documents/documentController.ts';
import { loadProject } from '../documents/openDocument.ts';
import { generateDrawing, sheets } from './generateDrawing.ts';

it('fills the sheet of an attempt that was refused, unless somebody has deleted it', async () => {
  const { server, data } = await signedInService();
  const project = data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  await loadProject(project);
  documentController.setActiveDocument(documentController.getDefaultDocument());
  const name = `Drawing ${documentController.documentList.length}`;
  server.faults.push({ path: '/createDocument', reply: { code: 500, message: '配额已满' }, times: 1 });
  server.faults.push({ path: '/generateEmptyDrawing', reply: { code: 500, message: '稍后再试' }, times: 1 });
  server.faults.push({ path: '/generateDrawingFromModelDoc', reply: false, times: 1 });
  const choice = { sheet: sheets[5], hiddenLines: false };
  await expect(generateDrawing({ ...choice, hasViews: false })).rejects.toThrow('配额已满');
  await expect(generateDrawing({ ...choice, hasViews: false })).rejects.toThrow('稍后再试');
  await expect(generateDrawing({ ...choice, hasViews: true })).rejects.toThrow('工程图生成失败');
  const made = () => documentsOf(data, project).filter(({ documentName }) => documentName === name);
  expect(made()).toHaveLength(1);
  documentController.deleteDocumentById(made()[0]?.id ?? '');
  data.documents.set(project, []);
  await generateDrawing({ ...choice, hasViews: true });
  expect(made()).toHaveLength(1);
  expect(documentController.getDocumentById(made()[0]?.id)?.getName()).toBe(name);
});
