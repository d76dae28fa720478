// Before all tests: the app is built and one browser started, which the test files share.
import { chromium } from 'playwright-core';
import { build } from 'vite';
import type { TestProject } from 'vitest/node';
import { findChromium } from '../scripts/chromium.mjs';

declare module 'vitest' {
  export interface ProvidedContext {
    browser: string;
  }
}

export default async function setup({ provide }: TestProject) {
  await build({
    logLevel: 'error',
    build: { rolldownOptions: { input: ['index.html', 'e2e/tools/index.html'] } },
  });
  const browser = await chromium.launchServer({
    executablePath: findChromium(),
    // GL without a graphics card, and no calls to the outside.
    args: ['--use-gl=angle', '--use-angle=swiftshader', '--enable-unsafe-swiftshader', '--disable-quic'],
  });
  provide('browser', browser.wsEndpoint());
  return () => browser.close();
}
