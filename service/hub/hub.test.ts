import { type AddressInfo, connect, createServer } from 'node:net';
import { pipeline } from 'node:stream/promises';
import { setTimeout as pass } from 'node:timers/promises';
import { Client, type IMessage } from '@stomp/stompjs';
import { expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { newDocument } from '../documents.ts';
import { colleagueAccount, demoAccount, type Service } from '../main.ts';
import { at, command } from '../model/sketching/testClient.ts';
import { addProject, newProject } from '../projects.ts';
import { share } from '../sharing.ts';
import { startService } from '../testing.ts';
import { until } from '../until.ts';

const project = 'p';

/** Both users may write in one project with one document. */
async function sharedService(): Promise<Service> {
  const service = await startService();
  const { data } = service;
  const [lin] = data.users;
  if (!lin) throw new Error('nobody');
  const shared = { ...newProject(lin, { projectName: 'p' }), id: project };
  const document = { documentName: 'd', documentType: 'PartDocument', id: 'd' };
  addProject(data, shared, [newDocument(project, document)]);
  share(data, shared, colleagueAccount, { permission: 'Write', accessRights: ['Comment'] });
  return service;
}

/** One user's open workspace. It notes what it hears. */
async function join({ data }: Service, { id: userId }: typeof demoAccount, host = location.host) {
  data.sessions.set(userId, userId);
  const headers = { Cookie: `session=${userId}` };
  const socket = new WebSocket(`ws://${host}/prodsoc/workspaceHub`, { headers });
  const client = new Client({
    webSocketFactory: () => socket,
    forceBinaryWSFrames: true,
    reconnectDelay: 0,
    // A paused socket would still send beats.
    heartbeatOutgoing: 0,
  });
  await new Promise<void>(resolve => {
    client.onConnect = () => resolve();
    client.activate();
  });
  onTestFinished(() => client.deactivate({ force: true }));
  const heard: [topic: string, body: unknown, mode?: string][] = [];
  const note = ({ headers: { destination = '', mode }, body }: IMessage) => {
    const content = body.startsWith('{') || body.startsWith('[') ? JSON.parse(body) : body;
    heard.push(mode ? [destination, content, mode] : [destination, content]);
  };
  const send = (destination: string, told: Record<string, string> = {}, body = '') =>
    client.publish({ destination, headers: told, body });
  /** Frames are read in order, so the topics are followed once the session's id has come. */
  const listen = async (...topics: string[]) => {
    for (const topic of topics) client.subscribe(topic, note);
    const id = new Promise<string>(resolve => {
      const session = client.subscribe('/user/session', ({ body }) => {
        session.unsubscribe();
        resolve(body);
      });
    });
    send('/getSession');
    return id;
  };
  const id = await listen(`/addCoeditor/${project}`, '/user/getCoeditors', `/removeCoeditor/${project}`);
  send('/connectProject', { projectId: project, documentId: 'd' });
  return { id, heard, listen, send, socket, leave: () => client.deactivate({ force: true }) };
}

/** The service's address by a line that takes 30 kB in a second. */
async function slowLine(): Promise<string> {
  async function* trickle(stream: AsyncIterable<Buffer>) {
    for await (const bytes of stream)
      for (let start = 0; start < bytes.length; start += 3000) {
        yield bytes.subarray(start, start + 3000);
        await pass(100);
      }
  }
  const line = createServer(phone => {
    const hub = connect(Number(location.port));
    // It breaks when the test ends.
    for (const way of [pipeline(phone, hub), pipeline(hub, trickle, phone)]) way.catch(() => {});
  });
  await new Promise<void>(resolve => line.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void line.close());
  return `127.0.0.1:${(line.address() as AddressInfo).port}`;
}

it('tells everybody who comes, what he does, and that he goes', async () => {
  const service = await sharedService();
  const lin = await join(service, demoAccount);
  const zhou = await join(service, colleagueAccount);
  const [linRow, zhouRow] = [
    { connectionId: lin.id, name: '林工', documentId: 'd' },
    { connectionId: zhou.id, name: '周敏', documentId: 'd' },
  ];
  const from = { user: '周敏', connectionId: zhou.id };
  const place = { documentId: 'd', mvId: 'v' };
  await lin.listen(
    `/syncCommand/d/v/${lin.id}`,
    `/syncDeleteDocument/${project}/${lin.id}`,
    '/user/startFollowing',
  );
  await lin.listen(`/user/stopFollowing/${zhou.id}`);
  await zhou.listen('/user/startFollowingAck', `/syncMovement/${lin.id}`, `/syncCommand/d/v/${zhou.id}`);
  await until(() => expect(lin.heard).toHaveLength(3));

  zhou.send('/syncCreatingCommand', { ...place, syncOpType: 'START' }, 'CmdMoveFace');
  zhou.send('/syncDeleteDocument', { projectId: project, documentIds: '["a","b"]' });
  zhou.send('/startFollowing', { username: '林工' }, lin.id);
  await until(() => expect(lin.heard).toHaveLength(6));
  lin.send('/startFollowingAck', { followable: 'true' }, zhou.id);
  lin.send('/syncMovement', { zoom: '2' }, lin.id);
  await until(() => expect(zhou.heard).toHaveLength(4));
  zhou.send('/stopFollowing', { username: '林工' }, lin.id);
  await zhou.leave();

  await until(() => expect(lin.heard).toHaveLength(8));
  expect(lin.heard).toEqual([
    ['/user/getCoeditors', []],
    [`/addCoeditor/${project}`, linRow],
    [`/addCoeditor/${project}`, zhouRow],
    [`/syncCommand/d/v/${lin.id}`, { ...place, ...from, syncOpType: 'START', cmdMode: 'CmdMoveFace' }],
    [`/syncDeleteDocument/${project}/${lin.id}`, { ...from, projectId: project, documentIds: ['a', 'b'] }],
    ['/user/startFollowing', zhou.id],
    [`/user/stopFollowing/${zhou.id}`, zhou.id],
    [`/removeCoeditor/${project}`, zhou.id],
  ]);
  expect(zhou.heard).toEqual([
    ['/user/getCoeditors', [linRow]],
    [`/addCoeditor/${project}`, zhouRow],
    ['/user/startFollowingAck', { followable: 'true' }],
    [`/syncMovement/${lin.id}`, { zoom: '2' }],
  ]);
});

it('passes comments on to all, the author too, and lets nobody delete those of others', async () => {
  const service = await sharedService();
  const lin = await join(service, demoAccount);
  const zhou = await join(service, colleagueAccount);
  await until(() => expect([lin.heard.length, zhou.heard.length]).toEqual([3, 2]));
  for (const { listen, heard } of [lin, zhou]) {
    heard.length = 0;
    await listen(`/syncComment/${project}`);
  }
  const about = { projectId: project };
  lin.send('/createComment', { ...about, documentId: 'd', text: '第一行\n第二行: 完', elementTopoId: '' });
  const { id: commentId } = await until(() => {
    expect(zhou.heard).toHaveLength(1);
    return zhou.heard[0]?.[1] as { id: string };
  });
  zhou.send('/deleteComment', { ...about, commentId });
  zhou.send('/createReply', { ...about, commentId, text: '好' });
  zhou.send('/resolveComment', { ...about, commentId });
  await until(() => expect(lin.heard).toHaveLength(3));
  lin.send('/deleteComment', { ...about, commentId });
  await until(() => expect(zhou.heard).toHaveLength(4));

  expect(zhou.heard).toEqual(lin.heard);
  expect(zhou.heard.map(([, , mode]) => mode)).toEqual(['add', 'addReply', 'update', 'delete']);
  expect(zhou.heard[2]?.[1]).toMatchObject({
    text: '第一行\n第二行: 完',
    replies: [{ text: '好', userName: '周敏' }],
    resolvedUserName: '周敏',
  });
  expect(service.data.comments.get(project)).toEqual([]);
});

it('gives back the sketch of a dead line before its owner is connected anew, and leaves it to a device that lives', async () => {
  const service = await sharedService();
  const [phone, tablet, slow, zhou] = [
    await join(service, demoAccount),
    await join(service, demoAccount),
    await join(service, demoAccount, await slowLine()),
    await join(service, colleagueAccount),
  ];
  const place = { projectId: project, documentId: 'd' };
  const changes = `/syncCommands/v/d/${zhou.id}`;
  await zhou.listen(changes);
  for (const { id, listen, send, heard } of [phone, tablet, slow]) {
    await listen(`/loadDocument/d/v/${id}`, '/user/commandResult');
    send('/loadDocument', { ...place, nodeId: 'v' });
    const sketch = [
      command('setWorkPlane', { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: 1 }),
      command('newSketch'),
      command('createCircle', { CenterPnt: at(0, 0), CirclePnt: at(5, 0) }),
    ];
    send('/executeCommands', place, JSON.stringify(sketch));
    await until(() => expect(heard.map(([topic]) => topic)).toContain('/user/commandResult'));
  }
  // It neither closes nor answers.
  phone.socket.pause();
  // Only what is under way tells a slow line from a dead one.
  service.server.faults.push({ path: '/loadDocument', reply: ' '.repeat(150_000), times: 2 });
  for (const { send } of [phone, slow]) send('/loadDocument', { ...place, nodeId: 'v' });
  await until(() => expect(service.server.faults[0]?.times).toBe(0));
  zhou.heard.length = 0;
  await join(service, demoAccount);
  expect(zhou.heard.map(([topic]) => topic)).toEqual([`/removeCoeditor/${project}`, changes]);
  const isGone = ({ id }: typeof phone) => zhou.heard.some(([, told]) => told === id);
  expect([phone, tablet, slow].map(isGone)).toEqual([true, false, false]);
});

it('asks a phone for no answer to each short message, of which there are 60 a second while somebody turns the model', async () => {
  const service = await sharedService();
  const [lin, zhou] = [await join(service, demoAccount), await join(service, colleagueAccount)];
  const topic = `/syncMovement/${lin.id}`;
  await zhou.listen(topic);
  const ping = vi.fn();
  zhou.socket.on('ping', ping);
  for (let move = 0; move < 60; move += 1) lin.send('/syncMovement', { zoom: '1' }, lin.id);
  await until(() => expect(zhou.heard.filter(([heard]) => heard === topic)).toHaveLength(60));
  expect(ping.mock.calls.length).toBeLessThan(5);
});

it('ends a session after five minutes of silence, and none that lives', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const service = await sharedService();
  const [lin, zhou] = [await join(service, demoAccount), await join(service, colleagueAccount)];
  await until(() => expect(zhou.heard).toHaveLength(2));
  lin.socket.pause();
  const pass = async (minutes: number) => {
    for (let beat = 0; beat < minutes * 6; beat += 1) {
      vi.advanceTimersByTime(10_000);
      await new Promise(resolve => setTimeout(resolve, 10));
    }
  };
  await pass(4.5);
  expect(zhou.heard).toHaveLength(2);
  await pass(1);
  await until(() => expect(zhou.heard[2]).toEqual([`/removeCoeditor/${project}`, lin.id]));
  expect(zhou.socket.readyState).toBe(zhou.socket.OPEN);
});
