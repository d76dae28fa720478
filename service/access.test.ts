import { once } from 'node:events';
import { Client } from '@stomp/stompjs';
import { expect, it, onTestFinished } from 'vitest';
import { WebSocket } from 'ws';
import { documentsOf } from './documents.ts';
import { writeMessage } from './model/messages/writer.ts';
import type { Folder, Project, Right, User } from './records.ts';
import { share } from './sharing.ts';
import { smsCode } from './smsCodes.ts';
import { newTask } from './tasks.ts';
import { startService } from './testing.ts';

const everybody = ['owner', 'writer', 'reader', 'guest', 'stranger', 'nobody'] as const;
type Person = (typeof everybody)[number];

/** A private project whose folder is shared for writing, and which is itself shared for reading and by a link. */
async function privateProject() {
  const { data } = await startService();
  const [folder] = data.folders;
  const project = data.projects.find(({ folderCode }) => folderCode === folder?.id);
  const [user] = data.users;
  if (!folder || !project || !user) throw new Error('no samples');
  project.privateOwned = true;
  data.sessions.set('owner', user.id);
  for (const id of ['writer', 'reader', 'guest', 'stranger']) {
    data.sessions.set(id, id);
    data.users.push({ ...user, id, username: id });
  }
  const give = (id: Person, permission: Right, accessRights: Right[], item: Folder | Project = project) =>
    share(data, item, { id, username: id }, { permission, accessRights });
  give('writer', 'Write', ['Comment', 'Share'], folder);
  give('reader', 'Read', ['Copy']);
  const ask = (path: string, person: Person, body?: FormData, more = '') =>
    fetch(location.origin + path, {
      method: body ? 'POST' : 'GET',
      headers: { Cookie: `session=${person}${more}` },
      ...(body && { body }),
    });
  const { data: code } = await (await ask(`/prod/createProjectAccessCode/${project.id}`, 'owner')).json();
  const documents = documentsOf(data, project.id);
  const id = (type: string) => documents.find(({ documentType }) => documentType === type)?.id ?? '';
  const link = await ask(`/cad/workspace/p/${project.id}/d/${id('PartDocument')}?code=${code}`, 'guest');
  const [key = ''] = link.headers.getSetCookie()[0]?.split(';') ?? [];
  const cookies = (person: Person) => (person === 'guest' ? `; ${key}` : '');
  return {
    data,
    ids: { projectId: project.id, documentId: id('PartDocument'), pdf: id('PdfDocument') },
    ask: (path: string, person: Person, body?: FormData) => ask(path, person, body, cookies(person)),
    cookieOf: (person: Person) => `session=${person}${cookies(person)}`,
  };
}

const formOf = (fields: Record<string, string>) => {
  const form = new FormData();
  for (const [name, text] of Object.entries(fields)) form.set(name, text);
  return form;
};

const readers = 'owner writer reader guest';

