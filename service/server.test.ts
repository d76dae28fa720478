import { once } from 'node:events';
import { request } from 'node:http';
import { connect } from 'node:net';
import { expect, test, vi } from 'vitest';
import { documentsOf } from './documents.ts';
import { colleagueAccount, demoAccount } from './main.ts';
import { encipher } from './passwords.ts';
import { signedInService, startService } from './testing.ts';

test('neither a malformed address nor a broken message to the hub ends the service', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { server } = await signedInService();
  const { port } = server.http.address() as { port: number };
  for (const path of ['/prod/project/%E0%A4%A', '//', '/prod/thumbnails/%']) {
    const call = request({ port, path, host: '127.0.0.1' }).end();
    const [answer] = await once(call, 'response');
    expect(answer.statusCode).toBe(400);
  }

  const socket = new WebSocket(`ws://127.0.0.1:${port}/prodsoc/workspaceHub`);
  await new Promise(resolve => socket.addEventListener('open', resolve));
  for (const broken of ['', 'nonsense', 'SEND\ndestination:/executeCommands\n\n{\0']) socket.send(broken);
  socket.send('CONNECT\n\n\0');
  await new Promise(resolve => socket.addEventListener('message', resolve));
  socket.close();
  expect((await fetch(`http://127.0.0.1:${port}/prod/account/info`)).status).toBe(200);
});

test('a client that breaks off while the hub refuses it does not end the service', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { server } = await signedInService();
  const client = connect((server.http.address() as { port: number }).port, '127.0.0.1');
  const lines = [
    'GET /prodsoc/workspaceHub HTTP/1.1',
    'Host: localhost',
    'Connection: Upgrade',
    'Upgrade: websocket',
  ];
  client.write(`${lines.join('\r\n')}\r\n\r\n`);
  const [, connection] = await once(server.http, 'upgrade');
  client.resetAndDestroy();
  // Not by `once`, which would catch the error that the service has to survive.
  await new Promise(resolve => connection.on('close', resolve));
});

test('a socket at a path that nobody knows is closed', async () => {
  await signedInService();
  const socket = new WebSocket(`${location.origin.replace('http', 'ws')}/prodsoc/otherHub`);
  await new Promise(resolve => socket.addEventListener('close', resolve));
});

test.each([
  ['newfolder', 'folderName'],
  ['renamefolder', 'newName'],
  ['renameproject', 'newName'],
  ['createDocument', 'docName'],
  ['document/rename', 'documentName'],
  ['setNickName', 'nickname'],
])('%s takes no name of blanks, and none that is too long', async (path, field) => {
  const { data } = await signedInService();
  const isOwn = ({ ownerId }: { ownerId: string }) => ownerId === '1';
  const item = (path === 'renamefolder' ? data.folders : data.projects).find(isOwn);
  const body = new FormData();
  body.set('id', item?.id ?? '');
  body.set('documentId', documentsOf(data, item?.id ?? '')[0]?.id ?? '');
  for (const [name, reason] of [
    ['  ', '不能为空'],
    ['长'.repeat(256), '不能超过255个字符'],
  ] as const) {
    body.set(field, name);
    const reply = await fetch(`${location.origin}/prod/${path}`, { method: 'POST', body });
    expect(await reply.json()).toMatchObject({ code: 400, message: expect.stringContaining(reason) });
  }
});

test.each([
  ['localhost:5173', 200],
  ['api.volmera.localhost', 200],
  ['127.0.0.1.example.com', 403],
  ['example.com', 403],
])('a page of %s gets %i', async (host, status) => {
  const { server } = await signedInService();
  const { port } = server.http.address() as { port: number };
  const call = request({ port, path: '/CN/lookup', host: '127.0.0.1', headers: { host } }).end();
  const [answer] = await once(call, 'response');
  expect(answer.statusCode).toBe(status);
});

