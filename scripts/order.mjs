// What lies side by side in a folder never imports each other in a ring, and keeps to the order that ARCHITECTURE.md names.
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';

/** Tests, and what only they use, may look at everything. */
const isTest = /\.(test|bench)\.|\/test[^/]*$/;
const imports = /^(?:import|export) .*?'(\.[^']+)'|^} from '(\.[^']+)'|\bimport\('(\.[^']+)'\)/gm;
const order = /^(\S+\/) +(\S.* ← .*)$/gm;

/** By folder, which of its members stand above which others, and what says so. */
const folders = new Map();

function add(folder, upper, lower, reason) {
  const members = folders.get(folder) ?? new Map();
  folders.set(folder, members);
  for (const name of [upper, lower]) if (!members.has(name)) members.set(name, new Map());
  members.get(upper).set(lower, reason);
}

for (const [, folder, steps] of readFileSync('ARCHITECTURE.md', 'utf8').matchAll(order)) {
  const [lowest, ...others] = steps.split(' ← ').map(step => step.split(', '));
  let below = lowest;
  for (const step of others) {
    for (const upper of step)
      for (const lower of below) add(folder, upper, lower, `ARCHITECTURE.md puts ${upper} above ${lower}`);
    below = step;
  }
}

for (const room of ['src', 'service'])
  for (const name of readdirSync(room, { recursive: true })) {
    const file = join(room, name).replaceAll(sep, '/');
    if (!/\.tsx?$/.test(file) || isTest.test(file)) continue;
    for (const [, ...paths] of readFileSync(file, 'utf8').matchAll(imports)) {
      const other = join(dirname(file), paths.find(Boolean)).replaceAll(sep, '/');
      const [own, others] = [file.split('/'), other.split('/')];
      const at = own.findIndex((part, i) => part !== others[i]);
      if (at > 0) add(`${own.slice(0, at).join('/')}/`, own[at], others[at], `${file} imports ${other}`);
    }
  }

/** The shortest way from a member down to itself. */
function ringOf(start, members) {
  const seen = new Set();
  const ways = [[start]];
  for (const way of ways)
    for (const next of members.get(way.at(-1)).keys()) {
      if (next === start) return way;
      if (!seen.has(next)) ways.push([...way, next]);
      seen.add(next);
    }
}

for (const [folder, members] of folders) {
  const rings = [...members.keys()].map(name => ringOf(name, members)).filter(Boolean);
  const [ring] = rings.sort((a, b) => a.length - b.length);
  if (!ring) continue;
  process.exitCode = 1;
  console.error(`\nA ring in ${folder}:`);
  for (const [i, name] of ring.entries()) console.error(`  ${members.get(name).get(ring[i + 1] ?? ring[0])}`);
}
