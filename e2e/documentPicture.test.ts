import { expect } from 'vitest';
import { type App, signedIn, test } from './app.ts';
import { difference } from './pictures.ts';

/** The flange's picture in the lists, after somebody has gone back from it while these tools were open. */
async function pictureAfter(app: App, ...tools: readonly string[]): Promise<Buffer> {
  const page = await signedIn(app);
  const renewed = () => page.waitForResponse(reply => /thumbnails.[-\w]{36}$/.test(reply.url()));
  await page.getByText('行星减速器').first().tap();
  await page.getByText('法兰盘 DN80').tap();
  const frame = page.frameLocator('iframe');
  await frame.getByTestId('model-view').tap();
  for (const name of tools) await frame.getByRole('button', { name, exact: true }).tap();
  const [picture] = await Promise.all([
    renewed(),
    page.getByRole('button', { name: '返回', exact: true }).tap(),
  ]);
  return picture.body();
}

test('the picture of a document in the lists shows no tool that was open when the user left', async ({
  app,
}) => {
  const plain = await pictureAfter(app);
  expect(difference(await pictureAfter(app, '移动面'), plain).count).toBeLessThan(20);
});
