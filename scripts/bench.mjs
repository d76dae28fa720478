// Prints one line a figure from every *.bench.ts; `npm run bench NAME` runs those whose path holds NAME.
// Each file is bundled as the app is, for calls between modules cost more in a development server. It gets a process
// of its own, so that one's garbage doesn't slow the next. It judges nothing.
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
const files = ['src', 'service', 'e2e'].flatMap(room =>
  readdirSync(room, { recursive: true }).map(path => `${room}/${path}`),
);
// A heap that was just swept shrinks and has to grow again, which a running app's doesn't.
const heap = ['--expose-gc', '--max-old-space-size=8192', '--min-semi-space-size=16'];
for (const file of files.filter(path => path.endsWith('.bench.ts') && path.includes(wanted))) {
  await build({
    configFile: false,
    publicDir: false,
    logLevel: 'error',
    ssr: { noExternal: true },
    build: {
      ssr: file,
      outDir: 'node_modules/.bench',
      rolldownOptions: { output: { entryFileNames: 'bench.mjs' } },
    },
  });
  spawnSync(process.execPath, [...heap, script, '', '../node_modules/.bench/bench.mjs'], {
    stdio: 'inherit',
  });
}
