import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { colleagueAccount } from '../service/main.ts';
import { share } from '../service/sharing.ts';
import { beforeAnswer, button, onScreen, phone, signedIn, soon, test } from './app.ts';
import { fingers, flick, nextPicture, pressedAfterChange } from './fingers.ts';

const row = (page: Page, name: string) => page.locator('li', { hasText: name });

async function swipe(page: Page, name: string) {
  const box = await row(page, name).boundingBox();
  if (!box) throw new Error(`${name} is not there`);
  const touch = await fingers(page);
  await touch([[300, box.y + 40]], [[250, box.y + 42]], [[200, box.y + 43]], [[150, box.y + 44]], []);
  await page.waitForTimeout(350);
}

test('a project is made, renamed, put into the recycle bin and restored', async ({ app }) => {
  const page = await signedIn(app);
  await button(page, '搜索').click();
  await page.getByPlaceholder('搜索的项目名称').fill('台架 1');
  await button(page, '搜索').click();
  await page.getByText('暂无数据').waitFor();
  await button(page, '新建').click();
  await button(page, '项目').click();
  await page.getByRole('dialog').getByRole('textbox').fill('测试台架');
  await button(page, '确定').click();
  await row(page, '测试台架').waitFor();

  const { y = 0 } = (await row(page, '测试台架').boundingBox()) ?? {};
  await flick(page, [330, y + 40], [290, y + 40], [240, y + 41], [190, y + 42], [140, y + 42]);
  await page.waitForTimeout(350);
  await row(page, '测试台架').getByText('重命名').tap();
  await page.getByRole('dialog').getByRole('textbox').fill('测试台架 二号');
  await button(page, '修改').click();
  await row(page, '测试台架 二号').waitFor();

  await swipe(page, '测试台架 二号');
  await row(page, '测试台架 二号').getByText('删除').click();
  app.server.faults.push({ path: '/putintotrash', reply: { code: 500 }, times: 1 });
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  const failure = page.locator('[role=status][data-visible=true]', { hasText: '操作失败' });
  await failure.waitFor();
  expect(await row(page, '测试台架 二号').count()).toBe(1);
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await row(page, '测试台架 二号').waitFor({ state: 'detached' });

  app.data.folders = app.data.folders.filter(({ inTrash }) => !inTrash);
  await button(page, '回收站').click();
  await swipe(page, '测试台架 二号');
  await row(page, '测试台架 二号').getByText('恢复').click();
  await failure.waitFor({ state: 'detached' });
  // Every try has to fail, because the browser itself repeats a request whose connection has broken.
  app.server.faults = [{ path: '/restore', cut: true }];
  await page.getByRole('dialog').last().getByRole('button', { name: '恢复' }).click();
  // It may have been restored, so the user sees the list before he tries again.
  await page.getByText('没有收到答复').waitFor();
  await page.getByText('确定恢复').waitFor({ state: 'detached' });
  app.server.faults = [];
  await swipe(page, '测试台架 二号');
  await row(page, '测试台架 二号').getByText('恢复').click();
  await page.getByRole('dialog').last().getByRole('button', { name: '恢复' }).click();
  await page.getByText('确定恢复').waitFor({ state: 'detached' });
  await button(page, '返回').click();
  await row(page, '测试台架 二号').waitFor();
});

test('a mouse swipes a row open by its picture', async ({ app }) => {
  const page = await signedIn(app);
  await row(page, '减速器系列').locator('img').first().hover();
  await page.mouse.down();
  const { x = 0, y = 0 } = (await row(page, '减速器系列').boundingBox()) ?? {};
  await page.mouse.move(x + 5, y + 50, { steps: 5 });
  await page.mouse.up();
  const rename = row(page, '减速器系列').getByText('重命名');
  await soon(async () => expect((await rename.boundingBox())?.x).toBeLessThan(phone.width - 100));
});