test('the name of a user brings no script into a page', async () => {
  const { data } = await signedInService();
  Object.assign(data.users[0] ?? {}, { username: '<img src=x onerror=alert(1)>' });
  const page = await (await fetch(`${location.origin}/feedback`)).text();
  expect(page).toContain('当前用户：&#60;img');
  expect(page).not.toContain('<img');
});

test('no body that makes no sense is answered with a failure of the service', async () => {
  const { server, data } = await signedInService();
  const projectId = data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  const documentId = documentsOf(data, projectId).find(({ model }) => model)?.id ?? '';
  await fetch(`${location.origin}/prod/versionNodes/${documentId}`);
  const version = data.versions.get(documentId)?.at(-1)?.id ?? '';
  const known = { projectId, documentId, versionId: version, curDocumentId: documentId, fromNodeId: version };
  const others =
    'nodeInfo paramsJson matrixElements zoom thumbnail username password symbol answerList taskId';
  const names = [...others.split(' '), 'projectName', 'theme', 'lengthUnit', 'checkMode', 'fileName', 'type'];
  const withAll = (value: unknown) => ({ ...Object.fromEntries(names.map(name => [name, value])), ...known });
  const formOf = (value: string | Blob) => {
    const form = new FormData();
    for (const [name, field] of Object.entries(withAll(value))) form.set(name, field as string);
    return form;
  };
  const json = (value: unknown) => new Blob([JSON.stringify(value)], { type: 'application/json' });
  const bodies = [
    ...[[], 5, withAll(5), withAll({}), withAll('constructor')].map(json),
    new Blob(['{'], { type: 'application/json' }),
    new Blob(['--x'], { type: 'multipart/form-data; boundary=x' }),
    ...['{', '{"VersionName":{}}', 'constructor', new Blob(['x'])].map(formOf),
  ];
  const failures = [];
  for (const { method, pattern } of server.paths) {
    if (method !== 'POST') continue;
    const path = pattern.source
      .slice(1, -1)
      .replace(/\(\?<(\w+)>[^)]*\)/g, (_, name) => (name === 'project' ? projectId : '0'));
    for (const body of bodies) {
      const { status } = await fetch(location.origin + path, { method, body });
      if (status >= 500) failures.push(`${path} ${status}`);
    }
  }
  expect(failures).toEqual([]);
});

test.each([
  ['account/login', '{"username":["demo"]}', 400, '请求格式有误'],
  ['setNickName', 'x'.repeat(5_000_000), 413, '内容过大'],
])('%s refuses in words what it can make nothing of', async (path, body, code, message) => {
  await signedInService();
  const reply = await fetch(`${location.origin}/prod/${path}`, { method: 'POST', body });
  expect([reply.status, await reply.json()]).toEqual([code, { code, message, data: null }]);
});

test('a stranger reads at once that he has to sign in, whatever he is about to send', async () => {
  const { server } = await signedInService();
  const { port } = server.http.address() as { port: number };
  const headers = { 'Content-Type': 'multipart/form-data; boundary=x', 'Content-Length': 1e9 };
  const call = request({
    port,
    path: '/prod/importPdfAsProject',
    method: 'POST',
    host: '127.0.0.1',
    headers,
  });
  call.write('--x');
  const [answer] = await once(call, 'response');
  expect(String((await once(answer, 'data'))[0])).toContain('请先登录');
  call.destroy();
});

test('whoever tries many passwords of a user keeps neither him nor others waiting', async () => {
  await startService();
  const signIn = async ({ username, password }: typeof demoAccount) => {
    const body = JSON.stringify({ username, encryptPassword: encipher(password) });
    const reply = await fetch(`${location.origin}/prod/account/login`, { method: 'POST', body });
    return (await reply.json()).code;
  };
  let refused = 0;
  const wrong = Array.from({ length: 60 }, async () => {
    if ((await signIn({ ...demoAccount, password: 'wrong' })) === 400) refused += 1;
  });
  expect(await Promise.all([colleagueAccount, demoAccount].map(signIn))).toEqual([200, 200]);
  expect(refused).toBeLessThan(30);
  await Promise.all(wrong);
  expect(refused).toBe(60);
});
