// `npm run phone`: makes the android/ and ios/ folders anew from the built app, for the phone makers' tools.
import { spawnSync } from 'node:child_process';
import { rmSync } from 'node:fs';
import { installPackages } from './packages.mjs';
import { dressAndroid, dressIos } from './phone/dress.mjs';

const cli = '@capacitor/cli@8.6.2';
// The command line needs a newer Node.js than the app does: npx brings one where this one is older.
const platform = { win32: 'win' }[process.platform] ?? process.platform;
const node =
  Number.parseInt(process.versions.node, 10) >= 22 ? [] : ['-p', `node-${platform}-${process.arch}@24.21.0`];

installPackages();
run('npx', 'vite', 'build', '--mode', 'phone', '--logLevel', 'warn');
for (const folder of ['android', 'ios']) {
  rmSync(folder, { recursive: true, force: true });
  run('npx', '-y', ...node, '-p', cli, 'cap', 'add', folder);
}

dressAndroid();
dressIos();

function run(command, ...options) {
  const shell = process.platform === 'win32';
  const { status } = spawnSync(command, options, { stdio: 'inherit', shell });
  if (status !== 0) process.exit(status ?? 1);
}
