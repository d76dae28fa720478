import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, signedIn, test } from './app.ts';

/** What lives in the page once the garbage is gone: whoever still listens or draws shows as a number that grows. */
async function census(page: Page) {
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
  const counts = {
    contexts: await instancesOf('WebGL2RenderingContext'),
    functions: await instancesOf('Function'),
    objects: await instancesOf('Object'),
  };
  await session.send('Performance.enable');
  const { metrics } = await session.send('Performance.getMetrics');
  await session.detach();
  const [nodes, listeners] = ['Nodes', 'JSEventListeners'].map(
    name => metrics.find(metric => metric.name === name)?.value,
  );
  return { ...counts, nodes, listeners };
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
    await page.goBack();
    await view.waitFor({ state: 'detached' });
    // The last tap, and what it hit, is remembered until the next one.
    await button(page, '文件转换').click();
    await page.waitForTimeout(500);
  }
  await visit();
  const before = await census(page);
  expect(before.contexts).toBe(0);
  for (let i = 0; i < 10; i += 1) await visit();
  const after = await census(page);
  // A few objects come and go with timers; a document that stays leaves hundreds.
  expect(Math.abs(after.objects - before.objects)).toBeLessThan(100);
  expect({ ...after, objects: before.objects }).toEqual(before);
});
