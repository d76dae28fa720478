// Lets modules of the app run in Node as in a page: their requests reach the local service, and fetch keeps cookies.
import { onTestFinished } from 'vitest';
import { WebSocket } from 'ws';
import { createService, demoAccount, type Service } from './main.ts';

// The system gives higher ports to outgoing connections, so these are free.
const port = 20_000 + (process.pid % 12_000);
const address = `http://127.0.0.1:${port}`;
let cookie = '';

const plainFetch = globalThis.fetch;
globalThis.navigator ??= { userAgent: 'Node.js' } as Navigator;
globalThis.location ??= new URL(address) as unknown as Location;
globalThis.fetch = async (input, init) => {
  const headers = new Headers(init?.headers);
  if (cookie && !headers.has('Cookie')) headers.set('Cookie', cookie);
  const reply = await plainFetch(input, { ...init, headers });
  const given = reply.headers.getSetCookie()[0];
  if (given) cookie = given.split(';')[0] ?? '';
  return reply;
};

// Node's oldest supported version has no WebSocket, and a page's socket sends the session cookie along.
globalThis.WebSocket = class extends WebSocket {
  constructor(url: string, protocols?: string[]) {
    super(url, protocols, { headers: { Cookie: cookie } });
    // A page hears of a refused socket only by its close event. Here the unhandled error would end the test run.
    this.on('error', () => {});
  }
} as unknown as typeof globalThis.WebSocket;

/** A fresh service for one test, with nobody signed in. */
export async function startService(): Promise<Service> {
  cookie = '';
  const service = createService();
  // Connections kept for later would break when the next test's service takes the port.
  service.server.http.maxRequestsPerSocket = 1;
  await service.server.listen(port);
  onTestFinished(async () => {
    await service.server.close();
    // When a request was given up or its answer isn't read, Node opens an idle connection in its place. Until it hears that
    // this one has ended, it would send the next test's first request by it.
    for (let turn = 0; turn < 10; turn += 1) await new Promise(setImmediate);
  });
  return service;
}

/** A fresh service in which the demo user is signed in. */
export async function signedInService(): Promise<Service> {
  const service = await startService();
  service.data.sessions.set('unit', demoAccount.id);
  cookie = 'session=unit';
  return service;
}
