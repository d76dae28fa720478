// `npm run haste` plays in several lanes at once, with half of the machine's cores.
import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';

const { HASTE_PLAYER: player = 'sketch', HASTE_COUNT: count = 100 } = process.env;
const lanes = Math.max(1, Math.min(Math.floor(availableParallelism() / 2), Number(count)));

export default defineConfig({
  test: {
    globalSetup: player === 'app' ? ['haste/app/build.ts'] : [],
    maxWorkers: lanes,
    projects: Array.from({ length: lanes }, (_, lane) => ({
      test: {
        name: `lane ${lane}`,
        include: [`haste/${player}/*.play.ts`],
        env: { HASTE_LANE: String(lane), HASTE_LANES: String(lanes) },
        testTimeout: 1_200_000,
        hideSkippedTests: true,
      },
    })),
  },
});
