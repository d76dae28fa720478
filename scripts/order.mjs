// Files and folders that lie side by side import each other only in the order that ARCHITECTURE.md names, and never in a
// ring.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';

/** Tests, and what only they use, may look at everything. */
const isTest = /\.(test|bench)\.|\/test[^/]*$/;
const imports = /^(?:import|export) .*?'(\.[^']+)'|^} from '(\.[^']+)'|\bimport\(\s*'(\.[^']+)'/gm;
const order = /^(\S+\/) +(\S.* ← .*)$/gm;

/** For each file or folder those beside it that it stands above, with the reason. */
const arrows = new Map();

function below(path) {
  if (!arrows.has(path)) arrows.set(path, new Map());
  return arrows.get(path);
}

for (const [, folder, steps] of readFileSync('ARCHITECTURE.md', 'utf8').matchAll(order)) {
  let lower = [];
  for (const step of steps.split(' ← ')) {
    const upper = step.split(', ').map(name => folder + name);
    const known = lower.flatMap(path => [path, ...below(path).keys()]);
    for (const path of upper)
      for (const other of known) below(path).set(other, `ARCHITECTURE.md puts ${path} above ${other}`);
    lower = upper;
  }
}

const named = new Set(arrows.keys());
const faults = [...named].filter(path => !existsSync(path)).map(path => `There is no ${path}.`);

for (const room of ['src', 'service'])
  for (const name of readdirSync(room, { recursive: true })) {
    const file = join(room, name).replaceAll(sep, '/');
    if (!/\.tsx?$/.test(file) || isTest.test(file)) continue;
    for (const [, ...paths] of readFileSync(file, 'utf8').matchAll(imports)) {
      const other = join(dirname(file), paths.find(Boolean)).replaceAll(sep, '/');
      const [own, others] = [file.split('/'), other.split('/')];
      const at = own.findIndex((part, i) => part !== others[i]);
      const [upper, lower] = [own, others].map(parts => parts.slice(0, at + 1).join('/'));
      if (at < 1 || below(upper).has(lower)) continue;
      if (named.has(upper) && named.has(lower))
        faults.push(`${file} imports ${other}, but no arrow leads from ${upper} to ${lower}.`);
      else below(upper).set(lower, `${file} imports ${other}`);
    }
  }

/** The shortest way from a file or folder down to itself. */
function ringOf(start) {
  const seen = new Set();
  const ways = [[start]];
  for (const way of ways)
    for (const next of below(way.at(-1)).keys()) {
      if (next === start) return way;
      if (!seen.has(next)) ways.push([...way, next]);
      seen.add(next);
    }
}

const rings = [...arrows.keys()].map(ringOf).filter(Boolean);
const [ring] = rings.sort((a, b) => a.length - b.length);
if (ring) {
  const reasons = ring.map((path, i) => below(path).get(ring[i + 1] ?? ring[0]));
  faults.push(`These imports make a ring:\n  ${reasons.join('\n  ')}`);
}

if (faults.length > 0) {
  console.error(`${faults.join('\n')}\n\nARCHITECTURE.md says who may import whom.`);
  process.exit(1);
}
