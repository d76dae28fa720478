// All other tests ask for reduced motion.
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, onScreen, signedIn, soon, unseen as test } from './app.ts';
import { nextPicture } from './fingers.ts';
import type { Tools } from './tools/main.tsx';
import { openWith, tapPlanarFace } from './tools/openWith.ts';

declare const tools: Tools;

const leaving = (page: Page) => page.locator('[data-leaving]');

/** From now on things move, but stand still at the beginning of their way until the result is called. */
async function holdMotions(page: Page): Promise<() => Promise<unknown>> {
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  const session = await page.context().newCDPSession(page);
  await session.send('Animation.enable');
  const play = (playbackRate: number) => session.send('Animation.setPlaybackRate', { playbackRate });
  await play(0);
  return () => play(1);
}

test('a new screen slides over the old one, and so does the next folder', async ({ app }) => {
  const page = await signedIn(app);
  await onScreen(page, 'Home');
  const motions = () =>
    page.evaluate(() =>
      document.getAnimations().map(motion => (motion instanceof CSSAnimation ? motion.animationName : '')),
    );
  for (const folder of ['减速器系列', '图纸归档']) {
    const letGo = await holdMotions(page);
    await page.getByText(folder).tap();
    await soon(async () => expect(await motions()).toEqual(expect.arrayContaining(['sink', 'slide-in'])));
    await letGo();
    await soon(async () => expect(await motions()).not.toContain('slide-in'));
  }
});

test('a panel that slides in scrolls the model nowhere', async ({ app }) => {
  const page = await openWith(app);
  const letGo = await holdMotions(page);
  await button(page, '质量属性').tap();
  await page.getByText('选择实体、零件、装配体').waitFor({ state: 'attached' });
  await nextPicture(page);
  const scrolled = () => [...document.querySelectorAll(':has(canvas)')].map(({ scrollTop }) => scrollTop);
  expect(Math.max(...(await page.evaluate(scrolled)))).toBe(0);
  await letGo();
});

test('a panel that slides away takes no tap from the model', async ({ app }) => {
  const page = await openWith(app);
  await button(page, '注释').tap();
  await page.getByText('已显示全部注释').waitFor();
  const letGo = await holdMotions(page);
  await button(page, '关闭').tap();
  // The picture of the panel still covers the whole model.
  await leaving(page).getByText('已显示全部注释').waitFor();
  await tapPlanarFace(page);
  await soon(async () => expect((await page.evaluate(() => tools.seen())).selected).toHaveLength(1));
  await letGo();
  await leaving(page).waitFor({ state: 'detached' });
});

test('a dialog whose button still turns leaves too', async ({ app }) => {
  const page = await signedIn(app);
  await button(page, '新建').tap();
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await button(page, '项目').tap();
  await page.getByRole('dialog').getByRole('textbox').fill('测试台架');
  app.server.faults.push({ path: '/newproject', delay: 500 });
  await button(page, '确定').tap();
  await page.locator('li', { hasText: '测试台架' }).waitFor();
  await soon(async () => expect(await leaving(page).count()).toBe(0));
  expect(await page.getByRole('dialog').count()).toBe(0);
});
