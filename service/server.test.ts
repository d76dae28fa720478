import { once } from 'node:events';
import { request } from 'node:http';
import { connect } from 'node:net';
import { expect, test, vi } from 'vitest';
import { documentsOf } from './documents.ts';
import { signedInService } from './testing.ts';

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

test.each([
  ['newfolder', 'folderName'],
  ['renamefolder', 'newName'],
  ['renameproject', 'newName'],
  ['createDocument', 'docName'],
  ['document/rename', 'documentName'],
  ['setNickName', 'nickname'],
])('%s takes no name of blanks', async (path, field) => {
  const { data } = await signedInService();
  const isOwn = ({ ownerId }: { ownerId: string }) => ownerId === '1';
  const item = (path === 'renamefolder' ? data.folders : data.projects).find(isOwn);
  const body = new FormData();
  body.set('id', item?.id ?? '');
  body.set('documentId', documentsOf(data, item?.id ?? '')[0]?.id ?? '');
  body.set(field, '  ');
  const reply = await fetch(`${location.origin}/prod/${path}`, { method: 'POST', body });
  expect(await reply.json()).toMatchObject({ code: 400, message: expect.stringContaining('不能为空') });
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
