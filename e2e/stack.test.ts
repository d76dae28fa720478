import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import { button, onScreen, openDocument, phone, signedIn, soon, tablet, test, top } from './app.ts';
import { doubleTap, fingers, flick } from './fingers.ts';

declare const answers: string[];

test('a screen below the top keeps its state, whichever way the user comes back', async ({ app }) => {
  const page = await signedIn(app);
  await onScreen(page, 'Home');
  await page.getByText('我的', { exact: true }).click();
  const touch = await fingers(page);
  const ways = {
    arrow: () => top(page).getByLabel('返回').click(),
    browser: () => page.goBack(),
    swipe: () => touch([[5, 400]], [[60, 400]], [[140, 400]], [[240, 400]], []),
  };
  for (const way of Object.values(ways)) {
    await top(page).getByText('关于我们').click();
    await onScreen(page, 'About');
    await way();
    await onScreen(page, 'Home');
    expect(await top(page).getByText('退出登录').isVisible()).toBe(true);
  }
  expect(new URL(page.url()).pathname).toBe('/');
});

test('a thumb at the edge goes back one step, and only when it swipes level over the screen itself', async ({
  app,
}) => {
  const page = await signedIn(app);
  await page.getByText('减速器系列').click();
  await onScreen(page, 'FolderList');
  await top(page).getByText('图纸归档').click();
  const title = top(page).getByRole('heading').first();
  await soon(async () => expect(await title.innerText()).toBe('图纸归档'));
  const touch = await fingers(page);
  const swipe = () => touch([[5, 400]], [[40, 402]], [[140, 410]], [[280, 420]], []);

  // Scrolls: such a thumb describes a bow.
  await touch([[8, 700]], [[10, 680]], [[30, 560]], [[80, 420]], [[160, 300]], []);
  await button(top(page), '新建').click();
  await swipe();
  await button(page, '项目').click();
  await swipe();
  await button(page.getByRole('dialog'), '取消').click();
  expect(await title.innerText()).toBe('图纸归档');
  await swipe();
  await soon(async () => expect(await title.innerText()).toBe('减速器系列'));
  await swipe();
  await onScreen(page, 'Home');
});

test('the browser’s list of entries leads several steps back at once', async ({ app }) => {
  const page = await signedIn(app);
  const heading = top(page).getByRole('heading').first();
  const open = async (name: string) => {
    await top(page).getByText(name, { exact: true }).first().click();
    await soon(async () => expect(await heading.innerText()).toBe(name));
  };
  const ways = [
    ['减速器系列', '图纸归档'],
    // A folder inside a project is no screen of its own.
    ['行星减速器 PX-90', '标准件'],
  ];
  for (const [outer = '', inner = ''] of ways) {
    await open(outer);
    await open(inner);
    await page.goBack();
    await soon(async () => expect(await heading.innerText()).toBe(outer));
    await open(inner);
    await button(top(page), '新建').click();
    await button(page, '文件夹').waitFor();
    await page.evaluate(() => history.go(-3));
    await onScreen(page, 'Home');
  }
});

test('a quick swipe from the edge goes back however short it is, and a finger that thinks better of it does not', async ({
  app,
}) => {
  const page = await signedIn(app, tablet);
  await onScreen(page, 'Home');
  const touch = await fingers(page);
  const swipe = (...way: number[]) => touch(...way.map((x): [number, number][] => [[x, 400]]), []);
  for (const [way, end] of [
    [[5, 40, 80], 'Home'],
    [[5, 60, 100, 150, 150, 150, 150], 'Home'],
    [[5, 60, 100, 100, 100, 100], 'FolderList'],
    [[5, 150, 300, 220, 140], 'FolderList'],
  ] as const) {
    if ((await top(page).getAttribute('data-route')) === 'Home') await page.getByText('减速器系列').click();
    await onScreen(page, 'FolderList');
    await swipe(...way);
    await page.locator('[data-swiping]').waitFor({ state: 'detached' });
    expect([way, await top(page).getAttribute('data-route')]).toEqual([way, end]);
  }
  // Another finger ends it.
  await touch(
    [[5, 400]],
    [[150, 400]],
    [
      [150, 400],
      [500, 600],
    ],
    [[150, 400]],
    [],
  );
  await page.locator('[data-swiping]').waitFor({ state: 'detached' });
});

