import { expect } from 'vitest';
import { runOnPart } from '../service/model/commands.ts';
import { writeFlatBuffer } from '../service/model/flatBuffer.ts';
import { PartDocument } from '../service/model/PartDocument.ts';
import { test } from './app.ts';
import { crowd } from './scene/crowd.ts';
import { openStage } from './scene/openStage.ts';
import type { Part } from './scene/partStage.ts';
import type { Stage } from './scene/stage.ts';

declare const part: Part;
declare const stage: Stage;

test('bodies that are drawn together look as if each was drawn alone, whatever happens to them', {
  timeout: 120_000,
}, async ({ app }) => {
  const document = new PartDocument(crowd);
  let message = document.load();
  const page = await openStage(app, undefined, 'partStage');
  await page.route('**/message', route => route.fulfill({ body: Buffer.from(writeFlatBuffer(message)) }));
  const run = async (Type: string, parameters: object = {}, Hid = 0) => {
    message = runOnPart(document, [{ Type, Hid, Config: JSON.stringify(parameters), FeatureUUID: '' }]);
    await page.evaluate(() => part.change('/message'));
  };
  const show = (IsVisible: boolean) =>
    run('setEntityVisible', { EntityIds: ['body5', 'body6', 'body80'], IsVisible });
  const calls = (together: boolean) => page.evaluate(on => part.drawTogether(on), together);
  const pictures = async (together: boolean) => {
    await calls(together);
    const view = await page.screenshot({ clip: { x: 0, y: 250, width: 390, height: 350 } });
    return [view.toString('base64'), await page.evaluate(() => part.thumbnail())];
  };
  const compare = async (step: string) => {
    const [together, alone] = [await pictures(true), await pictures(false)];
    expect(together[0] === alone[0], `${step}, view`).toBe(true);
    expect(together[1] === alone[1], `${step}, thumbnail`).toBe(true);
  };

  const steps: Record<string, () => Promise<unknown>> = {
    open: () => page.evaluate(() => part.open('/message')),
    hide: () => show(false),
    show: () => show(true),
    colour: () =>
      run('setEntityColor', { EntityId: document.idOf('body30'), ColorVal: '#00ff00', Opacity: 1 }),
    suppress: () => run('suppressFeature', {}, document.idOfFeature('body50')),
    undo: () => run('undo'),
    cut: () => page.evaluate(() => part.cut([['x', 13]])),
    'close the section': () => page.evaluate(() => part.cut([])),
    'show no faces': () => page.evaluate(() => part.showRenderMode(2)),
    'show them again': () => page.evaluate(() => part.showRenderMode(0)),
    'lose the graphics processor': () =>
      page.evaluate(async () => {
        const context = stage.renderer.getContext().getExtension('WEBGL_lose_context');
        context?.loseContext();
        await new Promise(done => setTimeout(done, 100));
        context?.restoreContext();
        await new Promise(done => setTimeout(done, 100));
      }),
  };
  for (const [step, change] of Object.entries(steps)) {
    await change();
    if (step === 'open') await page.waitForTimeout(1200);
    await compare(`${step}, at once`);
    expect(await calls(false), step).toBeGreaterThan(280);
    // Each frame puts the merging off, so it is asked for seldom.
    await expect.poll(() => calls(true), { interval: 1000, timeout: 20_000, message: step }).toBeLessThan(60);
    await compare(step);
  }
  for (const mode of [1, 3, 4, 5] as const) {
    await page.evaluate(mode => part.showRenderMode(mode), mode);
    await compare(`render mode ${mode}`);
  }
  await page.evaluate(() => part.leave());
  expect(await page.evaluate(() => part.counts().geometries)).toBe(0);
});
