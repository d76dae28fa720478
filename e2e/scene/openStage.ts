import type { Page } from 'playwright-core';
import { Kernel } from '../../service/model/kernel.ts';
import { writeFlatBuffer } from '../../service/model/messages/flatBuffer.ts';
import { type App, phone } from '../app.ts';
import { buildStage } from './buildStage.ts';

/** Built once for all tests of a file. */
const scripts = new Map<string, Promise<string>>();

/** Opens a page that holds just the workspace scene and what the named file here puts into it. */
export async function openStage(app: App, size = phone, name = 'stage'): Promise<Page> {
  const script = scripts.get(name) ?? buildStage(name);
  scripts.set(name, script);
  const code = await script;
  const serve = app.server.next;
  app.server.next = (request, response) => {
    if (request.url === '/stage.js') response.writeHead(200, { 'Content-Type': 'text/javascript' }).end(code);
    else if (request.url === '/stage.html')
      response
        .writeHead(200, { 'Content-Type': 'text/html' })
        .end(
          '<!doctype html><meta name="viewport" content="width=device-width"><script type="module" src="/stage.js"></script><body>',
        );
    else return serve?.(request, response);
  };
  const page = await app.open(size, '/stage.html');
  await page.waitForFunction(() => 'stage' in window);
  return page;
}

/** The address from which the page gets a sample part. */
export function servePart(app: App, name: string): string {
  const bytes = writeFlatBuffer(new Kernel().document(name).load());
  const serve = app.server.next;
  app.server.next = (request, response) => {
    if (request.url === `/${name}`) response.writeHead(200).end(bytes);
    else return serve?.(request, response);
  };
  return `/${name}`;
}
