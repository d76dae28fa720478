import { expect, it } from 'vitest';
import { documentsOf } from './documents.ts';
import { colleagueAccount, demoAccount } from './main.ts';
import { share } from './sharing.ts';
import { signedInService } from './testing.ts';

async function ask(path: string, fields?: Record<string, string>) {
  const reply = await fetch(location.origin + path, {
    ...(fields && { method: 'POST', body: new URLSearchParams(fields) }),
  });
  const text = await reply.text();
  return text.startsWith('<') ? text : JSON.parse(text);
}

/** A project in a folder, with a document in a folder of its own. */
async function nested() {
  const { data } = await signedInService();
  const project = data.projects.find(({ folderCode, ownerId }) => folderCode !== '0' && ownerId === '1');
  const folder = data.folders.find(({ id }) => id === project?.folderCode);
  const documents = documentsOf(data, project?.id ?? '');
  const document = documents.find(({ folderCode }) => folderCode !== '0');
  const around = documents.find(({ id }) => id === document?.folderCode);
  if (!project || !folder || !document || !around) throw new Error('no samples');
  return { data, project, folder, document, around };
}

it.each([
  ['the document', 'deleteDocument', 'document'],
  ['its folder', 'deleteDocument', 'around'],
  ['the project', 'putintotrash', 'project'],
  ["the project's folder", 'recyclefolder', 'folder'],
] as const)('opens and changes no document when %s lies in the bin', async (_, path, deleted) => {
  const all = await nested();
  const { id: documentId, activeVersionId } = all.document;
  const { id } = all[deleted];
  const field = path === 'deleteDocument' ? 'documentIds' : 'ids';
  const requests = () =>
    Promise.all([
      ask(`/prod/activeVersionOfDoc/${documentId}`),
      ask(`/prod/documentById/${documentId}`),
      ask('/prod/document/rename', { documentId, documentName: '新名称' }),
    ]);
  await ask(`/prod/versionNodes/${documentId}`);
  for (let time = 0; time < 2; time += 1)
    expect((await ask(`/prod/${path}`, { [field]: id })).code).toBe(200);
  expect((await requests()).map(({ code }) => code)).toEqual([404, 404, 404]);
  const end = deleted === 'folder' ? 'folder' : '';
  if (path === 'deleteDocument') await ask('/guide/recyclebin.html', { documentId: id });
  else await ask(`/prod/restore${end}`, { ids: id });
  expect(await requests()).toMatchObject([{ id: activeVersionId }, { id: documentId }, { code: 200 }]);
});

it('leaves out of a copy what lies in the bin, by itself or with its folder', async () => {
  const { data, project, document, around } = await nested();
  project.privateOwned = false;
  data.sessions.set('unit', colleagueAccount.id);
  const copied = async () => {
    await ask('/prod/copyproject', { projectId: project.id, folderCode: '0' });
    return documentsOf(data, data.projects[0]?.id ?? '').map(({ documentName }) => documentName);
  };
  const all = documentsOf(data, project.id).map(({ documentName }) => documentName);
  expect(await copied()).toEqual(all);
  around.inTrash = true;
  const gone = [around, document].map(({ documentName }) => documentName);
  expect(await copied()).toEqual(all.filter(name => !gone.includes(name)));
});

it('deletes for good only what lies in the bin, and keeps there what was put in by itself', async () => {
  const { data, project, folder } = await nested();
  const remove = () => ask('/prod/deletefolder', { ids: folder.id });
  expect(await remove()).toMatchObject({ code: 409, message: '已不在回收站中' });
  await ask('/prod/putintotrash', { ids: project.id });
  await ask('/prod/recyclefolder', { ids: folder.id });
  expect((await remove()).code).toBe(200);
  expect(data.folders).not.toContain(folder);
  await ask('/prod/restore', { ids: project.id });
  expect(project).toMatchObject({ inTrash: false, folderCode: '0' });
});

it('shows each user the deleted documents that he may restore', async () => {
  const { data, project, document, around } = await nested();
  await ask('/prod/deleteDocument', { documentIds: around.id });
  const page = () => ask('/guide/recyclebin.html');
  expect([
    (await page()).includes(around.documentName),
    (await page()).includes(document.documentName),
  ]).toEqual([true, false]);
  data.sessions.set('unit', colleagueAccount.id);
  for (const [permission, isShown] of [
    ['Read', false],
    ['Write', true],
  ] as const) {
    share(data, project, colleagueAccount, { permission, accessRights: [] });
    expect((await page()).includes(around.documentName)).toBe(isShown);
  }
  data.sessions.set('unit', demoAccount.id);
  await ask('/guide/recyclebin.html', { documentId: around.id });
  expect(await page()).toContain('没有已删除的文档');
});
