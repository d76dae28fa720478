import type { Page } from 'playwright-core';
import { PNG } from 'pngjs';
import { expect } from 'vitest';
import { addressOf, openDocument, seen, signedIn, unseen as test } from './app.ts';
import { fingers } from './fingers.ts';

declare const frames: { drawn: number };

/** Pixels in the colours of a selection. */
async function selected(page: Page): Promise<number> {
  const { data } = PNG.sync.read(await page.screenshot());
  let count = 0;
  for (let at = 0; at < data.length; at += 4) {
    const [red = 0, , blue = 0] = data.subarray(at, at + 3);
    if (blue > 200 && red < 100) count += 1;
  }
  return count;
}

seen('a tap selects a face, and nothing but a tap does', async ({ app }) => {
  const page = await openDocument(app, '法兰盘 DN80');
  await page.waitForSelector('[data-testid=model-view]');
  const touch = await fingers(page);
  const face: [number, number] = [225, 470];
  const beside: [number, number] = [30, 650];
  const axes = await selected(page);
  // A pixel on an edge may fall to either side while the camera comes to rest.
  const shows = async (count: number) => expect(Math.abs((await selected(page)) - count)).toBeLessThan(50);

  await touch([face], []);
  const marked = await selected(page);
  expect(marked).toBeGreaterThan(axes + 5000);
  await touch([beside], [beside, [330, 650]], []);
  await shows(marked);
  await touch([beside], []);
  await shows(axes);

  await touch([face], 'cancelled');
  await touch([face], [face, [200, 470]], [face], []);
  await shows(axes);
  await touch([face], [[290, 470]], [face], []);
  expect(await selected(page)).toBeLessThan(axes + 500);
});

test.for([
  ['a part', '法兰盘 DN80'],
  ['an assembly', '法兰连接组件'],
  ['a scan', '花瓶 扫描件'],
] as const)('opening %s draws the model once, where it stays', async ([, name], { app }) => {
  const page = await signedIn(app);
  // A picture that loads after the model would need another frame.
  await page.route(/\.(png|jpg)$/, route => route.abort());
  await page.addInitScript(() => {
    const frames = { drawn: 0 };
    const { clear } = WebGL2RenderingContext.prototype;
    WebGL2RenderingContext.prototype.clear = function (this: WebGL2RenderingContext, mask) {
      // The view cube has a canvas of its own.
      if (this.canvas.width > 200) frames.drawn += 1;
      clear.call(this, mask);
    };
    Object.assign(window, { frames });
  });
  await page.goto(addressOf(app, name));
  await page.waitForSelector('[data-testid=model-view]');
  await page.waitForTimeout(1200);
  expect(await page.evaluate(() => frames.drawn)).toBe(1);
});
