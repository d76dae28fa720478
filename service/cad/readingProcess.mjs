// Where the process that reads a CAD file begins. Node needs Vite to run the service's TypeScript.
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

const path = fileURLToPath(new URL('./reading.ts', import.meta.url));
const { module } = await runnerImport(path, { configFile: false, logLevel: 'error' });
const send = message => process.send(message);
process.once('message', order => module.answer(order, send).then(send));
