import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { documentsOf } from '../service/documents.ts';
import { type App, button, signedIn, soon, test } from './app.ts';
import { loadOnDevice, weChat } from './device.ts';
import { fingers, hold } from './fingers.ts';

const card = (page: Page, name: string) =>
  page.locator('[data-route=DocumentList]').getByRole('button', { name: new RegExp(name) });

async function openProject(app: App, page: Page) {
  const project = app.data.projects.find(({ folderCode, inTrash }) => folderCode === '0' && !inTrash);
  await page.locator('li', { hasText: project?.projectName }).getByRole('button').first().click();
  await card(page, '法兰盘 DN80').waitFor();
  return project?.id ?? '';
}

/** Holds a card until its menu comes up, and chooses an entry. */
async function choose(page: Page, name: string, entry: string) {
  await hold(page, card(page, name));
  await button(page, entry).click();
}

test('a document opens in 3D inside the app, and back leads to its folder', async ({ app }) => {
  const page = await signedIn(app);
  await openProject(app, page);
  await card(page, '标准件').click();
  await card(page, '六角螺栓').click();
  await page.frameLocator('iframe').locator('canvas').first().waitFor();
  await page.goBack();
  await card(page, '六角螺栓').waitFor();
  await page.goBack();
  await card(page, '法兰盘 DN80').waitFor();
  await page.goBack();
  await page.locator('[data-route=DocumentList]').waitFor({ state: 'detached' });
});

test('a finger that pulls a folder aside uncovers where it lies, at the place that the user left', async ({
  app,
}) => {
  const page = await signedIn(app);
  await openProject(app, page);
  await page.mouse.move(200, 500);
  await page.mouse.wheel(0, 100);
  await page.waitForTimeout(300);
  const folder = card(page, '标准件');
  await folder.scrollIntoViewIfNeeded();
  const beside = card(page, '法兰盘 DN80');
  const place = await beside.boundingBox();
  await folder.click();
  await card(page, '六角螺栓').waitFor();
  expect(await beside.isVisible()).toBe(false);
  const touch = await fingers(page);
  await touch([[5, 400]], [[60, 401]], [[200, 402]]);
  await beside.waitFor();
  await touch([]);
  await card(page, '六角螺栓').waitFor({ state: 'detached' });
  expect(await beside.boundingBox()).toEqual(place);
});

test('a held card offers to rename and to delete its document', async ({ app }) => {
  const page = await signedIn(app);
  await openProject(app, page);
  await choose(page, '定位夹具', '重命名');
  await page.getByRole('dialog').getByRole('textbox').fill('夹具 二号');
  app.server.faults.push({ path: '/prod/documents/', delay: 5000, times: 1 });
  await button(page, '修改').click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await card(page, '夹具 二号').count()).toBe(1);

  await choose(page, '夹具 二号', '删除');
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await card(page, '夹具 二号').waitFor({ state: 'detached' });
});

test('a project stops showing the picture of a document as soon as that is deleted', async ({ app }) => {
  for (const project of app.data.projects) project.thumbnail = '';
  const page = await signedIn(app);
  const id = await openProject(app, page);
  await choose(page, '法兰盘 DN80', '删除');
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await card(page, '法兰盘 DN80').waitFor({ state: 'detached' });
  // The browser's own way back may still be taking leave of the dialog.
  await button(page, '返回').click();
  const name = app.data.projects.find(project => project.id === id)?.projectName;
  await page.locator('li', { hasText: name }).locator('img[src$=doc_housing]').waitFor();
});

