import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, soon, tablet, unseen as test } from './app.ts';
import { fingers, nextPicture } from './fingers.ts';
import type { Tools } from './tools/main.tsx';
import { openWith, planarFace, tapPlanarFace } from './tools/openWith.ts';
import type { HandleKind } from './tools/showHandle.ts';

declare const tools: Tools;

const field = (page: Page, name: string) => page.getByLabel(name, { exact: true });
const features = (page: Page) => page.evaluate(() => tools.features());

/** A finger takes a grip and goes some pixels with it. The model stands still. */
async function pull(page: Page, grip: number, right: number, down: number): Promise<void> {
  await nextPicture(page);
  const origin = await page.evaluate(() => tools.origin());
  const [x, y] = await page.evaluate(place => tools.grip(place), grip);
  const way = [0, 0.5, 1].map(part => [[x + part * right, y + part * down]] as [number, number][]);
  await (await fingers(page))(...way, []);
  expect(await page.evaluate(() => tools.origin())).toEqual(origin);
}

async function type(page: Page, name: string, value: string): Promise<void> {
  await field(page, name).fill(value);
  await field(page, name).press('Enter');
}

test('faces are moved by a finger or a number, and moved anew', async ({ app }) => {
  const page = await openWith(app);
  const before = await features(page);
  await button(page, '移动面').tap();
  await tapPlanarFace(page);
  await page.getByText('的面[').waitFor();
  // Nothing was moved, so nothing is made.
  await button(page, '确认').tap();
  await page.getByText('的面[').waitFor({ state: 'detached' });
  // No finger is as quick as this page. It would be a double tap.
  await page.waitForTimeout(300);
  await button(page, '移动面').tap();
  await tapPlanarFace(page);
  await page.getByText('的面[').waitFor();

  const [up, aboutX, aboutY] = [1, 3, 4];
  // A tap on the handle picks nothing behind it.
  await page.touchscreen.tap(...(await page.evaluate(grip => tools.grip(grip), aboutY)));
  await field(page, 'Y').focus();
  await pull(page, up, 0, -20);
  expect(await page.getByText('的面[').count()).toBe(1);
  const dragged = Number(await field(page, 'Y').inputValue());
  expect(dragged).toBeGreaterThan(10);
  // What is typed next is a new number. Nothing confirms it, but the next drag begins there. A finger that only turns the
  // model lets the user type on.
  await page.keyboard.type('5.');
  await (await fingers(page))([[20, 150]], [[50, 150]], [[20, 150]], []);
  expect(await field(page, 'Y').inputValue()).toBe('5.');
  await page.keyboard.type('2');
  // The model still follows that finger for a moment.
  await page.waitForTimeout(300);
  await pull(page, up, 0, -20);
  expect(Number(await field(page, 'Y').inputValue())).toBeCloseTo(5.2 + dragged);

  // This grip may have changed sides while the model was turned. A finger that goes down turns the face from either one.
  await pull(page, aboutX, 0, 20);
  const angle = field(page, 'X旋转角度');
  expect(Number(await angle.inputValue())).toBeGreaterThan(5);
  await type(page, 'X旋转角度', '12,5');
  expect(await button(page, '确认').isDisabled()).toBe(true);
  await type(page, 'X旋转角度', '0');

  await button(page, '平移').tap();
  await type(page, 'Y', '-500');
  await page.getByText('移动后的面与其他面相交').waitFor();
  // The last place that the face could have.
  await soon(async () => expect(await field(page, 'Y').inputValue()).toBe(String(5.2 + dragged)));
  await type(page, 'Y', '0');
  await button(page, '旋转').tap();
  await type(page, 'X旋转角度', '5');
  await button(page, '确认').tap();
  await soon(async () => expect(await features(page)).toEqual([...before, '移动面1']));

  await button(page, '移动面').tap();
  await button(page, '移动面1').tap();
  await soon(async () => expect(await angle.inputValue()).toBe('5'));
  // It stands where the feature was. A second tap that follows at once is dropped there.
  await page.waitForTimeout(350);
  await button(page, '平移').tap();
  await type(page, 'Y', '9');
  await button(page, '确认').tap();
  await soon(() =>
    expect(app.data.savedChanges.map(({ operationType }) => operationType)).toEqual([
      'CreateFeature',
      'EditFeature',
    ]),
  );
});

