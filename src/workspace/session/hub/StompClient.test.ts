import { expect, it, onTestFinished, vi } from 'vitest';
import { WebSocketServer } from 'ws';
import { startService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { ws_baseURL } from '../../../settings.ts';
import { StompClient } from './StompClient.ts';

/** A peer that greets the client and then sends only what the test tells it to. */
async function connect(heartBeat: string) {
  const { server } = await startService();
  const peers = new WebSocketServer({ noServer: true });
  server.http.removeAllListeners('upgrade');
  const frames: string[] = [];
  const say = (text: string) => {
    for (const peer of peers.clients) peer.send(text);
  };
  server.http.on('upgrade', (request, socket, head) =>
    peers.handleUpgrade(request, socket, head, peer => {
      peer.on('message', frame => frames.push(String(frame)));
      peer.once('message', () => say(`CONNECTED\nversion:1.2\nheart-beat:${heartBeat}\n\n\0`));
    }),
  );
  const owner = { lost: vi.fn(), silent: vi.fn() };
  const client = new StompClient(`${ws_baseURL}/workspaceHub`, owner);
  onTestFinished(() => client.disconnect());
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await new Promise<void>(resolve => client.connect(resolve));
  return { client, ...owner, say, frames };
}

it('counts the beats that a silent peer owes, and still takes in what comes after minutes', async () => {
  const { client, lost, silent, say } = await connect('10000,0');
  const heard = new Promise<void>(resolve => client.subscribe('/topic', () => resolve()));
  vi.advanceTimersByTime(300_000);
  expect(silent).toHaveBeenLastCalledWith(30);
  say('MESSAGE\nsubscription:sub-1\n\n\0');
  await heard;
  expect(silent).toHaveBeenLastCalledWith(0);
  vi.advanceTimersByTime(10_000);
  expect(silent).toHaveBeenLastCalledWith(1);
  expect(lost).not.toHaveBeenCalled();
});

it('tells soon that a peer doesn’t answer a knock, and nothing where it does', async () => {
  const { client, silent, say } = await connect('0,0');
  const heard = new Promise<void>(resolve => client.subscribe('/topic', () => resolve()));
  client.knock('/anybody', 5000);
  say('MESSAGE\nsubscription:sub-1\n\n\0');
  await heard;
  vi.advanceTimersByTime(5000);
  expect(silent).not.toHaveBeenCalled();
  client.knock('/anybody', 5000);
  vi.advanceTimersByTime(5000);
  expect(silent).toHaveBeenLastCalledWith(Number.POSITIVE_INFINITY);
});

it('shows a peer that it is there as often as the peer wants, however seldom that one speaks', async () => {
  const { lost, frames } = await connect('60000,10000');
  frames.length = 0;
  vi.advanceTimersByTime(30_000);
  await until(() => expect(frames).toEqual(['\n', '\n', '\n']));
  expect(lost).not.toHaveBeenCalled();
});
