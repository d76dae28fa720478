import type { Page } from 'playwright-core';
import { type App, addressOf, signedIn, type tablet } from '../app.ts';

/** The workspace with the example tool and with what tests ask of the page. */
export async function openWith(app: App, size?: typeof tablet): Promise<Page> {
  const serve = app.server.next;
  app.server.next = (request, response) => {
    if (request.url?.startsWith('/cad/workspace')) request.url = '/e2e/tools/index.html';
    return serve?.(request, response);
  };
  const page = await signedIn(app, size);
  await page.goto(addressOf(app, '法兰盘 DN80'));
  await page.waitForSelector('[data-testid=model-view]');
  // The camera moves until the part fits.
  await page.waitForTimeout(1500);
  return page;
}