test('a folder that the service refuses keeps its dialog', async ({ app }) => {
  const page = await signedIn(app);
  await openProject(app, page);
  app.server.faults.push({ path: '/createDocument', reply: { code: 500, message: '' }, times: 1 });
  await button(page, '新建').last().click();
  await button(page, '文件夹').click();
  await page.getByRole('dialog').getByRole('textbox').fill('图纸');
  await button(page, '确定').click();
  await page.getByText('创建失败，请稍后再试！').waitFor();
  await button(page, '确定').click();
  await card(page, '图纸').waitFor();
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test('a link to a document goes out through WeChat once an account is bound', async ({ app }) => {
  const page = await signedIn(app);
  await loadOnDevice(page, 'android', { ...weChat, 'CapacitorWechat.share': {} });
  await openProject(app, page);
  app.server.faults = [{ path: '/getthirdpartyinfoforuser', reply: { code: 200, data: [] }, times: 1 }];
  await choose(page, '法兰盘 DN80', '分享到微信');
  await page.locator('[data-route=BindAccount]').waitFor();
  await page.getByText('请先绑定微信账号').waitFor();
  await page.goBack();

  app.server.faults = [{ path: '/getthirdpartyinfoforuser', reply: { code: 200, data: [{ bound: true }] } }];
  await choose(page, '法兰盘 DN80', '分享到微信');
  await page.getByText('分享成功').waitFor();
});

test('a finished conversion opens its document from the tasks', async ({ app }) => {
  const page = await signedIn(app);
  await page.getByRole('tab', { name: '任务' }).click();
  await button(page, '文件转换').click();
  app.server.faults.push({ path: '/documentById/', reply: null, times: 1 });
  const conversion = page.locator('li:visible', { hasText: '成功' }).first();
  await conversion.click();
  await page.getByText('该文档不存在').waitFor();
  const refusal = { code: 403, message: '没有权限' };
  app.server.faults.push({ path: '/documentById/', reply: refusal, times: 1 });
  await conversion.click();
  await page.getByText(refusal.message).waitFor();
  await conversion.click();
  await page.locator('[data-route=Workspace] canvas').first().waitFor();
});

test('co-editors hear of a slow deletion when the user works among them by then', async ({ app }) => {
  const page = await signedIn(app);
  const project = await openProject(app, page);
  const reply = documentsOf(app.data, project).find(({ model }) => model === 'flange');
  app.server.faults.push({ path: '/documentById/', reply });
  let goOn = () => {};
  await page.route(/deleteDocument/, route => {
    goOn = () => void route.continue();
  });
  await choose(page, '定位夹具', '删除');
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await page.mouse.click(5, 5);
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.goBack();
  await page.getByRole('tab', { name: '任务' }).click();
  await button(page, '文件转换').click();
  await page.locator('li:visible', { hasText: '成功' }).first().click();
  await soon(() => expect(app.server.log).toContain('SUBSCRIBE /user/commandResult'));
  goOn();
  await soon(() => expect(app.server.log).toContain('SEND /syncDeleteDocument'));
});

test('a task whose document is slow opens nothing where the user has gone meanwhile', async ({ app }) => {
  const page = await signedIn(app);
  await page.getByText('任务', { exact: true }).click();
  await button(page, '文件转换').click();
  app.server.faults.push({ path: '/documentById/', delay: 2000 });
  const answer = page.waitForResponse(/documentById/);
  await page.locator('li:visible', { hasText: '成功' }).first().click();
  await page.getByText('项目', { exact: true }).click();
  await openProject(app, page);
  await answer;
  await page.waitForTimeout(500);
  await card(page, '标准件').click();
  await card(page, '六角螺栓').waitFor();
  expect(await page.locator('[data-route=Workspace]').count()).toBe(0);
});

test('back in the list a part shows as it was left, and the drawing that was made of it', async ({ app }) => {
  const page = await signedIn(app);
  const id = await openProject(app, page);
  const name = app.data.projects.find(project => project.id === id)?.projectName;
  const timeOfProject = () => page.locator('li', { hasText: name }).locator('time').textContent();
  const opened = await timeOfProject();
  const picture = card(page, '法兰盘 DN80').locator('img').last();
  await card(page, '法兰盘 DN80').click();
  const workspace = page.frameLocator('iframe');
  await workspace.getByRole('button', { name: '特征面板' }).click();
  await workspace.getByRole('button', { name: '工程图' }).click();
  await workspace.getByRole('button', { name: 'ISO_A3' }).click();
  await workspace.getByRole('button', { name: '取消' }).click();
  await workspace.getByRole('button', { name: '工程图' }).click();
  await workspace.getByRole('button', { name: 'ISO_A3', pressed: true }).waitFor();
  await workspace.getByRole('button', { name: '创建' }).click();
  await card(page, 'Drawing').waitFor();
  // Samples have a picture with a name until the app has drawn another one.
  await expect.poll(() => picture.getAttribute('src')).toMatch(/thumbnails\/[\da-f-]{36}$/);
  await picture.evaluate(image => (image as HTMLImageElement).decode());
  const { width, height, margin } = await picture.evaluate(shapeOf);
  // As it is seen from the corner of the room: neither stretched nor cut.
  expect(width / height).toBeCloseTo(1.4, 0);
  expect(height).toBeGreaterThan(90);
  expect(margin).toBeGreaterThan(0);

  await button(page, '返回').click();
  await soon(async () => expect(await timeOfProject()).not.toBe(opened));
});

/** How much of a picture is not clear, and how near that comes to its edge. */
async function shapeOf(image: HTMLElement | SVGElement) {
  const canvas = document.createElement('canvas');
  const [w, h] = [350, 180];
  Object.assign(canvas, { width: w, height: h });
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;
  context.drawImage(image as HTMLImageElement, 0, 0);
  const { data } = context.getImageData(0, 0, w, h);
  const shown = Array.from({ length: w * h }, (_, at) => at).filter(at => (data[4 * at + 3] ?? 0) > 0);
  const xs = shown.map(at => at % w);
  const ys = shown.map(at => Math.floor(at / w));
  const [left, right] = [Math.min(...xs), Math.max(...xs)];
  const [top, bottom] = [Math.min(...ys), Math.max(...ys)];
  return {
    width: right - left,
    height: bottom - top,
    margin: Math.min(left, w - 1 - right, top, h - 1 - bottom),
  };
}
