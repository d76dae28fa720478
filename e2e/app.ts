// The built app in a real browser, each test with a local service and a browser profile of its own:
//   test('...', async ({ app }) => { app.server.faults.push(...); const page = await app.open(); ... })
import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname } from 'node:path';
import { type Browser, type BrowserContext, chromium, type Locator, type Page } from 'playwright-core';
import { test as base, expect, inject, vi } from 'vitest';
import { documentsOf } from '../service/documents.ts';
import { createService, demoAccount, type Service } from '../service/main.ts';
import { nextPicture } from './fingers.ts';
import { asOldestPhone } from './oldestPhones.ts';
import { countDrawings, picturesWaitForRest } from './restingPicture.ts';

export const phone = { width: 390, height: 844 };
export const tablet = { width: 1024, height: 768 };

/** In milliseconds. With six times more work than cores, a document was still opening after 30 seconds. */
const patience = 60_000;

export type App = Service & {
  address: string;
  /** A page of its own profile: what one person on one device sees. It starts with the given session's cookie. */
  open(size?: typeof phone, path?: string, session?: string): Promise<Page>;
};

let browser: Promise<Browser> | undefined;

export const test = base.extend<{ sharpness: number; drawsModels: boolean; app: App }>({
  /** How many pixels the screen has in a unit of the page. One is drawn fastest. */
  sharpness: 1,
  drawsModels: true,
  app: async ({ task, sharpness, drawsModels }, use) => {
    const { contexts, close, ...app } = await startApp(sharpness, drawsModels);
    await use(app);
    if (task.result?.state === 'fail') await keepPictures(contexts, task.name);
    await close();
  },
});

/** A service of its own and the app for it. */
export async function startApp(sharpness = 1, drawsModels = true) {
  browser ??= chromium.connect(ownBrowser());
  const service = createService();
  const address = await service.server.listen();
  service.server.next = serveBuiltApp;
  const contexts: BrowserContext[] = [];
  const open: App['open'] = async (viewport = phone, path = '/', session = '') => {
    const context = await (await browser)?.newContext({
      viewport,
      deviceScaleFactor: sharpness,
      hasTouch: true,
      isMobile: true,
      reducedMotion: 'reduce',
      locale: 'zh-CN',
    });
    if (!context) throw new Error('no browser');
    contexts.push(context);
    context.setDefaultTimeout(patience);
    await context.addInitScript(asOldestPhone);
    await context.addInitScript(drawsModels ? countDrawings : leaveModelsOut);
    if (session) await context.addCookies([{ name: 'session', value: session, url: address }]);
    const page = await context.newPage();
    if (drawsModels) picturesWaitForRest(page);
    // Two pictures without models are alike, whatever happens to the models.
    else page.screenshot = () => Promise.reject(new Error('a test that looks at pixels has to be `seen`'));
    page.on('pageerror', error => console.error('page:', error));
    await page.goto(address + path);
    return page;
  };
  const close = async () => {
    await Promise.all(contexts.map(context => context.close()));
    await service.server.close();
  };
  return { ...service, address, open, contexts, close };
}

/** A test that looks at pixels, on a screen as sharp as a phone's. */
export const seen = test.extend({ sharpness: 2 });
/** A test that never looks at a model. Without a graphics card its pixels cost as much as all else. */
export const unseen = test.extend({ drawsModels: false });

/** The page prepares each frame as ever, and only the last step is missing. `drawModels` brings it back. */
function leaveModelsOut(): void {
  const { prototype } = WebGL2RenderingContext;
  const { drawArrays, drawArraysInstanced, drawElements, drawElementsInstanced } = prototype;
  const steps = { drawArrays, drawArraysInstanced, drawElements, drawElementsInstanced };
  for (const name of Object.keys(steps)) Object.assign(prototype, { [name]() {} });
  Object.assign(window, { drawModels: () => Object.assign(prototype, steps) });
}

/** The test files that run at once are numbered from 1. */
function ownBrowser(): string {
  const browsers = inject('browsers');
  return browsers[Number(process.env.VITEST_POOL_ID) % browsers.length] ?? '';
}

/** Signs the demo account in without the sign-in screen; the page starts with a live session. */
export function signedIn(app: App, size?: typeof phone, path = '/'): Promise<Page> {
  const session = 'e2e';
  app.data.sessions.set(session, demoAccount.id);
  return app.open(size, path, session);
}

/** Opens a document of the demo account's first project by its address, without the app around it. */
export const openDocument = (app: App, name: string, size?: typeof phone) =>
  signedIn(app, size, addressOf(app, name).slice(app.address.length));

/** The screen that the user looks at. */
export const top = (page: Page) => page.locator('[data-place=top]');
export const onScreen = (page: Page, route: string) =>
  page.waitForSelector(`[data-route=${route}][data-place=top]`);
export const button = (where: Page | Locator, name: string) =>
  where.getByRole('button', { name, exact: true });

/** Waits for what the app does sooner or later, because a busy machine takes its time. */
export const soon = (check: () => unknown) => vi.waitFor(async () => void (await check()), patience);

/** The next request to `path` goes out only after `look`: what passes with the answer stands until then. */
export const beforeAnswer = (page: Page, path: string, look: () => Promise<unknown>) =>
  page.route(
    url => url.pathname.includes(path),
    async route => {
      await look();
      await route.continue();
    },
    { times: 1 },
  );

/** The 3D view that is shown. The result waits until it has gone: when a model loads anew, the next view is there at once. */
export async function presentView(page: Page) {
  const view = await page.waitForSelector('[data-testid=model-view]');
  return () => soon(async () => expect(await view.evaluate(({ isConnected }) => isConnected)).toBe(false));
}

/** The address of a document of the demo account's first project. */
export function addressOf(app: App, name: string): string {
  const project = app.data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  const document = documentsOf(app.data, project).find(({ documentName }) => documentName === name);
  return `${app.address}/cad/workspace/p/${project}/d/${document?.id}`;
}

async function keepPictures(contexts: BrowserContext[], name: string): Promise<void> {
  const pages = contexts.flatMap(context => context.pages());
  const file = (place: number) => `e2e/failures/${name.replace(/[^\p{L}\d]+/gu, '-')}-${place}.png`;
  const keep = async (page: Page, place: number) => {
    const { width, height } = page.viewportSize() ?? phone;
    Reflect.deleteProperty(page, 'screenshot');
    for (const frame of page.frames()) await frame.evaluate('window.drawModels?.()');
    // Another size makes the app draw anew.
    await page.setViewportSize({ width, height: height + 1 });
    await nextPicture(page);
    await page.screenshot({ path: file(place) });
  };
  await Promise.all(pages.map(keep));
}

export const types: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.mjs': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.wasm': 'application/wasm',
};

async function serveBuiltApp(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const path = new URL(request.url ?? '/', 'http://localhost').pathname;
  // Addresses without an ending are the app's own, such as the web workspace's.
  const file = extname(path) ? path : '/index.html';
  const content = await readFile(`dist${file}`).catch(() => undefined);
  response.writeHead(content ? 200 : 404, { 'Content-Type': types[extname(file)] ?? 'text/plain' });
  // The page's own first script doesn't reach its workers.
  if (request.headers['sec-fetch-dest'] === 'worker') response.write(asOldestPhone);
  response.end(content);
}
