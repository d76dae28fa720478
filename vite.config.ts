import { availableParallelism } from 'node:os';
import react from '@vitejs/plugin-react';
import { loadEnv } from 'vite';
import { defineConfig } from 'vitest/config';
import { LongestFirst } from './e2e/LongestFirst.ts';
import { contentSecurity } from './scripts/contentSecurity.ts';
import { pdfFiles } from './scripts/pdfFiles.ts';

export default defineConfig(({ command, mode }) => {
  // Tests build the app too. Vitest's "test" would give it a React that checks itself at every step.
  if (command === 'build') process.env.NODE_ENV = 'production';
  return {
    plugins: [react(), pdfFiles(), contentSecurity(mode)],
    // Phones load the built files from their own package: addresses must not start at a host's root there.
    base: mode === 'phone' ? './' : '/',
    build: { target: 'es2022', chunkSizeWarningLimit: 1500, license: { fileName: 'licences.txt' } },
    server: { host: '127.0.0.1' },
    test: {
      env: loadEnv('', process.cwd(), 'VITE_'),
      sequence: { sequencer: LongestFirst },
      projects: [
        {
          extends: true,
          test: {
            name: 'unit',
            include: ['{src,service}/**/*.test.{ts,tsx}', '*.test.ts'],
            // On a busy machine a test that builds a part again and again, or reads several CAD files, takes its time.
            testTimeout: 120_000,
          },
        },
        { extends: true, test: { name: 'phone', include: ['scripts/phone/*.test.ts'] } },
        {
          extends: true,
          test: {
            name: 'e2e',
            include: ['e2e/**/*.test.ts'],
            globalSetup: 'e2e/browser.ts',
            // A busy machine takes three times as long.
            testTimeout: 180_000,
            hookTimeout: 60_000,
            expect: { poll: { timeout: 60_000 } },
            maxWorkers: Math.min(6, availableParallelism()),
          },
        },
      ],
    },
  };
});
