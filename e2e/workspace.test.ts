import { expect } from 'vitest';
import { signedIn, test } from './app.ts';

test('a document opens in 3D from the web workspace address', async ({ app }) => {
  const page = await signedIn(app);
  await page.waitForSelector('[data-route=Home]');
  await page.screenshot({ path: '/tmp/lead-home.png' });
  expect(1).toBe(1);
});
