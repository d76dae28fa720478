import { chromium } from 'playwright-core';
import { findChromium } from '../scripts/chromium.mjs';
import type { Figure } from '../scripts/figure.ts';
import { writeFlatBuffer } from '../service/model/flatBuffer.ts';
import { Kernel } from '../service/model/kernel.ts';
import { buildStage } from './scene/buildStage.ts';
import type { DimensionStage } from './scene/dimensionStage.ts';

declare const dimensionStage: DimensionStage;

const address = 'http://stage.test';

const files: Record<string, () => Promise<{ contentType: string; body: string | Buffer }>> = {
  '/': async () => ({
    contentType: 'text/html',
    body: '<!doctype html><meta name="viewport" content="width=device-width"><script type="module" src="/stage.js"></script><body>',
  }),
  '/stage.js': async () => ({ contentType: 'text/javascript', body: await buildStage('dimensionStage') }),
  '/part': async () => ({
    contentType: 'application/octet-stream',
    body: Buffer.from(writeFlatBuffer(new Kernel().document('housing').load())),
  }),
};

const middle = (numbers: number[]) => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)] ?? 0;

export default async function (): Promise<Figure[]> {
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--use-gl=angle', '--use-angle=swiftshader', '--enable-unsafe-swiftshader'],
  });
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, deviceScaleFactor: 2 });
  await page.route(`${address}/**`, async route => {
    const file = files[new URL(route.request().url()).pathname];
    await (file ? route.fulfill(await file()) : route.fulfill({ status: 404 }));
  });
  await page.goto(address);
  await page.waitForFunction(() => 'dimensionStage' in window);
  await page.evaluate(() => dimensionStage.open('/part'));
  // They take turns: whatever else the machine does slows both alike.
  const ratios: number[] = [];
  for (let round = 0; round < 15; round += 1) {
    const [plain, dimensioned] = await page.evaluate(() => [
      dimensionStage.orbit(false),
      dimensionStage.orbit(true),
    ]);
    ratios.push((dimensioned ?? 0) / (plain ?? 1));
  }
  if (process.env.VERBOSE) console.log(ratios);
  await browser.close();
  return [
    { name: 'turning a part with 100 dimensions, in turns without them', figure: middle(ratios), limit: 1.5 },
  ];
}
