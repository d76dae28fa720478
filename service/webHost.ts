// The service's web host: what the app asks there before anybody has signed in.
import { readFile } from 'node:fs/promises';
import type { LocalServer } from './server.ts';

export function webHostPaths(server: LocalServer): void {
  // The app in a frame of a phone's or a tablet's size.
  server.on('GET /phone', async () => {
    const headers = { 'Content-Type': 'text/html' };
    return new Response(await readFile('service/phone.html'), { headers });
  });
  server.on('GET /appversion/getDataMode', () => ({ dataMode: 1 }));
}
