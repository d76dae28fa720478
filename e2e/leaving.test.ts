import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import { button, signedIn, unseen as test } from './app.ts';

/**
 * Counts what still lives in the page after a garbage collection, objects by the names of their fields. What grows from
 * visit to visit is a leak.
 */
async function census(page: Page): Promise<Record<string, number>> {
  const session = await page.context().newCDPSession(page);
  const { result: prototype } = await session.send('Runtime.evaluate', { expression: 'Object.prototype' });
  const { objects } = await session.send('Runtime.queryObjects', {
    prototypeObjectId: prototype.objectId ?? '',
  });
  const { result } = await session.send('Runtime.callFunctionOn', {
    objectId: objects.objectId ?? '',
    functionDeclaration: String(countKinds),
    returnByValue: true,
  });
  await session.send('Performance.enable');
  const { metrics } = await session.send('Performance.getMetrics');
  // Lets go of the objects too.
  await session.detach();
  const census: Record<string, number> = result.value;
  for (const { name, value } of metrics)
    if (name === 'Nodes' || name === 'JSEventListeners') census[name] = value;
  return census;
}

/** Runs in the page. The browser keeps most of its own objects for as long as it likes, so they don't count. */
function countKinds(this: object[]): Record<string, number> {
  const kinds: Record<string, number> = {};
  for (const object of this) {
    const tag = Object.prototype.toString.call(object).slice(8, -1);
    if (!/^(Object|Function|Map|Set|Promise|ArrayBuffer|.*Array|WebGL.*)$/.test(tag)) continue;
    const kind = tag === 'Object' ? `{ ${Object.keys(object).slice(0, 12).join()} }` : tag;
    kinds[kind] = (kinds[kind] ?? 0) + 1;
  }
  return kinds;
}

test('opening and leaving a document ten times leaves nothing behind', { timeout: 300_000 }, async ({
  app,
}) => {
  const page = await signedIn(app);
  await page.getByText('任务', { exact: true }).click();
  await button(page, '文件转换').click();
  const view = page.getByTestId('model-view');
  async function visit() {
    await page.locator('li:visible', { hasText: '成功' }).first().click();
    await view.tap();
    // A tool that still runs ends with its document. It measures what has been tapped.
    await button(page, '测量').tap();
    await page.getByText('周长', { exact: true }).waitFor();
    await button(page, '返回').tap();
    await view.waitFor({ state: 'detached' });
    // The last tap, and what it hit, is remembered until the next one.
    await button(page, '文件转换').click();
    await page.waitForTimeout(500);
  }
  // Some things are made once and stay.
  for (let i = 0; i < 2; i += 1) await visit();
  const before = await census(page);
  for (let i = 0; i < 10; i += 1) await visit();
  await vi.waitFor(
    async () => {
      // React, and older browsers too, may keep the last screen that has gone until there is another.
      await visit();
      const after = await census(page);
      const grown = Object.entries(after).filter(([name, count]) => count >= (before[name] ?? 0) + 10);
      expect(grown).toEqual([]);
      // Only the type's own prototype is left.
      expect(after.WebGL2RenderingContext).toBe(1);
    },
    { timeout: 30_000, interval: 1000 },
  );
});