test('whoever leaves a linked document for his projects finds them again when he loads the page anew', async ({
  app,
}) => {
  const page = await signedIn(app, phone, '/cad/workspace/p/1002/d/gone');
  await button(page, '退出当前页面').click();
  await onScreen(page, 'Home');
  await page.reload();
  await onScreen(page, 'Home');
});

test('the second tap of a double tap never hits what has just appeared', async ({ app }) => {
  const page = await signedIn(app);
  await onScreen(page, 'Home');
  // Some browsers say of each click that it is the first of a mouse.
  await page.evaluate(() => {
    const { get } = Object.getOwnPropertyDescriptor(PointerEvent.prototype, 'pointerType') ?? {};
    Object.defineProperties(PointerEvent.prototype, {
      pointerType: {
        get(this: PointerEvent) {
          return this.type === 'click' ? 'mouse' : get?.call(this);
        },
      },
      detail: { value: 1 },
    });
  });
  const screens = () =>
    page.locator('[data-route]').evaluateAll(all => all.map(screen => screen.dataset.route));
  // Rows of projects lie behind the dialog, which is gone after the first tap.
  await button(page, '新建').click();
  await button(page, '项目').click();
  await doubleTap(page, button(page.getByRole('dialog'), '取消'));
  expect(await page.getByRole('dialog').count()).toBe(0);
  expect(await screens()).toEqual(['Home']);
  await page.getByText('我的', { exact: true }).click();
  await doubleTap(page, button(page, '昵称 林工'));
  expect(await screens()).toEqual(['Home', 'SetName']);
});

test('a tap soon after a flick presses its button once, but one in the list that still glides only stops it', async ({
  app,
}) => {
  const sample = app.data.projects.find(({ ownerId }) => ownerId === '1');
  const many = Array.from({ length: 60 }, (_, at) => ({ id: `many ${at}`, projectName: `零件 ${at}` }));
  if (sample) app.data.projects.push(...many.map(project => ({ ...sample, ...project, folderCode: '0' })));
  const page = await signedIn(app);
  await page.locator('li').first().waitFor();
  await page.evaluate(() => {
    const note = ({ type }: Event) => answers.push(type);
    for (const type of ['mousedown', 'click']) document.addEventListener(type, note, { capture: true });
    Object.assign(window, { answers: [] });
  });
  const touch = await fingers(page);
  const heading: [number, number] = [195, 20];
  const answersTo = async (place: [number, number], steps = 1) => {
    await touch(...Array.from({ length: steps }, () => [place]), []);
    await page.waitForTimeout(500);
    return page.evaluate(() => answers.splice(0));
  };
  const press = ['mousedown', 'click'];

  for (const [y, steps] of [
    [20, 1],
    [400, 1],
    [820, 7],
  ] as const) {
    await flick(page, [330, y], [290, y], [240, y + 1], [190, y + 2], [140, y + 2]);
    await page.waitForTimeout(350);
    expect([y, await answersTo(heading, steps)]).toEqual([y, press]);
  }
  const flickList = () => flick(page, [195, 600], [195, 560], [195, 510], [195, 460], [195, 400]);
  await flickList();
  expect(await answersTo([195, 400])).toEqual([]);
  await flickList();
  expect(await answersTo(heading)).toEqual(press);

  // A busy phone tells late of a click that isn't lost.
  await page.evaluate(() =>
    addEventListener('touchend', () => {
      for (const start = performance.now(); performance.now() < start + 200; );
    }),
  );
  for (const _ of [1, 2, 3]) {
    await touch([[300, 820]], [[200, 820]], [[200, 820]], [[200, 820]], []);
    expect(await answersTo(heading)).toEqual(press);
  }

  // Nobody means what comes up only after the tap.
  await flick(page, [330, 820], [290, 820], [240, 820], [190, 820], [140, 820]);
  await page.evaluate(() => {
    const late = document.createElement('div');
    late.style.cssText = 'position: fixed; inset: 0';
    late.onclick = () => answers.push('late');
    addEventListener('pointerup', () => setTimeout(() => document.body.append(late), 30));
  });
  expect(await answersTo(heading)).toEqual(press);
});

