import { expect, test } from 'vitest';
import { startService } from '../../service/testing.ts';
import { httpClient } from './httpClient.ts';

test('an envelope counts whatever its HTTP status; a cut connection fails', async () => {
  const { server } = await startService();
  server.faults.push({ path: '/info', reply: Response.json({ code: 500 }, { status: 500 }), times: 1 });
  expect(await httpClient.get('/account/info')).toEqual({ code: 500 });
  server.faults.push({ path: '/info', cut: true });
  await expect(httpClient.get('/account/info')).rejects.toThrow();
});
