// `npm run phone`: makes the android/ and ios/ folders anew from the built app, for the phone makers' tools.
import { spawnSync } from 'node:child_process';
import { rmSync } from 'node:fs';
import './packages.mjs';

const { loadEnv } = await import('vite');
const hosts = ['VITE_API_HOST', 'VITE_WEB_HOST', 'VITE_CLIENT_HOST', 'VITE_STORE_HOST'];
const settings = loadEnv('phone', process.cwd(), 'VITE_');
// Paths are put behind them, so a closing slash would stand there twice.
const missing = hosts.filter(name => !/^https?:\/\/[^/?#\s]+$/.test(settings[name]));
if (missing.length) {
  console.error(
    'The packages would reach no service. Please set in .env.phone.local, just as in https://api.example.com:\n' +
      missing.join('\n'),
  );
  process.exit(1);
}

run('npx', 'vite', 'build', '--mode', 'phone', '--logLevel', 'warn');
const { android, dressAndroid, dressIos, ios } = await import('./phone/dress.mjs');
const { nameSources } = await import('./phone/sources.mjs');
nameSources('dist/licences.txt');

// Capacitor's command line needs a newer Node.js than the app does: npx brings one where this one is older.
const newerNode = Number.parseInt(process.versions.node, 10) >= 22 ? [] : ['-p', 'node@24.18.1'];
const capacitor = ['-y', ...newerNode, '-p', '@capacitor/cli@8.6.2', 'cap'];
// Where it can't be had, the folders stay as they are.
run('npx', ...capacitor, '--version');
for (const [system, folder] of Object.entries({ android, ios })) {
  rmSync(folder, { recursive: true, force: true });
  run('npx', ...capacitor, 'add', system);
}

dressAndroid();
dressIos();

function run(command, ...options) {
  const shell = process.platform === 'win32';
  const { status } = spawnSync(command, options, { stdio: 'inherit', shell });
  if (status !== 0) process.exit(status ?? 1);
}
