import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { newDocument } from '../../../service/documents.ts';
import type { Service } from '../../../service/main.ts';
import { newProject } from '../../../service/projects.ts';
import type { ProjectDocument } from '../../../service/records.ts';
import { signedInService } from '../../../service/testing.ts';
import { until } from '../../../service/until.ts';
import { DocumentFactory } from '../../workspace/session/documents/Document.ts';
import { documentController } from '../../workspace/session/documents/documentController.ts';
import { ProjectDocuments } from './ProjectDocuments.ts';

const day = 24 * 60 * 60 * 1000;
const make = (id: string, documentType: string, age: number, fields: Partial<ProjectDocument> = {}) =>
  newDocument('p1', { id, documentName: id, documentType, lastEditTime: Date.now() - age * day, ...fields });

let service: Service;
let documents: ProjectDocuments;
beforeEach(async () => {
  service = await signedInService();
  const { data } = service;
  const [user] = data.users;
  for (const id of ['p1', 'p2'])
    if (user) data.projects.push({ ...newProject(user, { projectName: id }), id });
  data.documents.set('p1', [
    make('outer', 'FolderDocument', 9, { createUserName: '林工' }),
    make('inner', 'FolderDocument', 8, { folderCode: 'outer' }),
    make('deep', 'PartDocument', 7, { folderCode: 'inner' }),
    make('b', 'PartDocument', 1, { createUserName: '王工' }),
    make('c', 'AssemblyDocument', 3, { aliasName: 'a', createUserName: '李工' }),
  ]);
  documents = new ProjectDocuments('p1');
  await documents.reload();
});

const names = () => documents.state.shown.map(({ id }) => id).join(' ');
const path = () => documents.state.path.map(({ id }) => id).join(' ');
const isAskedFor = (project: string) =>
  vi.waitFor(() => expect(service.server.log.at(-1)).toBe(`GET /prod/documents/${project}`));
const open = (id: string) => documents.open(documents.state.shown.find(document => document.id === id));

test('folders open one level at a time, back goes up to the top and then says that there is no more', () => {
  open('outer');
  open('inner');
  expect([path(), names(), documents.folderCode]).toEqual(['outer inner', 'deep', 'inner']);
  expect(documents.up()).toBe(true);
  expect([path(), names()]).toEqual(['outer', 'inner']);
  expect(documents.up()).toBe(true);
  expect([documents.folderCode, documents.up()]).toEqual(['0', false]);
});

test.each([
  ['projectName', false, 'outer b c'],
  ['projectName', true, 'c b outer'],
  ['lastEditTime', false, 'b c outer'],
  ['lastEditTime', true, 'outer c b'],
  ['owner', true, 'c outer b'],
])('sorted by %s, ascending %s: %s', (field, ascending, expected) => {
  documents.sort(field, ascending);
  expect(names()).toBe(expected);
});

test('the order and the type that were chosen outlive other levels and a reload', async () => {
  documents.sort('lastEditTime', true);
  open('outer');
  documents.up();
  await documents.reload();
  expect(names()).toBe('outer c b');
  documents.classify('part');
  expect(names()).toBe('b');
  documents.classify('assembly');
  expect(names()).toBe('c');
  documents.classify('assembly');
  expect(names()).toBe('outer c b');
});

test('when somebody deletes the open folder, the top level shows', async () => {
  open('outer');
  const records = service.data.documents.get('p1') ?? [];
  service.data.documents.set('p1', records.slice(1));
  await documents.reload();
  expect([path(), documents.folderCode]).toEqual(['', '0']);
});

test('a lost reload leaves the cards, a lost first list can be asked for again', async () => {
  service.server.faults.push({ path: '/documents/', cut: true });
  await expect(documents.reload()).rejects.toThrow();
  expect([names(), documents.state.failed]).toEqual(['b c outer', false]);

  const first = new ProjectDocuments('p1');
  await expect(first.reload()).rejects.toThrow();
  expect(first.state).toMatchObject({ loaded: false, failed: true });
  service.server.faults = [];
  await first.reload();
  expect(first.state).toMatchObject({ loaded: true, failed: false });
});

test('a list that is asked for late keeps to its own project', async () => {
  const other = newDocument('p2', { id: 'other', documentName: 'other', documentType: 'PartDocument' });
  service.data.documents.set('p2', [other]);
  service.server.faults.push({ path: '/documents/p2', delay: 60 });
  const next = new ProjectDocuments('p2');
  const opened = next.reload();
  await isAskedFor('p2');
  await documents.reload();
  await opened;
  expect([names(), next.state.shown.map(({ id }) => id)]).toEqual(['b c outer', ['other']]);
  expect(documentController.documentList.map(({ id }) => id)).toEqual(['other']);
});

test('a document that was deleted leaves at once, whatever was asked for before', async () => {
  service.server.faults.push({ path: '/documents/p1', delay: 60, times: 1 });
  service.server.log.length = 0;
  const before = documents.reload();
  await isAskedFor('p1');
  documents.remove({ id: 'b' });
  expect(names()).toBe('c outer');
  await before;
  expect(names()).toBe('c outer');
});

test('notices that come together cost one request', async () => {
  service.server.log.length = 0;
  await Promise.all([documents.reload(), documents.reload(), documents.reload()]);
  expect(service.server.log).toEqual(['GET /prod/documents/p1']);
});

test('an assembly that comes in without its parts is told of once', async () => {
  const assembly = make('new', 'AssemblyDocument', 0, { losePartMessage: '缺少零件' });
  service.data.documents.get('p1')?.push(assembly);
  await documents.reload();
  const { lacking } = documents.state;
  expect(lacking?.id).toBe('new');
  await documents.reload();
  expect(documents.state.lacking).toBe(lacking);
});

test('a new document is there at once, and the list scrolls to where the service has put it', async () => {
  onTestFinished(documents.subscribe(() => {}));
  const made = make('new', 'FolderDocument', 0);
  service.data.documents.get('p1')?.push(made);
  service.server.faults.push({ path: '/documents/', reply: { code: 500, message: '服务异常' }, times: 1 });
  // Only assemblies are shown, and it is none.
  documents.classify('assembly');
  documents.add(DocumentFactory.parse(made));
  expect([names(), documents.state.sought]).toEqual(['b c outer new', { place: 3 }]);
  await expect(documents.reload()).rejects.toThrow('服务异常');
  await until(() => expect(names()).toBe('new b c outer'));
  expect(documents.state.sought).toEqual({ place: 0 });
});
