import { type CDPSession, chromium, type Page } from 'playwright-core';
import { findChromium } from '../../scripts/chromium.mjs';
import { buildStage } from './buildStage.ts';

// Only pages of a safe origin can decipher.
const address = 'https://stage.test';
const html =
  '<!doctype html><meta name="viewport" content="width=device-width"><script type="module" src="/stage.js"></script><body>';

/** A stage in a browser of its own, and what its work costs whatever else the machine does. */
export interface BenchPage {
  page: Page;
  /** Seconds that GL has had processors, which draw in place of a graphics card. */
  glTime(): Promise<number>;
  /** Seconds that the page's script has had a processor. */
  scriptTime(): Promise<number>;
  /** Seconds that the page's script and GL have had processors. */
  wholeTime(): Promise<number>;
  close(): Promise<void>;
}

export async function openBench(stage: string, files: Record<string, Uint8Array> = {}): Promise<BenchPage> {
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--use-gl=angle', '--use-angle=swiftshader', '--enable-unsafe-swiftshader'],
  });
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, deviceScaleFactor: 2 });
  const script = await buildStage(stage);
  await page.route(`${address}/**`, route => {
    const path = new URL(route.request().url()).pathname;
    const file = files[path.slice(1)];
    if (path === '/') return route.fulfill({ contentType: 'text/html', body: html });
    if (path === '/stage.js') return route.fulfill({ contentType: 'text/javascript', body: script });
    return file ? route.fulfill({ body: Buffer.from(file) }) : route.fulfill({ status: 404 });
  });
  await page.goto(address);
  await page.waitForFunction(name => name in window, stage);
  const [processes, thread] = await Promise.all([
    browser.newBrowserCDPSession(),
    page.context().newCDPSession(page),
  ]);
  await thread.send('Performance.enable', { timeDomain: 'threadTicks' });
  const glTime = () => timeOfGl(processes);
  const scriptTime = () => timeOfScript(thread);
  return {
    page,
    glTime,
    scriptTime,
    wholeTime: async () => (await glTime()) + (await scriptTime()),
    close: () => browser.close(),
  };
}

async function timeOfGl(processes: CDPSession): Promise<number> {
  const { processInfo } = await processes.send('SystemInfo.getProcessInfo');
  return processInfo.find(({ type }) => type === 'GPU')?.cpuTime ?? 0;
}

async function timeOfScript(thread: CDPSession): Promise<number> {
  const { metrics } = await thread.send('Performance.getMetrics');
  return metrics.find(({ name }) => name === 'ThreadTime')?.value ?? 0;
}

/**
 * How often the time of a work in the first state goes into its time in the second. The states take turns, and bringing
 * them about doesn't count.
 */
export async function ratioOf<State>(
  time: () => Promise<number>,
  states: readonly [State, State],
  bringAbout: (state: State) => Promise<unknown>,
  work: () => Promise<unknown>,
): Promise<number> {
  const sums = [0, 0];
  for (let round = 0; round <= 6; round += 1)
    for (const [i, state] of states.entries()) {
      await bringAbout(state);
      const start = await time();
      await work();
      // The first round compiles.
      if (round > 0) sums[i] = (sums[i] ?? 0) + (await time()) - start;
    }
  if (process.env.VERBOSE) console.log(sums);
  return (sums[0] ?? 0) / (sums[1] || 1);
}
