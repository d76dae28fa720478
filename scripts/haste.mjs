// `npm run haste sketch 1 400` plays 400 random sequences in sketches, from seed 1 on, `npm run haste app` in all the rest.
import { spawnSync } from 'node:child_process';
import { isFolderFit } from './packages.mjs';

if (!isFolderFit(/%/, 'The players')) process.exit(1);

const [player = 'sketch', first = '1', count = '100', ...options] = process.argv.slice(2);
const env = { ...process.env, HASTE_PLAYER: player, HASTE_FIRST: first, HASTE_COUNT: count };
const command = ['vitest', 'run', '--config', 'haste/vitest.config.ts', ...options];
const { status } = spawnSync('npx', command, { stdio: 'inherit', env, shell: process.platform === 'win32' });
process.exit(status ?? 1);
