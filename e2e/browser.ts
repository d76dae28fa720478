// Before all tests: the app is built, and a browser started for each of the test files that run at once.
import { chromium } from 'playwright-core';
import { build } from 'vite';
import type { TestProject } from 'vitest/node';
import { findChromium } from '../scripts/chromium.mjs';

declare module 'vitest' {
  export interface ProvidedContext {
    browsers: readonly string[];
  }
}

export default async function setup(project: TestProject) {
  await build({
    logLevel: 'error',
    build: { rolldownOptions: { input: ['index.html', 'e2e/tools/index.html'] } },
  });
  return startBrowsers(project);
}

export async function startBrowsers({ config, provide }: TestProject) {
  const browsers = await Promise.all(
    Array.from({ length: Number(config.maxWorkers) || 1 }, () =>
      chromium.launchServer({
        executablePath: findChromium(),
        args: [
          // GL without a graphics card, for the model alone: the page would take longer with it.
          ...['--use-gl=angle', '--use-angle=swiftshader', '--enable-unsafe-swiftshader'],
          '--disable-gpu-compositing',
          // No calls to the outside.
          '--disable-quic',
        ],
      }),
    ),
  );
  provide(
    'browsers',
    browsers.map(browser => browser.wsEndpoint()),
  );
  return () => Promise.all(browsers.map(browser => browser.close()));
}