test('what was restored elsewhere is not deleted, and leaves the bin that still lists it', async ({
  app,
}) => {
  const project = app.data.projects.find(({ inTrash, ownerId }) => inTrash && ownerId === '1');
  if (!project) throw new Error('the bin is empty');
  app.data.folders = app.data.folders.filter(({ inTrash }) => !inTrash);
  const page = await signedIn(app);
  await button(page, '回收站').click();
  await swipe(page, project.projectName);
  project.inTrash = false;
  await row(page, project.projectName).getByText('删除').click();
  await button(page.getByRole('dialog').last(), '删除').click();
  await page.getByText('已不在回收站中').waitFor();
  await page.getByText('确定删除').waitFor({ state: 'detached' });
  await page
    .getByRole('dialog')
    .locator('li', { hasText: project.projectName })
    .waitFor({ state: 'detached' });
  expect(app.data.projects).toContain(project);
});

test('a project that was deleted elsewhere leaves the list when the user opens it', async ({ app }) => {
  const project = app.data.projects.find(
    item => item.ownerId === '1' && item.folderCode === '0' && !item.inTrash,
  );
  Object.assign(project ?? {}, { projectName: '别处' });
  const page = await signedIn(app);
  await row(page, '别处').waitFor();
  Object.assign(project ?? {}, { inTrash: true });
  await row(page, '别处').getByRole('button').first().click();
  await page.getByText('项目不存在').waitFor();
  await page.goBack();
  await row(page, '别处').waitFor({ state: 'detached' });
});

test('a new project and a share show as soon as the lists are answered again', async ({ app }) => {
  const page = await signedIn(app);
  await row(page, '泵与阀门').waitFor();
  await button(page, '新建').click();
  await button(page, '项目').click();
  await page.getByRole('dialog').getByRole('textbox').fill('测试台架');
  app.server.faults = [{ path: '/myprojects', cut: true }];
  await button(page, '确定').click();
  await page.getByText('加载失败').waitFor();
  app.server.faults = [{ path: '/shareInfos', cut: true }];
  await row(page, '测试台架').getByRole('button', { name: '分享' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByText('加载失败').waitFor();
  await dialog.getByRole('textbox').fill(colleagueAccount.username);
  await button(dialog, '分享').last().click();
  await soon(() => expect(app.data.shares.at(-1)?.targetName).toBe(colleagueAccount.username));
  app.server.faults = [];
  await dialog.locator('li', { hasText: colleagueAccount.username }).waitFor();
});

test('a hasty finger makes one project, however often it presses', async ({ app }) => {
  const page = await signedIn(app);
  await button(page, '新建').click();
  await button(page, '项目').click();
  // A message's turn comes before the next picture, so one press falls between the answer and the closing.
  await button(page, '确定').evaluate((press: HTMLElement) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      if (!press.isConnected) return port1.close();
      press.click();
      port2.postMessage('again');
    };
    port2.postMessage('first');
  });
  await row(page, '新建项目').first().waitFor();
  expect(app.data.projects.filter(({ projectName }) => projectName === '新建项目')).toHaveLength(1);
});

test('keys reach what a swipe uncovers, and the row stands in its place afterwards', async ({ app }) => {
  const page = await signedIn(app);
  const name = page.getByText('泵与阀门');
  const place = await name.boundingBox();
  const option = row(page, '泵与阀门').getByText('重命名');
  await option.focus();
  expect(await name.boundingBox()).not.toEqual(place);
  await option.press('Enter');
  await page.keyboard.press('Escape');
  await soon(async () => expect(await name.boundingBox()).toEqual(place));
});

test('a second finger puts a row back that the first one has begun to open', async ({ app }) => {
  const page = await signedIn(app);
  const name = page.getByText('泵与阀门');
  const place = await name.boundingBox();
  const y = (place?.y ?? 0) + 20;
  const touch = await fingers(page);
  const second: [number, number] = [200, y];
  await touch([[330, y]], [[290, y + 1]], [[250, y + 2]]);
  expect(await name.boundingBox()).not.toEqual(place);
  await touch([[250, y + 2], second], [[240, y + 2], second], [second], []);
  await soon(async () => expect(await name.boundingBox()).toEqual(place));
});

