// Folders that lie side by side import each other as ARCHITECTURE.md lists it, no more and no less. Files beside them need
// no place in its list. Nothing may import in a ring.
import { readdirSync, readFileSync } from 'node:fs';
import { basename, dirname, join, sep } from 'node:path';

/** Tests, and what only they use, may look at everything. */
const isTest = /\.(test|bench)\.|\/test[^/]*$/;
const imports = /^(?:import|export) .*?'(\.[^']+)'|^} from '(\.[^']+)'|\bimport\(\s*'(\.[^']+)'/gm;

/** For each file or folder those beside it that it imports, with an example. */
const ties = new Map();
const below = path => [...(ties.get(path)?.keys() ?? [])];

for (const room of ['src', 'service'])
  for (const name of readdirSync(room, { recursive: true })) {
    const file = join(room, name).replaceAll(sep, '/');
    if (!/\.tsx?$/.test(file) || isTest.test(file)) continue;
    for (const [, ...paths] of readFileSync(file, 'utf8').matchAll(imports)) {
      const other = join(dirname(file), paths.find(Boolean)).replaceAll(sep, '/');
      const [own, others] = [file.split('/'), other.split('/')];
      const at = own.findIndex((part, i) => part !== others[i]);
      if (at < 1) continue;
      const [upper, lower] = [own, others].map(parts => parts.slice(0, at + 1).join('/'));
      if (!ties.has(upper)) ties.set(upper, new Map());
      ties.get(upper).set(lower, `${file} imports ${other}`);
    }
  }

function fail(...lines) {
  console.error(lines.join('\n'));
  process.exit(1);
}

/** The shortest way from a file or folder down to itself. */
function ringOf(start) {
  const seen = new Set();
  const ways = [[start]];
  for (const way of ways)
    for (const next of below(way.at(-1))) {
      if (next === start) return way;
      if (!seen.has(next)) ways.push([...way, next]);
      seen.add(next);
    }
}

const rings = [...ties.keys()].map(ringOf).filter(Boolean);
const [ring] = rings.sort((a, b) => a.length - b.length);
if (ring) {
  const reasons = ring.map((path, i) => ties.get(path).get(ring[i + 1] ?? ring[0]));
  fail('These imports make a ring:', ...reasons.map(reason => `  ${reason}`));
}

const isFolder = path => !basename(path).includes('.');
const foldersBelow = path => below(path).filter(isFolder);
const height = path => 1 + Math.max(0, ...foldersBelow(path).map(height));
/** Each stands behind those that it imports. */
const inOrder = paths => paths.sort((a, b) => height(a) - height(b) || a.localeCompare(b));
const uppers = inOrder([...ties.keys()].filter(path => isFolder(path) && foldersBelow(path).length > 0));

/** The lines of the list for the folders in this one. */
function linesFor(folder) {
  const lines = uppers
    .filter(path => dirname(path) === folder)
    .map(path => [path, ...inOrder(foldersBelow(path))].map(other => basename(other)))
    .map(([name, ...lower]) => `  ${name}: ${lower.join(', ')}`);
  return lines.length > 0 ? [`${folder}/`, ...lines] : [];
}

const listed = new Map();
const guide = readFileSync('ARCHITECTURE.md', 'utf8');
for (const [, folder, lines] of guide.matchAll(/^(\S+\/)\n((?: {2}\S+: .+\n)+)/gm))
  for (const [, name, lower] of lines.matchAll(/(\S+): (.+)/g))
    listed.set(folder + name, new Set(lower.split(', ').map(other => folder + other)));

/** By the folder in whose lines they are. */
const faults = new Map();
const note = (path, fault) => faults.set(dirname(path), [...(faults.get(dirname(path)) ?? []), fault]);
for (const path of uppers)
  for (const lower of foldersBelow(path))
    if (!listed.get(path)?.has(lower)) note(path, `${ties.get(path).get(lower)}: not in the list`);
for (const [path, lower] of listed)
  for (const other of lower)
    if (!below(path).includes(other)) note(path, `${path} imports nothing of ${other}, but the list says so`);

if (faults.size > 0)
  fail(
    'ARCHITECTURE.md lists which folders import which.',
    ...(listed.size > 0 ? [...faults.values()].flat() : ['No line of the list can be read']).map(
      fault => `  ${fault}.`,
    ),
    'If the code is as it should be, the list has to say:',
    ...[...faults.keys()].sort().flatMap(linesFor),
  );
