import { expect } from 'vitest';
import { button, phone, soon, test } from './app.ts';
import type { Tools } from './tools/main.tsx';
import { openWith, tapPlanarFace } from './tools/openWith.ts';

declare const tools: Tools;

test('while a number is typed, the model has the room of the bars, and the field is in sight', async ({
  app,
}) => {
  const page = await openWith(app);
  await button(page, '移动面').tap();
  await tapPlanarFace(page);
  await page.getByText('的面[').waitFor();
  const field = page.getByLabel('Z', { exact: true });
  const boxOf = async (name: string) => (await page.getByTestId(name).boundingBox()) ?? { height: 0 };
  await field.tap();
  await page.setViewportSize({ ...phone, height: phone.height - 336 });
  await soon(async () => expect((await boxOf('model-view')).height).toBeGreaterThan(250));
  await soon(async () => {
    const { y = 0, height = 0 } = (await field.boundingBox()) ?? {};
    expect(y + height).toBeLessThan(phone.height - 335);
  });
  await field.press('Enter');
  await page.setViewportSize(phone);
  await page.getByRole('heading', { name: '法兰盘 DN80' }).waitFor();
});