test('a project whose picture is lost shows the default one', async ({ app }) => {
  app.server.faults.push({ path: '/prod/thumbnails/', reply: { code: 404 } });
  const page = await signedIn(app);
  const picture = row(page, '私有').locator('img').first();
  await picture.scrollIntoViewIfNeeded();
  await soon(async () =>
    expect(await picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0),
  );
});

test('a slow rename keeps nobody from the next one, whose dialog its answer leaves open', async ({ app }) => {
  const page = await signedIn(app);
  const dialog = page.getByRole('dialog');
  app.server.faults.push({ path: '/renamefolder', delay: 3000, times: 1 });
  await swipe(page, '泵与阀门');
  await row(page, '泵与阀门').getByText('重命名').click();
  await dialog.getByRole('textbox').fill('阀门');
  await button(page, '修改').click();
  await button(dialog, '关闭').last().click();

  await swipe(page, '标准件库');
  await row(page, '标准件库').getByText('重命名').click();
  await row(page, '阀门').waitFor();
  await dialog.getByRole('textbox').fill('标准件');
  await button(page, '修改').click();
  await dialog.waitFor({ state: 'detached' });
  await page.getByText('标准件', { exact: true }).waitFor();
});

test('a new name shows and a deleted project is gone as soon as the dialog closes, also in a search', async ({
  app,
}) => {
  const deep = app.data.projects.find(
    item => item.ownerId === '1' && item.folderCode !== '0' && !item.inTrash,
  );
  Object.assign(deep ?? {}, { projectName: '深处' });
  const page = await signedIn(app);
  const dialog = page.getByRole('dialog');
  const choose = async (name: string, option: string) => {
    await swipe(page, name);
    await row(page, name).getByText(option).click();
  };
  const rename = async (name: string, newName: string) => {
    await choose(name, '重命名');
    await dialog.getByRole('textbox').fill(newName);
    await button(page, '修改').click();
    await dialog.waitFor({ state: 'detached' });
    expect(await row(page, newName).count()).toBe(1);
  };
  await row(page, '泵与阀门').waitFor();
  app.server.faults = [{ path: '/getfolders', delay: 5000 }];
  await rename('泵与阀门', '水泵');

  await page.getByLabel('搜索').click();
  await page.getByPlaceholder('搜索的项目名称').fill('深');
  await page.getByLabel('搜索').click();
  await row(page, '深处').waitFor();
  app.server.faults = [{ path: '/search/', delay: 5000 }];
  await rename('深处', '深海');
  await choose('深海', '删除');
  await button(dialog, '删除').click();
  await dialog.waitFor({ state: 'detached' });
  expect(await row(page, '深海').count()).toBe(0);
});

test('the next name for sharing can be typed while the service looks for the one before', async ({ app }) => {
  const page = await signedIn(app);
  await row(page, '泵与阀门').getByRole('button', { name: '分享' }).click();
  const dialog = page.getByRole('dialog');
  const name = dialog.getByRole('textbox');
  const share = button(dialog, '分享').last();
  app.server.faults.push({ path: '/shareFolder', delay: 1500 });
  for (const [given, next, told] of [
    ['nobody', colleagueAccount.username, page.getByText('“nobody”：用户不存在')],
    [colleagueAccount.username, 'nobody', dialog.locator('li', { hasText: colleagueAccount.username })],
  ] as const) {
    await name.fill(given);
    await share.click();
    await name.fill(next);
    await told.waitFor();
    expect([await name.inputValue(), await dialog.getByRole('alert').count()]).toEqual([next, 0]);
  }
  await share.click();
  await dialog.getByRole('alert').waitFor();
  await name.fill('somebody');
  await share.click();
  await button(dialog, '关闭').last().click();
  await page.getByText('“somebody”：用户不存在').waitFor();

  // A tap beside the dialog only hides it.
  const open = row(page, '泵与阀门').getByRole('button', { name: '分享' });
  await open.click();
  expect(await name.inputValue()).toBe('');
  await name.fill('nobody');
  await share.click();
  await dialog.getByRole('alert').waitFor();
  await page.touchscreen.tap(195, 20);
  await dialog.waitFor({ state: 'detached' });
  await open.click();
  expect([await name.inputValue(), await dialog.getByRole('alert').count()]).toEqual(['nobody', 1]);

  // Nobody is proposed for something else that the user shares.
  await name.fill(colleagueAccount.username);
  await share.click();
  await page.touchscreen.tap(195, 20);
  await dialog.waitFor({ state: 'detached' });
  await row(page, '标准件库').getByRole('button', { name: '分享' }).click();
  expect(await name.inputValue()).toBe('');
  // Nor does the late answer take away who comes next there.
  await name.fill(colleagueAccount.username);
  await page.waitForTimeout(1800);
  expect(await name.inputValue()).toBe(colleagueAccount.username);
  // Whoever is back before the answer sees what it brings.
  await share.click();
  await page.touchscreen.tap(195, 20);
  await dialog.waitFor({ state: 'detached' });
  await row(page, '标准件库').getByRole('button', { name: '分享' }).click();
  await dialog.locator('li', { hasText: colleagueAccount.username }).waitFor();
});

