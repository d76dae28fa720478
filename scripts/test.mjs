// `npm test` runs every check of the project, `npm run e2e` the browser tests alone. A step that fails doesn't
// keep the others from running; the summary at the end says what held.
import { spawnSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { findChromium, installChromium } from './chromium.mjs';
import { isFolderFit } from './packages.mjs';

const report = 'node_modules/.test-report.json';
const [only, ...options] = process.argv.slice(2);
const tests = project => ['npx', 'vitest', 'run', '--project', project, '--reporter', 'default', ...options];
const all = [
  { name: 'lint', command: ['npx', 'biome', 'check', '.'] },
  { name: 'order', command: ['node', 'scripts/order.mjs'] },
  { name: 'types', command: ['npx', 'tsc'] },
  { name: 'unit', command: tests('unit') },
  // The browser tests build the app before they start.
  { name: 'e2e', command: tests('e2e') },
  { name: 'phone', command: tests('phone') },
];
const steps = all.filter(({ name }) => !only || name === only);
if (steps.length === 0) {
  console.error(`"${only}" is none of the steps: ${all.map(({ name }) => name).join(', ')}.`);
  console.error(`For the tests of some files: npm run unit ${only}, npm run e2e ${only}`);
  process.exit(1);
}

installChromium();
const env = { ...process.env, CHROMIUM: findChromium() };

const lines = [];
const total = { passed: 0, failed: 0, skipped: 0 };
for (const { name, command } of steps) {
  console.log(`\n— ${name}`);
  const started = Date.now();
  const isFit = name !== 'e2e' || isFolderFit(/%/, 'The browser tests');
  const result = isFit ? run(command) : { passed: 0, failed: 1, skipped: 0 };
  for (const key of Object.keys(total)) total[key] += result[key];
  const seconds = ((Date.now() - started) / 1000).toFixed(0);
  lines.push(`${result.failed ? '✗' : '✓'} ${name.padEnd(8)} ${seconds.padStart(4)} s`);
}
console.log(
  `\n${lines.join('\n')}\n\n${total.passed} passed, ${total.failed} failed, ${total.skipped} skipped`,
);
process.exit(total.failed ? 1 : 0);

function run([program, ...rest]) {
  const withReport = rest[0] === 'vitest' ? ['--reporter', 'json', `--outputFile=${report}`] : [];
  rmSync(report, { force: true });
  const { status } = spawnSync(program, [...rest, ...withReport], {
    stdio: 'inherit',
    env,
    shell: process.platform === 'win32',
  });
  if (!withReport.length) return { passed: status === 0 ? 1 : 0, failed: status === 0 ? 0 : 1, skipped: 0 };
  return counted(status);
}

function counted(status) {
  try {
    const { numPassedTests, numFailedTests, numPendingTests } = JSON.parse(readFileSync(report, 'utf8'));
    // A test file that doesn't load makes the run fail without counting as a failed test.
    const failed = status === 0 ? 0 : Math.max(1, numFailedTests);
    return { passed: numPassedTests, failed, skipped: numPendingTests };
  } catch {
    return { passed: 0, failed: 1, skipped: 0 };
  }
}
