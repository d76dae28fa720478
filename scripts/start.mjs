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

const { username, password } = service.demoAccount;
console.log(
  `\n  Volmera   ${address}/phone\n  Account   ${username} / ${password}\n  SMS code  ${service.smsCode}\n\n  Ctrl-C ends it.\n`,
);

async function listen(port) {
  try {
    return await server.listen(port);
  } catch (error) {
    if (error.code !== 'EADDRINUSE') throw error;
    console.log(`Port ${port} is taken, trying ${port + 1}.`);
    return listen(port + 1);
  }
}
