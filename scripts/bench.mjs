// Prints one line a figure from every *.bench.ts; `npm run bench NAME` runs those whose path holds NAME.
// Each file gets a process of its own, so that one's garbage doesn't slow the next. It judges nothing.
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { runnerImport } from 'vite';

const [, script, wanted = '', child] = process.argv;
if (child) {
  const { module } = await runnerImport(`./${wanted}`, { logLevel: 'error' });
  for (const { name, figure, limit } of await module.default())
    console.log(`${name.padEnd(72)} ${figure.toFixed(2).padStart(8)}  limit ${limit}`);
  process.exit();
}
const files = ['src', 'service', 'e2e'].flatMap(room =>
  readdirSync(room, { recursive: true }).map(path => `${room}/${path}`),
);
// A heap that was just swept shrinks and has to grow again, which a running app's doesn't.
const heap = ['--expose-gc', '--max-old-space-size=8192', '--min-semi-space-size=16'];
for (const file of files.filter(path => path.endsWith('.bench.ts') && path.includes(wanted)))
  spawnSync(process.execPath, [...heap, script, file, 'child'], { stdio: 'inherit' });
