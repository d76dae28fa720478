// The service is stopped at any moment while somebody works, and still has all that it had confirmed.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { Client } from '@stomp/stompjs';
import { expect, it, onTestFinished } from 'vitest';
import { WebSocket } from 'ws';
import { demoAccount } from '../main.ts';
import { PartDocument } from '../model/part/PartDocument.ts';
import { flange } from '../model/samples/flange.ts';
import { at, command } from '../model/sketching/testClient.ts';
import type { State } from '../model/state/state.ts';
import { encipher } from '../passwords.ts';
import type { Comment, Project, ProjectDocument } from '../records.ts';
import { DocumentMemory } from './DocumentMemory.ts';

/** `STOPS=20 npm run unit stops` tries it longer. */
const stops = Number(process.env.STOPS ?? 3);

const program = `
  import { runnerImport } from 'vite';
  const { module } = await runnerImport('./service/main.ts', { logLevel: 'error' });
  const data = await module.openFolder(process.argv[1]);
  console.log(await module.createService(data).server.listen());
`;

async function start(folder: string) {
  const options = ['--input-type=module', '-e', program, folder];
  const child = spawn(process.execPath, options, { stdio: ['ignore', 'pipe', 'inherit'] });
  onTestFinished(() => void child.kill('SIGKILL'));
  const [address] = await once(child.stdout, 'data');
  return { child, address: String(address).trim() };
}

/** Gives a function that sends something to the hub and waits for the answer. It fails when the service stops. */
async function enter(address: string, cookie: string) {
  const socket = new WebSocket(`${address.replace('http', 'ws')}/prodsoc/workspaceHub`, {
    headers: { Cookie: cookie },
  });
  const client = new Client({ webSocketFactory: () => socket, forceBinaryWSFrames: true, reconnectDelay: 0 });
  const stopped = once(socket, 'close').then(() => Promise.reject(new Error('stopped')));
  const answers = (listen: (done: () => void) => void) => Promise.race([new Promise<void>(listen), stopped]);
  await answers(done => {
    client.onConnect = done;
    client.activate();
  });
  return (destination: string, topic: string, headers: Record<string, string>, body = '') =>
    answers(done => {
      const { unsubscribe } = client.subscribe(topic, () => {
        unsubscribe();
        done();
      });
      client.publish({ destination, headers, body });
    });
}

/** Does something again and again until the service stops. */
async function repeat(work: (turn: number) => Promise<unknown>): Promise<void> {
  try {
    for (let turn = 0; ; turn += 1) await work(turn);
  } catch {}
}

it(`has all that it had confirmed after ${stops} stops at any moment`, {
  timeout: 60_000 * stops,
}, async () => {
  const folder = mkdtempSync(join(tmpdir(), 'stops-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  let { child, address } = await start(folder);
  let Cookie = '';
  const ask = (path: string, body?: FormData | string) =>
    fetch(`${address}/prod/${path}`, { headers: { Cookie }, ...(body && { method: 'POST', body }) });
  const get = async <Reply>(path: string, body?: string): Promise<Reply> => (await ask(path, body)).json();

  const account = { username: demoAccount.username, password: encipher(demoAccount.password) };
  const signedIn = await ask('account/login', JSON.stringify(account));
  Cookie = signedIn.headers.getSetCookie()[0]?.split(';')[0] ?? '';
  const [project] = await get<Project[]>('myprojects/0?pageNum=0&pageSize=1', '{}');
  const projectId = project?.id ?? '';
  const documents = () => get<ProjectDocument[]>(`documents/${projectId}`);
  const documentId =
    (await documents()).find(({ documentName }) => documentName.startsWith('法兰盘'))?.id ?? '';
  const headers = { projectId, documentId };
  const part = () =>
    new PartDocument(flange, new DocumentMemory<State>(join(folder, `documents/${documentId}.log`)));
  const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: part().idOf('XY') };

  const confirmed = { curves: 0, comments: [] as string[], files: [] as string[] };

  const enterDocument = async () => {
    const send = await enter(address, Cookie);
    const run = (...list: object[]) =>
      send('/executeCommands', '/user/commandResult', headers, JSON.stringify(list));
    return { send, run };
  };
  const work = async (round: number) => {
    const { send, run } = await enterDocument();
    await run(command('setWorkPlane', plane), command('newSketch'));
    await Promise.all([
      repeat(async turn => {
        await run(command('createCircle', { CenterPnt: at(turn * 9, 0), CirclePnt: at(turn * 9 + 4, 0) }));
        confirmed.curves += 1;
      }),
      repeat(async turn => {
        const text = `${round}/${turn}`;
        await send('/createComment', '/user/createComment', { ...headers, text });
        confirmed.comments.push(text);
      }),
      repeat(async turn => {
        const form = new FormData();
        const fields = { projectId, folderCode: '0', fileName: `${round}-${turn}.prt` };
        for (const [name, value] of Object.entries(fields)) form.set(name, value);
        form.set('file', new Blob(['x']), fields.fileName);
        const { code } = await (await ask('importModelForProject', form)).json();
        if (code === 200) confirmed.files.push(fields.fileName);
      }),
    ]);
  };

  for (let round = 0; round < stops; round += 1) {
    const working = work(round).catch(() => {});
    await wait(500 + Math.random() * 1500);
    child.kill('SIGKILL');
    await working;
    ({ child, address } = await start(folder));
    const comments = (await get<Comment[]>(`getAllComments/${projectId}`)).map(({ text }) => text);
    const names = (await documents()).map(({ documentName }) => documentName);
    // Whoever opens the part next finds the sketch closed.
    await (await enterDocument()).run(command('rollForward'));
    const curves = part().state.features.flatMap(({ sketch }) => sketch?.curves ?? []);
    expect(comments).toEqual(expect.arrayContaining(confirmed.comments));
    expect(names).toEqual(expect.arrayContaining(confirmed.files));
    expect(curves.length).toBeGreaterThanOrEqual(confirmed.curves);
  }
  expect(Math.min(confirmed.curves, confirmed.comments.length, confirmed.files.length)).toBeGreaterThan(0);
});
