import type { Page } from 'playwright-core';
import { type App, openDocument, type tablet } from '../app.ts';
import { nextPicture } from '../fingers.ts';
import type { Tools } from './main.tsx';

declare const tools: Tools;

/** The workspace with the example tool and with what tests ask of the page. */
export async function openWith(app: App, size?: typeof tablet, name = '法兰盘 DN80'): Promise<Page> {
  const serve = app.server.next;
  app.server.next = (request, response) => {
    if (request.url?.startsWith('/cad/workspace')) request.url = '/e2e/tools/index.html';
    return serve?.(request, response);
  };
  const page = await openDocument(app, name, size);
  await page.waitForSelector('[data-testid=model-view]');
  await untilStill(page);
  return page;
}

export async function untilStill(page: Page): Promise<void> {
  await nextPicture(page);
  await page.waitForFunction(() => tools.isStill());
}

/** Where the user sees a planar face, beside a panel that he has just opened. */
export async function planarFace(page: Page): Promise<[x: number, y: number]> {
  await nextPicture(page);
  // Whoever taps sooner has aimed at what showed before.
  await page.waitForTimeout(300);
  const place = await page.waitForFunction(() => tools.planarFace());
  return (await place.jsonValue()) ?? [0, 0];
}

export const tapPlanarFace = async (page: Page) => page.touchscreen.tap(...(await planarFace(page)));