test('a finger on its way to the close icon takes back no share that comes in under it', async ({ app }) => {
  const folder = app.data.folders.find(({ folderName }) => folderName === '泵与阀门');
  if (!folder) throw new Error('no folder');
  for (const username of app.data.colleagues.slice(0, 2))
    share(app.data, folder, { id: username, username }, { permission: 'Write', accessRights: [] });
  const page = await signedIn(app);
  app.server.faults.push({ path: '/shareInfos', delay: 1000 });
  await row(page, '泵与阀门').getByRole('button', { name: '分享' }).click();
  const close = button(page.getByRole('dialog'), '关闭').last();
  const pressed = close.evaluate(icon => {
    const { x, y, width, height } = icon.getBoundingClientRect();
    const look = () => document.elementFromPoint(x + width / 2, y + height / 2)?.closest('button')?.ariaLabel;
    return new Promise(resolve => {
      new MutationObserver(() => resolve(look())).observe(icon.closest('form') ?? icon, { childList: true });
    });
  });
  expect(await pressed).toBeUndefined();
});

test('folders open inside one another in the chosen order, and back leads up one level at a time', async ({
  app,
}) => {
  const page = await signedIn(app);
  const title = page.locator('[data-place=top] h1');
  const sortBy = async (field: string, marked?: string) => {
    await button(page, '排序').last().click();
    const items = page.getByRole('menuitem');
    expect(await items.filter({ has: page.locator('img') }).allTextContents()).toEqual(
      marked ? [marked] : [],
    );
    await items.filter({ hasText: field }).click();
  };
  await sortBy('名称');
  await page.getByText('减速器系列').click();
  await page.getByText('外购件').click();
  await expect.poll(() => title.textContent()).toBe('外购件');
  await page.locator('[data-place=top] li', { hasText: '私有' }).first().waitFor();
  await sortBy('作者', '名称');
  await page.goBack();
  await expect.poll(() => title.textContent()).toBe('减速器系列');
  await page.locator('[data-place=top] li', { hasText: '外购件' }).waitFor();
  await button(page, '返回').last().click();
  await expect.poll(() => title.textContent()).toBe('Volmera');
  await sortBy('名称', '作者');
});

test('what is shared stays in the order of the times that its rows show, whatever is chosen in a folder', async ({
  app,
}) => {
  const page = await signedIn(app);
  await page.getByText('已与我分享').click();
  await page.getByText('供应商来图').click();
  await onScreen(page, 'FolderList');
  // The first press puts the latest first, the second the oldest.
  for (let press = 0; press < 2; press += 1) {
    await button(page, '排序').last().click();
    await page.getByRole('menuitem', { name: '编辑时间' }).click();
  }
  await page.goBack();
  await onScreen(page, 'Home');
  const times = await row(page, '（协作）').locator('time').allTextContents();
  expect(times.length).toBeGreaterThan(5);
  expect(times).toEqual([...times].sort());
});