test('a double tap switches once, and quick taps on two switches side by side count both', async ({
  app,
}) => {
  const page = await openDocument(app, '法兰连接组件', phone);
  await button(page, '剖视图').tap();
  const [colour, cap] = [button(page, '保留顶盖颜色'), button(page, '显示剖切盖')];
  const isOn = (each: Locator) => each.getAttribute('aria-pressed');
  await doubleTap(page, colour);
  expect(await isOn(colour)).toBe('false');
  const { x = 0, y = 0 } = (await cap.boundingBox()) ?? {};
  await (await fingers(page))([[x - 8, y + 20]], [], [[x + 8, y + 20]], []);
  await soon(async () => expect([await isOn(colour), await isOn(cap)]).toEqual(['true', 'false']));

  await button(page, '取消').tap();
  await button(page, '装配面板').tap();
  await doubleTap(page, button(page, '展开 螺栓组'));
  await button(page, '螺栓-3').waitFor();

  // A button may also have the opposite name by the second tap.
  await button(page, '注释').tap();
  // The list takes taps once it has come to rest.
  await button(page, '解决').tap({ trial: true });
  await doubleTap(page, button(page, '解决'));
  await button(page, '重新打开').waitFor();
  expect(app.server.log).not.toContain('SEND /reopenComment');
});

test('a dialog fits the phone that is turned meanwhile', async ({ app }) => {
  const page = await signedIn(app, { width: 844, height: 390 });
  await button(page, '新建').click();
  await button(page, '项目').click();
  await page.setViewportSize(phone);
  const accept = button(page.getByRole('dialog'), '确定');
  await soon(async () => {
    const { x = phone.width, width = 0 } = (await accept.boundingBox()) ?? {};
    expect(x + width).toBeLessThan(phone.width);
  });
});

test('keys stay in an open dialog, and go back to where they came from', async ({ app }) => {
  const page = await signedIn(app);
  await onScreen(page, 'Home');
  await page.getByText('我的', { exact: true }).click();
  const opener = button(page, '退出登录');
  await opener.focus();
  await opener.press('Enter');
  const dialog = page.getByRole('dialog', { name: '确定退出登录？' });
  const focus = () =>
    dialog.evaluate(
      element => (element.contains(document.activeElement) ? document.activeElement : null)?.textContent,
    );
  for (const expected of ['取消', '确定', '取消']) {
    await page.keyboard.press('Tab');
    // After the last button the browser's own controls have their turn.
    if ((await focus()) === undefined) await page.keyboard.press('Tab');
    expect(await focus()).toBe(expected);
  }
  await page.keyboard.press('Enter');
  await dialog.waitFor({ state: 'detached' });
  expect(await opener.evaluate(element => element === document.activeElement)).toBe(true);
});

test('a screen whose script fails to load offers to load it again, and the others stay', async ({ app }) => {
  const page = await signedIn(app);
  await onScreen(page, 'Home');
  // These two would bring their own header, and with it the way back. The first script never comes.
  await page.route('**/DocumentListScreen*.js', () => {});
  await top(page).locator('li', { hasText: '私有' }).first().click();
  await onScreen(page, 'DocumentList');
  await top(page).getByLabel('返回').click();
  await onScreen(page, 'Home');
  await page.route('**/FolderListScreen*.js', route => route.abort());
  await page.getByText('减速器系列').click();
  await top(page).getByText('加载失败').waitFor();
  await top(page).getByLabel('返回').click();
  await onScreen(page, 'Home');
  await page.getByText('我的', { exact: true }).click();
  await page.route('**/AboutScreen*.js', route => route.abort());
  await button(page, '关于我们').click();
  await top(page).getByText('加载失败').waitFor();
  await top(page).getByLabel('返回').click();
  await onScreen(page, 'Home');
  // A new release has taken the script away: only a new page knows the new one.
  await button(page, '关于我们').click();
  const reloaded = page.waitForEvent('load');
  await button(top(page), '重新加载').click();
  await reloaded;
  await onScreen(page, 'Home');
});
