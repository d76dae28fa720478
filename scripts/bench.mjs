// Prints the figures of every *.bench.ts, one in a line; `npm run bench NAME` runs those whose path holds NAME. Each
// file is bundled like the app, because calls between modules cost more in a development server, and runs in a
// process of its own, so that its garbage doesn't slow the next one. A figure never makes the run fail, but a missing one
// does.
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { build } from 'vite';

const [, script, wanted = '', bundle] = process.argv;
if (bundle) {
  const { default: bench } = await import(bundle);
  for (const { name, figure, limit } of await bench())
    console.log(`${name.padEnd(72)} ${figure.toFixed(2).padStart(8)}  limit ${limit}`);
  process.exit();
}
const files = ['src', 'service', 'e2e']
  .flatMap(room => readdirSync(room, { recursive: true }).map(path => `${room}/${path}`))
  .filter(path => path.endsWith('.bench.ts') && path.includes(wanted));
if (files.length === 0) {
  console.error(`No *.bench.ts has "${wanted}" in its path.`);
  process.exitCode = 1;
}
// After a garbage collection a small heap has to grow again, which would slow what is measured. These options keep
// the heap large, as it is in a running app.
const heap = ['--expose-gc', '--max-old-space-size=8192', '--min-semi-space-size=16'];
for (const file of files) {
  await build({
    configFile: false,
    publicDir: false,
    logLevel: 'error',
    ssr: { noExternal: true, external: ['vite', 'playwright-core'] },
    build: {
      ssr: file,
      outDir: 'node_modules/.bench',
      rolldownOptions: { output: { entryFileNames: 'bench.mjs' } },
    },
  });
  const { status } = spawnSync(process.execPath, [...heap, script, '', '../node_modules/.bench/bench.mjs'], {
    stdio: 'inherit',
  });
  if (status !== 0) process.exitCode = 1;
}
