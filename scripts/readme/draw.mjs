// Draws the picture at the top of the README from the app itself: `node scripts/readme/draw.mjs`.
import { chromium } from 'playwright-core';
import { createServer, runnerImport } from 'vite';
import { findChromium } from '../chromium.mjs';

const load = async path => (await runnerImport(path, { logLevel: 'error' })).module;
const { createService, demoAccount } = await load('./service/main.ts');
const { documentsOf } = await load('./service/documents.ts');
const { server, data } = createService();
const vite = await createServer({
  appType: 'spa',
  logLevel: 'error',
  // A page loads itself anew when Vite finds a package that it hasn't prepared yet.
  server: { middlewareMode: true, ws: { server: server.http }, watch: null },
});
server.next = vite.middlewares;
const address = await server.listen();
data.sessions.set('readme', demoAccount.id);
const { id: project } = data.projects.find(({ ownerId }) => ownerId === '1');

const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ['--no-sandbox', '--use-gl=angle', '--use-angle=swiftshader', '--enable-unsafe-swiftshader'],
});
const phone = await browser.newContext({
  viewport: { width: 390, height: 797 },
  deviceScaleFactor: 2,
  hasTouch: true,
  isMobile: true,
  locale: 'zh-CN',
});
await phone.addCookies([{ name: 'session', value: 'readme', url: address }]);

/** What a phone shows of a document after `steps`, as a data address. */
async function photograph(name, steps = async () => {}) {
  const { id } = documentsOf(data, project).find(({ documentName }) => documentName === name);
  const page = await phone.newPage();
  await page.goto(`${address}/cad/workspace/p/${project}/d/${id}`);
  await page.getByText('测量', { exact: true }).waitFor();
  await rest(page);
  await steps(page);
  const picture = await rest(page);
  await page.close();
  return `data:image/png;base64,${picture}`;
}

/** Waits until nothing moves any more. */
async function rest(page, last = '') {
  await page.waitForTimeout(1000);
  const picture = (await page.screenshot()).toString('base64');
  return picture === last ? picture : rest(page, picture);
}

const measured = await photograph('法兰盘 DN80', async page => {
  await page.getByText('测量', { exact: true }).click();
  await rest(page);
  await page.touchscreen.tap(196, 290);
});
const turned = await photograph('管道视镜', async page => {
  await page.mouse.move(195, 600);
  await page.mouse.down();
  await page.mouse.move(175, 560, { steps: 4 });
  await page.mouse.up();
});
const cut = await photograph('管道视镜', async page => {
  await page.getByText('剖视图', { exact: true }).click();
  await page.getByText('前视基准面', { exact: true }).click();
  await page.getByText('确认', { exact: true }).click();
});

const sheet = await browser.newPage({ viewport: { width: 1500, height: 980 } });
await sheet.setContent(`
  <style>
    body { margin: 0; height: 100vh; display: flex; align-items: center; justify-content: center; gap: 70px;
      background: linear-gradient(160deg, #f4f7fb, #cfdcf0) }
    figure { margin: 0; padding: 47px 0 0; width: 390px; box-sizing: border-box; overflow: hidden; position: relative;
      background: #15325c; border-radius: 50px; box-shadow: 0 0 0 11px #0b1322, 0 30px 60px 10px #15325c55 }
    figure::before { content: ''; position: absolute; top: 13px; left: 145px; width: 100px; height: 27px;
      border-radius: 14px; background: #0b1322 }
    img { display: block; width: 100% }
  </style>
  ${[measured, turned, cut].map(picture => `<figure><img src="${picture}"></figure>`).join('')}`);
await sheet.screenshot({ path: 'scripts/readme/app.jpg', type: 'jpeg', quality: 82 });
await browser.close();
await vite.close();
await server.close();
