import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import { button, signedIn, test } from './app.ts';

/**
 * Counts what still lives in the page after a garbage collection. A number that grows from round to round is a leak.
 */
async function census(page: Page): Promise<Record<string, number>> {
  const session = await page.context().newCDPSession(page);
  const instancesOf = async (type: string) => {
    const { result: prototype } = await session.send('Runtime.evaluate', { expression: `${type}.prototype` });
    const { objects } = await session.send('Runtime.queryObjects', {
      prototypeObjectId: prototype.objectId ?? '',
    });
    const { result: count } = await session.send('Runtime.callFunctionOn', {
      objectId: objects.objectId ?? '',
      functionDeclaration: 'function () { return this.length; }',
      returnByValue: true,
    });
    await session.send('Runtime.releaseObject', { objectId: objects.objectId ?? '' });
    return count.value as number;
  };
  const census: Record<string, number> = {
    contexts: await instancesOf('WebGL2RenderingContext'),
    functions: await instancesOf('Function'),
    objects: await instancesOf('Object'),
  };
  await session.send('Performance.enable');
  const { metrics } = await session.send('Performance.getMetrics');
  await session.detach();
  for (const { name, value } of metrics)
    if (name === 'Nodes' || name === 'JSEventListeners') census[name] = value;
  return census;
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
    // A tool that still runs ends with its document.
    await button(page, '测量').tap();
    await page.getByText('选择元素开始测量').waitFor();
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
      const after = await census(page);
      const grown = Object.entries(after).filter(([name, count]) => count >= (before[name] ?? 0) + 10);
      expect(grown, JSON.stringify(before)).toEqual([]);
      expect(after.contexts).toBe(0);
    },
    { timeout: 30_000, interval: 1000 },
  );
});
