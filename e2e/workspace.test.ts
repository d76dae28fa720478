import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import { documentsOf } from '../service/documents.ts';
import { signedIn, tablet, test } from './app.ts';

/** What the hub sends to a page. */
function received(page: Page): () => string {
  const frames: string[] = [];
  page.on('websocket', socket => socket.on('framereceived', ({ payload }) => frames.push(String(payload))));
  return () => frames.join('\n');
}

test('two people who open the same document see each other come and go', async ({ app }) => {
  const project = app.data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  const flange = documentsOf(app.data, project).find(({ sample }) => sample === 'flange');
  const address = `${app.address}/cad/workspace/p/${project}/d/${flange?.id}`;
  const pages = [await signedIn(app), await signedIn(app, tablet)] as const;
  const [first, second] = pages;
  const [toFirst, toSecond] = [received(first), received(second)];
  for (const page of pages) {
    await page.goto(address);
    await page.waitForSelector('[data-testid=model-view]');
  }
  expect(toSecond()).toContain('\n\n[{"connectionId":');
  const arrivals = () => toFirst().match(/destination:\/addCoeditor/g)?.length;
  await vi.waitFor(() => expect(arrivals()).toBe(2));
  await second.close();
  await vi.waitFor(() => expect(toFirst()).toContain('destination:/removeCoeditor'));
});
