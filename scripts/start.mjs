// `npm start [port]`: the local service and the app on one address, in one process.
import { installPackages } from './packages.mjs';

process.chdir(new URL('..', import.meta.url).pathname);
installPackages();
const { createServer, runnerImport } = await import('vite');

const { module: service } = await runnerImport('./service/main.ts', { logLevel: 'error' });
const { server } = service.createService();
const address = await listen(Number(process.argv[2] ?? 5173));

const vite = await createServer({
  appType: 'spa',
  server: { middlewareMode: true, ws: { server: server.http } },
});
server.next = vite.middlewares;

const { demoAccount: own, colleagueAccount: other } = service;
// The browser keeps the cookies of two names apart, so two users can be signed in side by side.
const elsewhere = address.replace('127.0.0.1', 'localhost');
console.log(`
  Volmera   ${address}/phone
  Account   ${own.username} / ${own.password}
  SMS code  ${service.smsCode}

  For a second person on the same projects: ${elsewhere}/phone as ${other.username} / ${other.password}
  Ctrl-C ends it.
`);

async function listen(port) {
  try {
    return await server.listen(port);
  } catch (error) {
    if (error.code !== 'EADDRINUSE') throw error;
    console.log(`Port ${port} is taken, trying ${port + 1}.`);
    return listen(port + 1);
  }
}
