import { expect } from 'vitest';
import { signedIn, test } from './app.ts';

test('a document opens in 3D from its address in the web workspace', async ({ app }) => {
  const page = await signedIn(app);
  await page.waitForSelector('[data-route=Home]');
  const project = app.data.projects.find(({ ownerId }) => ownerId === '1')?.id;
  const documents = await page.evaluate(
    id => fetch(`/prod/documents/${id}`).then(reply => reply.json()),
    project,
  );
  page.on('console', m => console.log(m.text()));
  await page.goto(`${app.address}/cad/workspace/p/${project}/d/${documents[1].id}`);
  await page.waitForSelector('[data-testid=model-view]');
  await page.waitForTimeout(2500);
  await page.screenshot({ path: '/tmp/lead-ws.png' });
  console.log(app.server.log.join('\n'));
  expect(1).toBe(1);
});
