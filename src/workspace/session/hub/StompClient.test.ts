import { expect, it, onTestFinished, vi } from 'vitest';
import { WebSocketServer } from 'ws';
import { startService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { ws_baseURL } from '../../../common/settings.ts';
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
  const lost = vi.fn();
  const client = new StompClient(`${ws_baseURL}/workspaceHub`, lost);
  onTestFinished(() => client.disconnect());
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  await new Promise<void>(resolve => client.connect(resolve));
  return { client, lost, say, frames };
}

it('gives up on a peer that has fallen silent, later where a large model may be on its way', async () => {
  const { client, lost, say } = await connect('10000,0');
  vi.advanceTimersByTime(30_000);
  const heard = new Promise<void>(resolve => client.subscribe('/topic', () => resolve()));
  say('MESSAGE\nsubscription:sub-1\n\n\0');
  await heard;
  vi.advanceTimersByTime(30_000);
  client.awaitModel();
  vi.advanceTimersByTime(120_000);
  expect(lost).not.toHaveBeenCalled();
  client.stopAwaitingModel();
  vi.advanceTimersByTime(10_000);
  expect(lost).toHaveBeenCalledExactlyOnceWith('silence');
});

it('gives up on a model that never comes, though the peer goes on beating', async () => {
  const { client, lost, say } = await connect('10000,0');
  client.awaitModel();
  for (let beat = 0; beat < 12; beat += 1) {
    expect(lost).not.toHaveBeenCalled();
    vi.advanceTimersByTime(9_000);
    const heard = new Promise<void>(resolve => client.subscribe('/topic', () => resolve()));
    say(`\nMESSAGE\nsubscription:sub-${beat + 1}\n\n\0`);
    await heard;
    vi.advanceTimersByTime(1_000);
  }
  expect(lost).toHaveBeenCalledExactlyOnceWith('no model');
});

it('shows a peer that it is there as often as the peer wants, however seldom that one speaks', async () => {
  const { lost, frames } = await connect('60000,10000');
  frames.length = 0;
  vi.advanceTimersByTime(30_000);
  await until(() => expect(frames).toEqual(['\n', '\n', '\n']));
  expect(lost).not.toHaveBeenCalled();
});
