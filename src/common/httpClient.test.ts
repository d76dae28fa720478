import { expect, test, vi } from 'vitest';
import { signedInService, startService } from '../../service/testing.ts';
import { until } from '../../service/until.ts';
import { eventBus } from './eventBus.ts';
import { formOf, guardSession, httpClient, OutcomeUnknown, SessionEnded } from './httpClient.ts';
import { failingAs } from './notice.ts';
import { userSession } from './userSession.ts';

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
    server.on('GET /prod/silence', 'none', () => new Promise(() => {}));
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

test('a change may take minutes, and one whose answer is lost counts as neither made nor failed', async () => {
  const { server } = await startService();
  server.on('POST /prod/copy', 'none', () => new Promise(() => {}));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const reread = vi.fn();
  const endListening = eventBus.on('loadAnew', reread);
  // Dialogs recognise the lost answer, whatever they call their failures.
  const answer = failingAs('复制失败', httpClient.change('/copy', {})).catch((error: unknown) => error);
  await until(() => expect(server.log).toHaveLength(1));
  vi.advanceTimersByTime(299_000);
  await new Promise(setImmediate);
  expect(reread).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(await answer).toBeInstanceOf(OutcomeUnknown);
  expect(reread).toHaveBeenCalledOnce();
  // Nothing goes out before somebody has said whose session it is.
  guardSession(undefined, () => Promise.reject(new Error('no answer')));
  await expect(httpClient.change('/copy', {})).rejects.not.toBeInstanceOf(OutcomeUnknown);
  guardSession();
  endListening();
  vi.useRealTimers();
});

test('what the service tells a user who has signed out reaches nobody, and nothing more is sent for him', async () => {
  const { server } = await signedInService();
  const reread = vi.fn();
  const endListening = eventBus.on('loadAnew', reread);
  const path = '/setNickName';
  const change = () => httpClient.change(path, formOf({ nickname: '王工' }));
  for (const fault of [{}, { reply: { code: 403, message: '没有权限' } }, { cut: true }]) {
    server.log.length = 0;
    server.faults = [{ path, delay: 50, ...fault }];
    const answer = change();
    await until(() => expect(server.log).toHaveLength(1));
    userSession.end();
    await expect(answer).rejects.toBeInstanceOf(SessionEnded);
  }
  expect(reread).not.toHaveBeenCalled();
  endListening();

  // The next user's session lives, so the refused change would be made in his name.
  server.log.length = 0;
  server.faults = [{ path, reply: { code: 401 } }];
  guardSession(() => async () => {
    userSession.end();
    return true;
  });
  await expect(change()).rejects.toBeInstanceOf(SessionEnded);
  expect(server.log).toHaveLength(1);
  guardSession();
});