test('the way back from a folder leads to the rows that the user left, and then to what has changed', async ({
  app,
}) => {
  const outer = app.data.folders.find(({ folderName }) => folderName === '减速器系列');
  if (!outer) throw new Error('no folder');
  const inner = (at: number) => ({
    ...outer,
    id: `inner ${at}`,
    folderName: `夹 ${at}`,
    folderCode: outer.id,
  });
  app.data.folders.push(...Array.from({ length: 14 }, (_, at) => inner(at)));
  const page = await signedIn(app);
  const level = page.locator('[data-place=top]');
  const title = level.locator('h1');
  const last = level.getByText('夹 13', { exact: true });
  await page.getByText('减速器系列').click();
  await last.scrollIntoViewIfNeeded();
  const place = await last.boundingBox();
  await last.click();
  await expect.poll(() => title.textContent()).toBe('夹 13');

  app.data.folders = app.data.folders.filter(({ id }) => id !== 'inner 12');
  await beforeAnswer(page, `/getfolders/${outer.id}`, async () => {
    await expect.poll(() => title.textContent()).toBe('减速器系列');
    expect(await last.boundingBox()).toEqual(place);
  });
  await page.goBack();
  await level.getByText('夹 12', { exact: true }).waitFor({ state: 'detached' });

  await last.click();
  await expect.poll(() => title.textContent()).toBe('夹 13');
  // Faster than anything is drawn.
  await page.evaluate(() => {
    history.back();
    addEventListener('popstate', () => history.back(), { once: true });
  });
  await expect.poll(() => title.textContent()).toBe('Volmera');
});

test('a project that was worked on comes first, and the next one stays where it was', async ({ app }) => {
  const page = await signedIn(app);
  const own = app.data.projects.filter(({ ownerId, folderCode }) => ownerId === '1' && folderCode === '0');
  const [above, project, next] = own.slice(7);
  if (!above || !project || !next) throw new Error('no projects');
  await row(page, next.projectName).scrollIntoViewIfNeeded();
  const placeOf = (name: string) => row(page, name).boundingBox();
  const place = await placeOf(next.projectName);
  await row(page, project.projectName).click();
  await onScreen(page, 'DocumentList');
  project.lastEditTime = Date.now();
  let pressed: Promise<unknown> | undefined;
  await beforeAnswer(page, '/myprojects', async () => {
    await onScreen(page, 'Home');
    const moved = await row(page, above.projectName).elementHandle();
    pressed = moved?.evaluate(pressedAfterChange);
    await nextPicture(page);
  });
  await page.goBack();
  await soon(async () => expect((await placeOf(project.projectName))?.y).toBeLessThan(0));
  expect(await placeOf(next.projectName)).toEqual(place);
  // A finger that is on its way while the rows move presses none.
  expect(await pressed).toBeUndefined();
});

test('tasks and shares show how things stand whenever the user comes to them', async ({ app }) => {
  const page = await signedIn(app);
  const tab = (name: string) => page.getByRole('tab', { name }).click();
  await button(page, '已与我分享').click();
  await row(page, '供应商来图').waitFor();
  await tab('任务');
  const [task] = app.data.tasks.filter(({ type }) => type === 'UPLOAD');
  if (!task) throw new Error('no task');
  const first = page.locator('li:visible').first();
  await first.waitFor();
  for (const folder of app.data.folders)
    folder.folderName = folder.folderName.replace('供应商来图', '供应商图纸');
  await tab('项目');
  await row(page, '供应商图纸').waitFor();
  await row(page, '（协作）').first().click();
  await onScreen(page, 'DocumentList');
  for (const folder of app.data.folders)
    folder.folderName = folder.folderName.replace('供应商图纸', '供应商来图');
  await page.goBack();
  await row(page, '供应商来图').waitFor();
  app.data.tasks.unshift({ ...task, id: 'new', name: '新任务.step' });
  app.server.faults.push({ path: '/getTasksByPage', delay: 1000, times: 1 });
  await tab('任务');
  expect(await first.isVisible()).toBe(true);
  await page.getByText('新任务.step').waitFor();
});

