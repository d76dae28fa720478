import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, phone, signedIn, soon, unseen as test } from './app.ts';
import type { Tools } from './tools/main.tsx';
import { openWith, tapPlanarFace } from './tools/openWith.ts';
import { sketchWith, slide } from './tools/sketching.ts';

declare const tools: Tools;

/** The user turns or unfolds his phone, whose keyboard makes the page lower. */
async function heldPhone(page: Page) {
  const session = await page.context().newCDPSession(page);
  return ({ width, height }: typeof phone, keyboard = 0) =>
    session.send('Emulation.setDeviceMetricsOverride', {
      width,
      height: height - keyboard,
      screenWidth: width,
      screenHeight: height,
      screenOrientation:
        width > height ? { type: 'landscapePrimary', angle: 90 } : { type: 'portraitPrimary', angle: 0 },
      deviceScaleFactor: 1,
      mobile: true,
    });
}

test('while a number is typed, the model has the room of the bars, and the field is in sight', async ({
  app,
}) => {
  const page = await openWith(app);
  await button(page, '移动面').tap();
  await tapPlanarFace(page);
  await page.getByText('的面[').waitFor();
  const field = page.getByLabel('Z', { exact: true });
  const boxOf = async (name: string) => (await page.getByTestId(name).boundingBox()) ?? { height: 0 };
  // Some browsers set the caret after the focus.
  await page.evaluate(() =>
    addEventListener('focusin', ({ target }) => (target as HTMLInputElement).setSelectionRange?.(0, 0)),
  );
  await field.tap();
  await soon(async () => expect(await page.evaluate(() => String(getSelection()))).toBe('0'));
  const hold = await heldPhone(page);
  const hasRoom = () => soon(async () => expect((await boxOf('model-view')).height).toBeGreaterThan(250));
  const isAbove = (edge: number) =>
    soon(async () => {
      const { y = 0, height = 0 } = (await field.boundingBox()) ?? {};
      expect(y + height).toBeLessThan(edge + 1);
    });
  await hold(phone, 336);
  await hasRoom();
  await isAbove(phone.height - 336);
  // A row of suggestions makes the keyboard higher.
  await hold(phone, 380);
  await isAbove(phone.height - 380);
  await hold({ width: phone.height, height: phone.width }, 200);
  await isAbove(phone.width - 200);
  // An unfolded phone may be lower.
  await hold(phone, 336);
  const unfolded = { width: 768, height: 690 };
  await hold(unfolded, 280);
  await isAbove(unfolded.height - 280);
  await page.getByRole('heading', { name: '法兰盘 DN80' }).waitFor({ state: 'hidden' });
  await hold(unfolded);
  await page.getByRole('heading', { name: '法兰盘 DN80' }).waitFor();
  await hold(phone, 336);
  // The press takes the focus from the field first. The screen may not move away under it.
  const other = page.getByLabel('Y', { exact: true });
  await other.fill('-5');
  await page.getByLabel('Y 反号').tap();
  expect(await other.evaluate(element => element === document.activeElement)).toBe(true);
  // A tap in the field begins another number, and Escape gives it up.
  const before = await other.inputValue();
  await other.tap();
  await page.keyboard.type('7');
  expect(await other.inputValue()).toBe('7');
  await other.press('Escape');
  expect(await other.inputValue()).toBe(before);
  await button(page, '确认').tap();
  await soon(async () => expect(await page.evaluate(() => tools.features())).toContain('移动面1'));
  // Even if it was no keyboard that took the room, the bars come back.
  await page.getByRole('heading', { name: '法兰盘 DN80' }).waitFor();
});

test('the size of a shape low in the view is typed above the keyboard', async ({ app }) => {
  const page = await sketchWith(app);
  await button(page, '中心圆').tap();
  await slide(page, [195, 610]);
  await slide(page, [230, 610]);
  const { x = 0, y = 0 } = (await button(page, '撤销').boundingBox()) ?? {};
  const undo = [x + 20, y + 20] as const;
  const size = page.getByRole('button', { name: /^R/ });
  await size.tap();
  const field = page.getByRole('textbox', { name: '半径' });
  await field.fill('88');
  await field.press('Escape');
  await field.waitFor({ state: 'hidden' });
  await size.tap();
  await field.waitFor();
  await page.setViewportSize({ ...phone, height: phone.height - 336 });
  await soon(async () => {
    const [line, key] = [await field.boundingBox(), await button(page, 'sin()').boundingBox()];
    expect((line?.y ?? 0) + (line?.height ?? 0)).toBeLessThan(key?.y ?? 0);
  });
  expect(await page.getByText('指定圆心').count()).toBe(0);

  // A tap on the model ends it, and presses nothing of the bars that come back there.
  await field.fill('12');
  await page.touchscreen.tap(...undo);
  await page.setViewportSize(phone);
  await page.getByText('指定圆心').waitFor();
  await soon(async () =>
    expect(await page.evaluate(() => tools.circles())).toEqual([expect.stringMatching(/^R12 /)]),
  );
});

test('a keyboard that lies over the page hides neither the field of a dialog nor its buttons', async ({
  app,
}) => {
  const page = await signedIn(app, { width: 844, height: 390 });
  await page.addInitScript(() => {
    const viewport = Object.assign(new EventTarget(), { height: innerHeight, scale: 1 });
    Object.defineProperty(window, 'visualViewport', { value: viewport });
  });
  await page.reload();
  await button(page, '新建').click();
  await button(page, '项目').click();
  const dialog = page.getByRole('dialog');
  const field = dialog.getByRole('textbox');
  await field.focus();
  await page.evaluate(() => {
    Object.assign(visualViewport ?? {}, { height: 190 });
    visualViewport?.dispatchEvent(new Event('resize'));
  });
  const isInSight = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    const middle = document.elementFromPoint(left + width / 2, top + height / 2);
    return top + height <= 190 && element.contains(middle);
  };
  await soon(async () => expect(await field.evaluate(isInSight)).toBe(true));
  expect(await button(dialog, '确定').evaluate(isInSight)).toBe(true);
  // Android composes every word, until there is a space.
  const keyboard = await page.context().newCDPSession(page);
  await keyboard.send('Input.imeSetComposition', { text: 'DN80', selectionStart: 4, selectionEnd: 4 });
  const isOpen = () => field.evaluate(element => element === document.activeElement);
  // This is how the key comes that takes a candidate.
  const taking = { type: 'keyDown', key: 'Enter', windowsVirtualKeyCode: 229 } as const;
  await keyboard.send('Input.dispatchKeyEvent', taking);
  expect(await isOpen()).toBe(true);
  await field.press('Enter');
  expect(await isOpen()).toBe(false);
  // It only closes the keyboard.
  expect(await button(dialog, '确定').getAttribute('aria-busy')).toBe('false');
});
