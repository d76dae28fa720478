// Where the thread that makes a drawing begins. Node needs Vite to run the service's TypeScript.
import { fileURLToPath } from 'node:url';
import { parentPort, workerData } from 'node:worker_threads';
import { runnerImport } from 'vite';

const path = fileURLToPath(new URL('./drawing.ts', import.meta.url));
const { module } = await runnerImport(path, { configFile: false, logLevel: 'error' });
parentPort.postMessage(await module.drawing(workerData));