test('a copy of a public project appears among the own ones', async ({ app }) => {
  const page = await signedIn(app);
  await button(page, '公开项目').click();
  const name =
    app.data.projects.find(
      ({ folderCode, ownerId, privateOwned }) => folderCode === '0' && ownerId !== '1' && !privateOwned,
    )?.projectName ?? '';
  await row(page, name).first().waitFor();
  await swipe(page, name);
  await beforeAnswer(page, '/copyproject', () => page.getByText('正在复制...').waitFor());
  await row(page, name).getByText('复制', { exact: true }).click();
  await page.getByText('复制成功').waitFor();
  await row(page, name).first().waitFor();
});

test('a list of 2,000 projects holds few rows, scrolls on to the last one, and gives way to a short one', async ({
  app,
}) => {
  const [sample] = app.data.projects.filter(({ ownerId }) => ownerId === '1');
  const folder = app.data.folders.find(({ folderName }) => folderName === '外购件');
  if (!sample || !folder) throw new Error('no samples');
  const many = Array.from({ length: 2000 }, (_, at) => ({ id: `many ${at}`, projectName: `零件 ${at}` }));
  app.data.projects.push(...many.map(project => ({ ...sample, ...project, folderCode: folder.id })));
  const page = await signedIn(app);
  await page.route('**/myprojects/**', route =>
    route.continue({ url: route.request().url().replace('pageSize=10', 'pageSize=3000') }),
  );
  await page.getByText('减速器系列').click();
  await page.getByText('外购件').click();
  const rows = page.locator('[data-place=top] li');
  await rows.filter({ hasText: '零件 0' }).first().waitFor();
  await rows.first().evaluate(first => {
    let scroller = first.parentElement;
    while (scroller && scroller.scrollHeight <= scroller.clientHeight) scroller = scroller.parentElement;
    scroller?.scrollTo({ top: scroller.scrollHeight });
  });
  await rows.filter({ hasText: '零件 1999' }).waitFor();
  expect(await rows.count()).toBeLessThan(60);

  await page.locator('[data-place=top] nav').getByText('减速器系列').click();
  await rows.filter({ hasText: '外购件' }).waitFor();
});

test('a list that is turned with the phone keeps its place', async ({ app }) => {
  const page = await signedIn(app);
  const rows = page.locator('li:visible');
  for (const place of [16, 26]) await rows.nth(place).scrollIntoViewIfNeeded();
  await nextPicture(page);
  const first = () =>
    page.evaluate(() => document.elementFromPoint(innerWidth / 4, 150)?.closest('li')?.textContent ?? '');
  const upright = await first();
  await page.setViewportSize({ width: phone.height, height: phone.width });
  await soon(async () =>
    expect((await rows.filter({ hasText: upright }).boundingBox())?.y).toBeLessThan(200),
  );
  await page.setViewportSize(phone);
  await soon(async () => expect(await first()).toBe(upright));
});

test('a list can be pulled down to be loaded anew', async ({ app }) => {
  const page = await signedIn(app);
  await row(page, '行星减速器').first().waitFor();
  const loads = () => app.server.log.filter(path => path.includes('/myprojects/')).length;
  const before = loads();
  const touch = await fingers(page);
  await touch(...[300, 340, 400, 460, 520].map((y): [number, number][] => [[200, y]]), []);
  await soon(() => expect(loads()).toBe(before + 1));
});

test('a name of any length leaves the list as quick as ever', async ({ app }) => {
  const project = app.data.projects.find(({ ownerId, folderCode }) => ownerId === '1' && folderCode === '0');
  if (project) project.projectName = `${'长'.repeat(20_000)}末尾`;
  const page = await signedIn(app);
  await page.getByText('末尾').waitFor({ timeout: 10_000 });
  await button(page, '新建').click({ timeout: 10_000 });
});
