import { expect, it } from 'vitest';
import { documentsOf } from '../../../../service/documents.ts';
import { signedInService } from '../../../../service/testing.ts';
import { pause } from '../../../common/pause.ts';
import { DocumentType } from '../documents/Document.ts';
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
  const [deleted] = made();
  documentController.deleteDocumentById(deleted?.id ?? '');
  const others = documentsOf(data, project).filter(document => document !== deleted);
  data.documents.set(project, others);
  await generateDrawing({ ...choice, hasViews: true });
  expect(made()).toHaveLength(1);
  expect(documentController.getDocumentById(made()[0]?.id)?.getName()).toBe(name);
});

it('makes a document for each of two parts, though the first drawing is still under way', async () => {
  const { server, data } = await signedInService();
  const project = data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  await loadProject(project);
  const parts = documentController.documentList.filter(({ type }) => type === DocumentType.PartDocument);
  server.faults.push({ path: '/generateDrawingFromModelDoc', delay: 100, times: 1 });
  const choice = { sheet: sheets[0], hiddenLines: false, hasViews: true };
  const before = documentsOf(data, project).length;
  const made = parts.slice(0, 2).map(async (part, i) => {
    await pause(50 * i);
    documentController.setActiveDocument(part);
    await generateDrawing(choice);
  });
  await Promise.all(made);
  expect(documentsOf(data, project)).toHaveLength(before + 2);
});
