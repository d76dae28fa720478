import { expect, it } from 'vitest';
import { documentsOf } from './documents.ts';
import type { ProjectDocument } from './records.ts';
import { signedInService } from './testing.ts';

const get = async (path: string) => (await fetch(`${location.origin}/prod/${path}`)).json();

async function post(path: string, fields: Record<string, string | Blob>) {
  const body = new FormData();
  for (const [name, value] of Object.entries(fields)) body.set(name, value);
  return (await fetch(`${location.origin}/prod/${path}`, { method: 'POST', body })).json();
}

it('copies how a document is looked at and weighed, and why an import has failed, but no comments', async () => {
  const { data } = await signedInService();
  const projectId = data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  const file = { file: new Blob(['x']), fileName: '底座.prt', folderCode: '0' };
  await post('importModelForProject', { projectId, ...file });
  const [flange] = documentsOf(data, projectId).filter(({ model }) => model);
  const documentId = flange?.id ?? '';
  const view = { customViewName: '侧面', matrixElements: Array(16).fill(0).join(), zoom: '1' };
  await post('createCustomView', { documentId, ...view });
  const documentMassAttribute = { systemOrCustom: 'custom' };
  await post('setMassAttributeOption', {
    documentId,
    paramsJson: JSON.stringify({ documentMassAttribute }),
  });

  await post('copyproject', { projectId });
  const copies = documentsOf(data, data.projects[0]?.id ?? '');
  const copy = copies.find(({ model }) => model)?.id;
  expect(await get(`customView/${copy}/0`)).toMatchObject({ data: [{ Name: '侧面' }] });
  expect(await get(`getMassAttributeOption/${copy}`)).toMatchObject({ data: documentMassAttribute });
  expect(await get(`activeVersionOfDoc/${copies.at(-1)?.id}`)).toMatchObject({
    message: '文件格式不支持，无法打开',
  });
  expect(await get(`getAllComments/${copies[0]?.projectId}`)).toEqual([]);
});

it('shows others a public project that lies in a folder, and lets them copy it', async () => {
  const { data } = await signedInService();
  const project = data.projects.find(({ ownerId, folderCode }) => ownerId !== '1' && folderCode !== '0');
  Object.assign(project ?? {}, { privateOwned: false, lastEditTime: Date.now() });
  data.shares = [];
  const [row] = await post('publicprojects?pageNum=0&pageSize=1', {});
  expect(row.id).toBe(project?.id);
  expect((await post('copyproject', { projectId: row.id, folderCode: row.folderCode })).code).toBe(200);
});

it('searches the shared folders for a shared project, too', async () => {
  const { data } = await signedInService();
  const folder = data.folders.find(({ ownerId }) => ownerId !== '1');
  const project = data.projects.find(({ folderCode }) => folderCode === folder?.id);
  Object.assign(project ?? {}, { projectName: '端盖 B7' });
  const body = JSON.stringify({ type: 'share', projectName: 'b7' });
  const reply = await fetch(`${location.origin}/prod/search/0/10`, { method: 'POST', body });
  const { shareTime } = data.shares.find(({ itemId }) => itemId === folder?.id) ?? {};
  expect(await reply.json()).toMatchObject([{ id: project?.id, shareTime }]);
});

it('names the maker of a document as he calls himself now', async () => {
  const { data } = await signedInService();
  const projectId = data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  const documents = () => get(`documents/${projectId}`);
  const before = await documents();
  await post('setNickName', { nickname: '王工' });
  await post('createDocument', { projectId, docName: '支架', docType: 'PartDocument' });
  const makers = new Set((await documents()).map(({ createUserName }: ProjectDocument) => createUserName));
  expect([before.length > 0, ...makers]).toEqual([true, '王工']);
});
