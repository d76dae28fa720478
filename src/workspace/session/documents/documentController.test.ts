import { beforeEach, expect, test } from 'vitest';
import { startService } from '../../../../service/testing.ts';
import { appManager } from '../appManager.ts';
import { type Document, DocumentFactory } from './Document.ts';
import { DocumentController } from './documentController.ts';

const record = (id: string, documentType = 'PartDocument', folderCode?: string) => ({
  _id: id,
  documentName: id,
  documentType,
  folderCode,
  projectId: 'p1',
  createTime: '2026-01-02T03:04:05Z',
});
const ids = (documents: readonly Document[]) => documents.map(({ id }) => id).join(' ');

let controller: DocumentController;
beforeEach(() => {
  appManager.openProject('p1');
  controller = new DocumentController();
});

test('a record of the service becomes a document with its defaults', () => {
  const document = DocumentFactory.parse({ ...record('', 'Unheard'), id: 'x', aliasName: '' });
  expect(document).toMatchObject({ id: 'x', type: 'PartDocument', folderCode: '0', thumbnail: 'unset' });
  expect(document.lastEditTime).toEqual(new Date('2026-01-02T03:04:05Z'));
  expect(document.getName()).toBe('');
});

test('deleting a folder takes everything below it along, restoring brings it back', () => {
  const records = [
    record('folder', 'FolderDocument'),
    record('inner', 'FolderDocument', 'folder'),
    record('deep', 'PartDocument', 'inner'),
    record('other'),
  ];
  for (const each of records) controller.addDocument(DocumentFactory.parse(each));
  controller.buildFolderTree();
  expect(ids(controller.getFolderPathByFolderCode('inner'))).toBe('folder inner');
  controller.deleteDocumentById('folder');
  expect([ids(controller.documentList), ids(controller.documentInTrashList)]).toEqual([
    'other',
    'folder inner deep',
  ]);
  controller.restoreDocumentById('folder');
  expect(ids(controller.documentList)).toBe('other folder inner deep');
});

test('a finished conversion takes the place of its file in the list', () => {
  controller.addDocument(DocumentFactory.parse(record('a', 'ToConvertDocument')));
  const listed = controller.getDocumentById('a');
  controller.addDocument(
    DocumentFactory.parse({ ...record('a', 'AssemblyDocument'), activeVersionId: 'v1' }),
  );
  expect(controller.documentList).toEqual([listed]);
  expect(listed).toMatchObject({ type: 'AssemblyDocument', activeVersionId: 'v1' });
});

test('the late list of a project that was left changes nothing', async () => {
  const { server } = await startService();
  server.faults.push({ path: '/documents/p1', delay: 50, reply: [record('old')] });
  server.faults.push({ path: '/documents/p2', reply: [{ ...record('new'), projectId: 'p2' }] });
  const first = controller.getAllDocumentsOfProject('p1');
  appManager.openProject('p2');
  await controller.getAllDocumentsOfProject('p2');
  await first;
  expect(ids(controller.documentList)).toBe('new');
});
