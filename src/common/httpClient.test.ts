import { expect, test, vi } from 'vitest';
import { startService } from '../../service/testing.ts';
import { until } from '../../service/until.ts';
import { httpClient } from './httpClient.ts';

test('an envelope counts whatever its HTTP status; a cut connection fails', async () => {
  const { server } = await startService();
  server.faults.push({ path: '/info', reply: Response.json({ code: 500 }, { status: 500 }), times: 1 });
  expect(await httpClient.get('/account/info')).toEqual({ code: 500 });
  server.faults.push({ path: '/info', cut: true });
  await expect(httpClient.get('/account/info')).rejects.toThrow();
});

test('a request that is never answered fails after half a minute and is broken off', async () => {
  const { server } = await startService();
  const closed = new Promise(resolve => {
    server.on('GET /prod/silence', () => new Promise(() => {}));
    server.http.once('connection', socket => socket.once('close', resolve));
  });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const answer = expect(httpClient.get('/silence')).rejects.toThrow('no answer');
  await until(() => expect(server.log).toHaveLength(1));
  vi.advanceTimersByTime(30_000);
  await answer;
  await closed;
  vi.useRealTimers();
});
