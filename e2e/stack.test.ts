import { expect } from 'vitest';
import { test } from './app.ts';

test('the app opens on its start screen', async ({ app }) => {
  const page = await app.open();
  await page.waitForSelector('[data-route]');
  expect(await page.locator('[data-place=top]').getAttribute('data-route')).toBeTruthy();
});
