import type { Page } from 'playwright-core';
import { build } from 'vite';
import { writeFlatBuffer } from '../../service/model/flatBuffer.ts';
import { Kernel } from '../../service/model/kernel.ts';
import { type App, phone } from '../app.ts';

const scripts = new Map<string, Promise<string>>();

/** Builds a page's script once for all tests of a file. */
async function scriptOf(name: string): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      lib: { entry: `e2e/scene/${name}.ts`, formats: ['es'] },
      // The page gets one file, also of what the app loads later.
      rolldownOptions: { output: { codeSplitting: false } },
    },
  });
  const [output] = [built].flat();
  return output && 'output' in output ? output.output[0].code : '';
}

/** Opens a page that holds just the workspace scene and what the named file here puts into it. */
export async function openStage(app: App, size = phone, name = 'stage'): Promise<Page> {
  const script = scripts.get(name) ?? scriptOf(name);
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