test('late answers leave alone what is typed meanwhile, and an edit waits for what it changes', async ({
  app,
}) => {
  const page = await openWith(app);
  await button(page, '移动面').tap();
  await tapPlanarFace(page);
  await page.getByText('的面[').waitFor();
  app.server.faults.push({ path: '/executeCommands', delay: 1500 });
  await type(page, 'Y', '-900');
  await field(page, 'Y').fill('12');
  await page.getByText('移动后的面与其他面相交').waitFor();
  expect(await field(page, 'Y').inputValue()).toBe('12');
  await button(page, '确认').tap();
  await soon(async () => expect(await features(page)).toContain('移动面1'));

  await button(page, '移动面').tap();
  await button(page, '移动面1').tap();
  await page.locator('[inert]', { has: field(page, 'Y') }).waitFor();
  expect(await button(page, '确认').isDisabled()).toBe(true);
  await tapPlanarFace(page);
  await soon(async () => expect(await field(page, 'Y').inputValue()).toBe('12'));
  expect([await page.getByText('的面[').count(), await page.locator('main [inert]').count()]).toEqual([1, 0]);
});

test('close up, a large face is dragged where it was tapped or is seen', async ({ app }) => {
  const page = await openWith(app);
  await button(page, '移动面').tap();
  const [x, y] = await planarFace(page);
  const apart = (way: number): [number, number][] => [
    [x - way, y],
    [x + way, y],
  ];
  await (await fingers(page))(apart(10), apart(60), apart(130), []);
  await page.touchscreen.tap(x, y);
  await page.getByText('的面[').waitFor();
  await pull(page, 1, 0, -30);
  expect(Number(await field(page, 'Y').inputValue())).toBeGreaterThan(0);

  await button(page, '取消').tap();
  await tapPlanarFace(page);
  await soon(async () => expect((await page.evaluate(() => tools.seen())).selected).toHaveLength(1));
  await button(page, '移动面').tap();
  await page.getByText('的面[').waitFor();
  await pull(page, 1, 0, -30);
  expect(Number(await field(page, 'Y').inputValue())).toBeGreaterThan(0);
});

test('a face that a co-editor moves meanwhile keeps its handle, and a feature that he removes is no longer edited', async ({
  app,
}) => {
  const [page, other] = [await openWith(app), await openWith(app)];
  const move = async (moving: Page, way: string) => {
    await button(moving, '移动面').tap();
    await tapPlanarFace(moving);
    await moving.getByText('的面[').waitFor();
    await type(moving, 'Y', way);
  };
  const height = async () => (await page.evaluate(() => tools.grip(1)))[1];
  // No further: an arrow that would leave the view stands on the other side.
  await move(other, '15');
  await button(other, '确认').tap();
  await soon(async () => expect(await features(page)).toContain('移动面1'));
  await move(page, '5');
  const [x, y] = await page.evaluate(() => tools.grip(1));
  const touch = await fingers(page);
  await touch([[x, y]], [[x, y - 12]]);
  const dragged = await field(page, 'Y').inputValue();
  const before = await height();
  await button(other, '撤销').tap();
  await soon(async () => expect(await height()).toBeGreaterThan(before + 20));
  await touch([[x, y - 14]], []);
  expect(await field(page, 'Y').inputValue()).toBe(dragged);

  await button(page, '确认').tap();
  await soon(async () => expect(await features(other)).toContain('移动面1'));
  await button(page, '移动面').tap();
  await button(page, '移动面1').tap();
  await soon(async () => expect(await field(page, 'Y').inputValue()).toBe(dragged));
  await button(other, '撤销').tap();
  await page.getByText('正在编辑的特征已被删除').waitFor();
  expect(await field(page, 'Y').count()).toBe(0);
});

