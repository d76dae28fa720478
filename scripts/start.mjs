// `npm start [port] [folder]`: the local service and the app on one address, in one process. The folder keeps the work.
import { resolve, sep } from 'node:path';
import './packages.mjs';

const { createServer, runnerImport } = await import('vite');

const folder = resolve(process.argv[3] ?? 'data');
const { module: service } = await runnerImport('./service/main.ts', { logLevel: 'error' });
const data = await service.openFolder(folder).catch(error => {
  console.error(error.message);
  process.exit(1);
});
const { server } = service.createService(data);
const vite = await createServer({
  appType: 'spa',
  server: {
    middlewareMode: true,
    ws: { server: server.http },
    // The page gets its own code and packages, and nothing else of the project's folder.
    fs: { strict: 'extended', allow: ['index.html', 'src', 'node_modules'] },
    watch: { ignored: path => (resolve(path) + sep).startsWith(folder + sep) },
  },
});
server.next = vite.middlewares;
// Only now: a page that comes back after a restart would find nothing before.
const address = await listen(Number(process.argv[2] ?? 5173));

const { demoAccount: own, colleagueAccount: other } = service;
// The browser keeps the cookies of two names apart, so two users can be signed in side by side.
const elsewhere = address.replace('127.0.0.1', 'localhost');
console.log(`
  Volmera   ${address}/phone
  Account   ${own.username} / ${own.password}
  SMS code  ${service.smsCode}

  For a second person on the same projects: ${elsewhere}/phone as ${other.username} / ${other.password}
  Your work is kept in ${folder}. Without it the service begins anew with the samples.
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
