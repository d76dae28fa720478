// Installs what a fresh clone lacks, so that every command of the project works at once. An older Node.js gets no further
// than this file: the packages would fail there with an error that doesn't name it.
import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
// The tools take what follows these in a path for a part of an address.
if (!isFolderFit(/[#?]/, 'This')) process.exit(1);

const read = path => (existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : {});

// The tools keep files among the packages. Once somebody else has started them here, these are his.
const written = ['node_modules', 'node_modules/.vite', 'node_modules/.vite-temp'].filter(path =>
  existsSync(path),
);
for (const path of written.length > 0 ? written : ['.'])
  try {
    accessSync(path, constants.W_OK);
  } catch {
    console.error(`You may not write in ${resolve(path)}: copy the project to a folder of your own.`);
    process.exit(1);
  }

const { node } = process.versions;
const needed = read('package.json').engines.node;
/** "^20.19" ends before the next major version, ">=22.12" has no end. */
const isIn = range => {
  const oldest = range.replace(/^\D+/, '');
  const isBeforeEnd = range.startsWith('>=') || node.split('.')[0] === oldest.split('.')[0];
  return isBeforeEnd && node.localeCompare(oldest, undefined, { numeric: true }) >= 0;
};
if (!needed.split(' || ').some(isIn)) {
  console.error(`This needs Node.js ${needed}, and here is ${node}.`);
  process.exit(1);
}

const installed = read('node_modules/.package-lock.json').packages ?? {};
const isUpToDate = Object.entries(read('package-lock.json').packages).every(
  ([path, { version, optional }]) => !path || optional || installed[path]?.version === version,
);
if (!isUpToDate) {
  console.log('Installing packages ...');
  const options = { stdio: 'inherit', shell: process.platform === 'win32' };
  const { status } = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], options);
  if (status !== 0) process.exit(status ?? 1);
}

/** Tells whether the folder's path has no such character, and the user what can't run there if it does. */
export function isFolderFit(unfit, what) {
  const [character] = unfit.exec(process.cwd()) ?? [];
  if (character)
    console.error(`${what} can't run in a folder with a "${character}" in its path: ${process.cwd()}`);
  return !character;
}