test('what moving a face would make is shown anew when a co-editor changes the rest of the body', async ({
  app,
}) => {
  const [page, other] = [await openWith(app), await openWith(app, tablet)];
  await button(other, '移动面').tap();
  await tapPlanarFace(other);
  await type(other, 'Y', '15');
  await button(other, '确认').tap();
  await soon(async () => expect(await features(page)).toContain('移动面1'));
  await button(page, '移动面').tap();
  await planarFace(page);
  await page.touchscreen.tap(...((await page.evaluate(() => tools.face('CYLINDER'))) ?? [0, 0]));
  await type(page, 'X', '1');
  const height = () => page.evaluate(() => tools.previewHeight());
  await soon(async () => expect(await height()).toBeGreaterThan(0));
  const before = await height();
  await button(other, '撤销').tap();
  await soon(async () => expect(await height()).toBe(before - 15));
});

test('each handle is grabbed by a finger and tells where it was dragged', async ({ app }) => {
  const page = await openWith(app);
  const told = async (kind: HandleKind, grip: number, right: number, down: number) => {
    await page.evaluate(shown => tools.showHandle(shown), kind);
    await pull(page, grip, right, down);
    return (await page.evaluate(() => tools.told())) as number[];
  };
  const [x, y, z] = await told('transform', 1, 0, -30);
  expect([x, z]).toEqual([0, 0]);
  expect(y).toBeGreaterThan(15);
  const beside = page.getByRole('button', { name: String(y), exact: true });
  await beside.tap();
  await page.getByRole('textbox', { name: 'Y' }).fill('5');
  await button(page, '确认').tap();
  expect(await page.evaluate(() => tools.told())).toEqual([0, 5, 0]);

  expect((await told('revolve', 0, 0, -20))[0]).toBeGreaterThan(30);
  const [offset = 0] = await told('offset', 0, -10, -3);
  expect(offset).toBeLessThan(40);
  await page.evaluate(() => tools.reverse());
  expect((await page.evaluate(() => tools.told()))?.[0]).toBe(-offset);
  // It can be as small as one likes, but not nothing.
  expect((await told('radius', 0, -150, 0))[0]).toBeGreaterThan(0);
  expect((await told('radius', 0, 300, 0))[0]).toBe(30);
  await button(page, 'R30').tap();
  await page.getByRole('textbox', { name: '半径' }).fill('30.1');
  await button(page, '确认').tap();
  await page.getByText('请输入不大于30的数值').waitFor();
  await page.getByRole('textbox', { name: '半径' }).fill('12.5');
  await button(page, '确认').tap();
  expect(await page.evaluate(() => tools.told())).toEqual([12.5]);
  const [first = 0] = await told('match', 0, 30, 10);
  expect(Math.abs(first)).toBeLessThan(60);
  await pull(page, 1, 30, 10);
  expect(await page.evaluate(() => tools.told())).toEqual([first, -60]);
  await pull(page, 1, 300, 0);
  expect(await page.evaluate(() => tools.told())).toEqual([first, 60]);
  expect(await told('point', 0, 300, 0)).toEqual([1]);
  const frame = () =>
    page.evaluate(() => getComputedStyle(document.querySelector('tr') as Element).outlineStyle);
  expect(await frame()).toBe('solid');
  await button(page, '120mm').tap();
  await page.getByRole('textbox', { name: '距离' }).fill('80.5');
  await button(page, '确认').tap();
  expect(await page.evaluate(() => tools.told())).toEqual(['80.5mm']);
  expect(await frame()).toBe('none');
  await button(page, '1.000').tap();
  await page.getByRole('textbox', { name: 'P' }).fill('0.25');
  await button(page, '确认').tap();
  expect(await page.evaluate(() => tools.told())).toEqual([0.25]);
});
