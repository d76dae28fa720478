// The browser that tests and drawings run in: the one named by CHROMIUM, else the first one found.
// The shell has no window of its own to draw, which takes a third off the time of the browser tests.
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
];
const elsewhere = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
];

export function findChromium() {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const places = folders.flatMap(folder => names.map(name => join(folder, name)));
  return process.env.CHROMIUM ?? [...places, ...elsewhere].find(place => existsSync(place));
}

const says = (command, ...options) => spawnSync(command, options, { encoding: 'utf8' }).stdout ?? '';

/** Installs the browser and a Chinese font where this can be done, and says what is missing elsewhere. */
export function installChromium() {
  const missing = [
    ...(findChromium() ? [] : ['chromium-headless-shell']),
    ...(process.platform !== 'linux' || says('fc-list', ':lang=zh') ? [] : ['fonts-noto-cjk']),
  ];
  if (missing.length === 0) return;
  if (process.getuid?.() !== 0 || !says('which', 'apt-get')) {
    console.error(`The browser tests need ${missing.join(' and ')}: please install it and try again.`);
    process.exit(1);
  }
  console.log(`Installing ${missing.join(' and ')} ...`);
  const options = { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
  spawnSync('apt-get', ['update', '-qq'], options);
  const { status } = spawnSync('apt-get', ['install', '-y', '-qq', ...missing], options);
  if (status !== 0) process.exit(status ?? 1);
}
