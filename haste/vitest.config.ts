// `npm run haste` plays with half of the machine's cores.
import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';

const lanes = Math.max(1, Math.floor(availableParallelism() / 2));

export default defineConfig({
  test: {
    reporters: ['dot'],
    projects: Array.from({ length: lanes }, (_, lane) => ({
      test: {
        name: `lane ${lane}`,
        include: ['haste/**/*.play.ts'],
        env: { HASTE_LANE: String(lane), HASTE_LANES: String(lanes) },
        testTimeout: 600_000,
      },
    })),
  },
});
