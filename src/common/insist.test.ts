import { expect, it } from 'vitest';
import { signedInService } from '../../service/testing.ts';
import { httpClient } from './httpClient.ts';

it('asks anew what stays without an answer', async () => {
  const { server } = await signedInService();
  server.faults.push({ path: '/checkPermission', delay: 60_000, times: 1 });
  expect(await httpClient.insist('/checkPermission/1')).toEqual([]);
});

it('takes the answer of a service that needs longer than anybody waits for it', async () => {
  const { server } = await signedInService();
  server.faults.push({ path: '/checkPermission', delay: 4000 });
  const began = Date.now();
  expect(await httpClient.insist('/checkPermission/1')).toEqual([]);
  expect(Date.now() - began).toBeLessThan(6000);
  expect(server.log).toHaveLength(2);
});