it('answers each request only to those who have the right that it needs', async () => {
  const { ids, ask } = await privateProject();
  const { projectId, documentId, pdf } = ids;
  const name = {
    projectId,
    documentId,
    documentName: '新名称',
    docName: '新文件夹',
    docType: 'FolderDocument',
  };
  const paths: [path: string, allowed: string, fields?: Record<string, string>][] = [
    [`project/${projectId}`, readers],
    [`documents/${projectId}`, readers],
    [`documentById/${documentId}`, readers],
    [`activeVersionOfDoc/${documentId}`, readers],
    [`loadPdf/${pdf}`, readers],
    [`getAllComments/${projectId}`, readers],
    [`shareInfos/p/${projectId}`, 'owner writer'],
    ['account/getuserinfo', 'owner', { username: 'demo' }],
    ['copyproject', 'owner reader', { projectId, folderCode: '0' }],
    ['shareProject', 'owner writer', { projectId, targets: 'sunli', permission: 'Read' }],
    ['document/rename', 'owner writer', name],
    ['createDocument', 'owner writer', name],
    ['deleteDocument', 'owner writer', { documentIds: pdf }],
    ['renameproject', 'owner', { id: projectId, newName: '新名称' }],
    ['putintotrash', 'owner', { ids: projectId }],
  ];
  for (const [path, allowed, fields] of paths) {
    const answered = [];
    for (const person of everybody) {
      const body = fields && new FormData();
      for (const [field, text] of Object.entries(fields ?? {})) body?.set(field, text);
      const text = await (await ask(`/prod/${path}`, person, body)).text();
      if (!/^{"code":40[134],/.test(text)) answered.push(person);
    }
    expect([path, answered.join(' ')]).toEqual([path, allowed]);
  }
});

it('lets nobody put a project into the folder of somebody else by a body that reads differently as a form', async () => {
  const { data } = await privateProject();
  const [mine, theirs] = [
    { id: 'mine', ownerId: 'stranger' },
    { id: 'theirs', ownerId: '1' },
  ].map(fields => ({ ...(data.folders[0] as Folder), folderCode: '0', ...fields }));
  data.folders.push(mine as Folder, theirs as Folder);
  const body = JSON.stringify({ projectName: 'x', folderCode: 'theirs', more: '&folderCode=mine&' });
  await fetch(`${location.origin}/prod/newproject`, {
    method: 'POST',
    headers: { Cookie: 'session=stranger', 'Content-Type': 'application/x-www-form-urlencoded' },
    body,
  });
  expect(data.projects.filter(({ folderCode }) => folderCode === 'theirs')).toEqual([]);
});

/** The open workspace of somebody, who can ask for something and gets the answer. */
async function enter(Cookie: string) {
  const address = `${location.origin.replace('http', 'ws')}/prodsoc/workspaceHub`;
  const socket = new WebSocket(address, { headers: { Cookie } });
  await once(socket, 'open');
  const client = new Client({ webSocketFactory: () => socket, forceBinaryWSFrames: true, reconnectDelay: 0 });
  await new Promise<void>(resolve => {
    client.onConnect = () => resolve();
    client.activate();
  });
  onTestFinished(() => client.deactivate({ force: true }));
  const ask = (destination: string, topic: string, headers: Record<string, string> = {}, commands = '') =>
    new Promise<Uint8Array>(resolve => {
      const { unsubscribe } = client.subscribe(topic, ({ binaryBody }) => {
        unsubscribe();
        resolve(binaryBody);
      });
      const body = commands && JSON.stringify([{ Type: commands, Hid: 0, Config: '{"GeomIds":[]}' }]);
      client.publish({ destination, headers, body });
    });
  return { ask, socket, session: Buffer.from(await ask('/getSession', '/user/session')).toString() };
}

it('does over the hub only what somebody has the right to', async () => {
  const { ids, cookieOf } = await privateProject();
  const { projectId, documentId } = ids;
  const refusal = writeMessage({ Status: 1, Error: { Code: '1', Description: '没有权限' } }, 1);
  const requests: [destination: string, topic: string, allowed: string, command?: string][] = [
    ['/connectProject', '/user/getCoeditors', readers],
    ['/loadDocument', `/loadDocument/${documentId}/v/SESSION`, readers],
    ['/queryCommands', '/user/queryCommandResult', readers, 'getMeasureInfo'],
    ['/queryCommands', '/user/queryCommandResult', '', 'rollForward'],
    ['/executeCommands', '/user/commandResult', 'owner writer', 'rollForward'],
    ['/executeCommandsAndBroadcast', '/user/commandResultBroadcast', 'owner writer', 'rollForward'],
    ['/createComment', '/user/createComment', 'owner writer'],
  ];
  await expect(enter(cookieOf('nobody'))).rejects.toThrow('401');
  const answered = requests.map(() => [] as Person[]);
  for (const person of everybody.filter(person => person !== 'nobody')) {
    const { ask, session } = await enter(cookieOf(person));
    for (const [at, [destination, topic, , command]] of requests.entries()) {
      const headers = { projectId, documentId, nodeId: 'v', text: '好' };
      const answer = Buffer.from(await ask(destination, topic.replace('SESSION', session), headers, command));
      if (!answer.equals(refusal) && !answer.toString().includes('没有权限')) answered[at]?.push(person);
    }
  }
  expect(answered.map(people => people.join(' '))).toEqual(requests.map(([, , allowed]) => allowed));
});

it('sends away whoever loses a right or the document while he has it open', async () => {
  const { data, ids, ask, cookieOf } = await privateProject();
  const { projectId, documentId } = ids;
  const [writer, reader] = [await enter(cookieOf('writer')), await enter(cookieOf('reader'))];
  for (const session of [writer, reader])
    await session.ask('/connectProject', '/user/getCoeditors', { projectId, documentId });
  const body = new FormData();
  body.set('targetId', data.shares.find(({ userId }) => userId === 'writer')?.targetId ?? '');
  const ended = once(writer.socket, 'close');
  await ask('/prod/deleteAccessRight', 'owner', body);
  const [code, reason] = await ended;
  expect([code, String(reason)]).toEqual([1008, '您的权限已更改']);
  await reader.ask('/getSession', '/user/session');
  const gone = once(reader.socket, 'close');
  await ask('/prod/deleteDocument', 'owner', formOf({ documentIds: documentId }));
  expect(String((await gone)[1])).toBe('该文档已被删除');
});

it('tells a reader when he may edit, also while he still opens the document, and nobody who may only export, too', async () => {
  const { ids, ask, cookieOf } = await privateProject();
  const { projectId, documentId } = ids;
  const { ask: askHub, socket } = await enter(cookieOf('reader'));
  const late = await enter(cookieOf('reader'));
  await askHub('/connectProject', '/user/getCoeditors', { projectId, documentId });
  const ended = once(socket, 'close');
  const share = (permission: Right) => {
    const body = formOf({ projectId, targets: 'reader', permission });
    for (const right of ['Copy', 'Export']) body.append('accessRights', right);
    return ask('/prod/shareProject', 'owner', body);
  };
  await share('Read');
  await askHub('/getSession', '/user/session');
  await share('Write');
  const lateEnd = once(late.socket, 'close');
  late.ask('/connectProject', '/user/getCoeditors', { projectId, documentId });
  for (const [code, reason] of [await ended, await lateEnd])
    expect([code, String(reason)]).toEqual([1008, '您的权限已更改']);
});

it('lets nobody in by the link of somebody who may no longer share', async () => {
  const { data, ids, ask } = await privateProject();
  const { projectId, documentId } = ids;
  const { data: code } = await (await ask(`/prod/createProjectAccessCode/${projectId}`, 'writer')).json();
  const mayRead = async (person: Person) => {
    const link = await ask(`/cad/workspace/p/${projectId}/d/${documentId}?code=${code}`, person);
    const headers = { Cookie: `session=${person}; ${link.headers.getSetCookie()[0]?.split(';')[0]}` };
    const reply = await fetch(`${location.origin}/prod/documents/${projectId}`, { headers });
    return Array.isArray(await reply.json());
  };
  expect([await mayRead('stranger'), await mayRead('writer')]).toEqual([true, true]);
  const { targetId = '' } = data.shares.find(({ userId }) => userId === 'writer') ?? {};
  await ask('/prod/deleteAccessRight', 'owner', formOf({ targetId }));
  expect([await mayRead('stranger'), await mayRead('writer')]).toEqual([false, false]);
});

it('lets only the owner take away what somebody else has shared', async () => {
  const { data, ids, ask } = await privateProject();
  const { projectId } = ids;
  const shareWith = async (person: Person, targets: string, permission: Right, accessRights: Right) =>
    (
      await ask('/prod/shareProject', person, formOf({ projectId, targets, permission, accessRights }))
    ).json();
  const rights = async (person: Person) =>
    [...(await (await ask(`/prod/checkPermission/${projectId}`, person)).json())].sort().join(' ');
  await shareWith('writer', 'reader', 'Read', 'Comment');
  expect(await rights('reader')).toBe('Comment Copy Read');
  await shareWith('writer', 'reader', 'Write', 'Comment');
  expect(data.shares.filter(({ userId }) => userId === 'reader')).toHaveLength(2);
  expect(await (await ask('/prod/sharedprojects/0', 'reader')).json()).toHaveLength(1);
  await shareWith('owner', 'reader', 'Read', 'Export');
  expect(await rights('reader')).toBe('Export Read');
  expect((await shareWith('writer', 'demo', 'Read', 'Copy')).message).toBe('不能分享给所有者');
});

it('ends all other sessions with a new password, and closes what they have open', async () => {
  const { data, ids, cookieOf } = await privateProject();
  const lost = await enter(cookieOf('owner'));
  await lost.ask('/loadDocument', `/loadDocument/${ids.documentId}/v/${lost.session}`, {
    ...ids,
    nodeId: 'v',
  });
  for (const table of [data.sessions, data.webTokens]) table.set('own', '1');
  const ended = once(lost.socket, 'close');
  const [phoneNumber, newPassword, token] = [data.users[0]?.phoneNumber ?? '', 'new', 'permit'];
  for (const permit of [token, 'another']) data.permits.set(permit, phoneNumber);
  data.smsCodes.add(`changepassword ${phoneNumber}`);
  await fetch(`${location.origin}/prod/account/changepasswordbytoken`, {
    method: 'POST',
    headers: { Cookie: 'session=own' },
    body: formOf({ phoneNumber, newPassword, token }),
  });
  const [code, reason] = await ended;
  expect([code, String(reason)]).toEqual([1008, '登录已过期']);
  expect([data.webTokens, data.permits, data.smsCodes].map(({ size }) => size)).toEqual([0, 0, 0]);
  const info = async (Cookie: string) =>
    (await (await fetch(`${location.origin}/prod/account/info`, { headers: { Cookie } })).json()).code;
  const people = ['owner', 'own', 'reader'].map(name => info(`session=${name}`));
  expect(await Promise.all(people)).toEqual([401, 200, 200]);
});

it('shows somebody what he has imported only while he may see its project', async () => {
  const { data, ids, ask } = await privateProject();
  const { projectId, documentId } = ids;
  const task = newTask(
    { ...(data.users[0] as User), id: 'writer' },
    { name: 'a.pdf', type: 'UPLOAD', projectId },
  );
  data.tasks.push({ ...task, status: 'SUCCESS', documentId });
  const file = { taskId: task.id, fileName: 'a.pdf', folderCode: '0' };
  const shown = async () => {
    const replies = [
      await ask(`/prod/getDocsByConvertingTaskId/${task.id}`, 'writer'),
      await ask('/prod/getDocsByUploadTaskId', 'writer', formOf(file)),
      await ask('/prod/importPdfAsProject', 'writer', formOf(file)),
    ];
    const texts = await Promise.all(replies.map(reply => reply.text()));
    return texts.map(text => text.includes(projectId));
  };
  expect(await shown()).toEqual([true, true, true]);
  data.shares = data.shares.filter(({ userId }) => userId !== 'writer');
  expect(await shown()).toEqual([false, false, false]);
});

it('leaves somebody who is signed in who he is when he opens an address that signs its sender in', async () => {
  const { data, ask } = await privateProject();
  for (const [person, name] of [
    ['reader', 'reader'],
    ['nobody', 'demo'],
  ] as const) {
    data.webTokens.set('token', '1');
    const page = await ask('/feedback?app=token', person);
    expect(await page.text()).toContain(`当前用户：${name}`);
    expect(page.headers.getSetCookie()).toHaveLength(person === 'nobody' ? 1 : 0);
    expect(data.webTokens.size).toBe(0);
  }
});

it('leaves nothing of a closed account to whoever takes its name', async () => {
  const { data, ids, ask } = await privateProject();
  await ask('/prod/account/closeAccount', 'writer', formOf({ checkMode: 'constructor', credential: '7KQX' }));
  expect(data.users.map(({ id }) => id)).toContain('writer');
  await ask('/prod/account/closeAccount', 'writer', formOf({ checkMode: '4', credential: '7KQX' }));
  data.smsCodes.add('register 139');
  const account = { password: 'x', phoneNumber: '139', verificationCode: smsCode };
  // The first name is taken, and he tries another one with the same code.
  for (const username of ['reader', 'writer']) {
    const body = JSON.stringify({ ...account, username });
    await fetch(`${location.origin}/prod/account/register`, { method: 'POST', body });
  }
  expect((await (await ask('/prod/account/info', 'writer')).json()).code).toBe(401);
  data.sessions.set('writer', data.users.at(-1)?.id ?? '');
  expect((await (await ask('/prod/account/info', 'writer')).json()).data.username).toBe('writer');
  expect(await (await ask('/prod/sharedfolders/0', 'writer')).json()).toEqual([]);
  expect((await (await ask(`/prod/documents/${ids.projectId}`, 'writer')).json()).code).toBe(403);
});
