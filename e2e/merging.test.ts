import { expect } from 'vitest';
import { writeFlatBuffer } from '../service/model/messages/flatBuffer.ts';
import { runOnPart } from '../service/model/part/commands.ts';
import { PartDocument } from '../service/model/part/PartDocument.ts';
import { seen as test } from './app.ts';
import { difference } from './pictures.ts';
import { crowd } from './scene/crowd.ts';
import { openStage } from './scene/openStage.ts';
import type { Part } from './scene/partStage.ts';
import type { Stage } from './scene/stage.ts';

declare const part: Part;
declare const stage: Stage;

const bytesOf = (address = '') => Buffer.from(address.split(',')[1] ?? '', 'base64');

test('bodies that are drawn together look as if each was drawn alone, whatever happens to them', async ({
  app,
}) => {
  const document = new PartDocument(crowd);
  let message = document.load();
  const page = await openStage(app, { width: 390, height: 350 }, 'partStage');
  await page.route('**/message', route => route.fulfill({ body: Buffer.from(writeFlatBuffer(message)) }));
  const run = async (Type: string, parameters: object = {}, Hid = 0) => {
    message = runOnPart(document, [{ Type, Hid, Config: JSON.stringify(parameters), FeatureUUID: '' }]);
    await page.evaluate(() => part.change('/message'));
  };
  const show = (IsVisible: boolean) =>
    run('setEntityVisible', { EntityIds: ['body5', 'body6', 'body80'], IsVisible });
  const green = { EntityId: document.idOf('body30'), ColorVal: '#00ff00', Opacity: 1 };
  const together = async () =>
    expect(await page.evaluate(() => stage.renderer.info.render.calls)).toBeLessThan(60);
  /** The backs of faces are left out soon after the first picture. */
  const rest = () => page.waitForTimeout(1500);

  const steps: Record<string, () => Promise<unknown>> = {
    open: () => page.evaluate(() => part.open('/message')).then(together),
    rest,
    'hide and colour': () => show(false).then(() => run('setEntityColor', green)),
    'show and suppress': () =>
      show(true).then(() => run('suppressFeature', {}, document.idOfFeature('body50'))),
    cut: () => page.evaluate(() => part.cut([['x', 13]])),
    'together again': () => together().then(rest),
    'show only edges that nothing hides': async () => {
      await page.evaluate(() => part.cut([]));
      await page.evaluate(() => part.showRenderMode(5));
      await together();
    },
    'lose the graphics processor': () =>
      page.evaluate(async () => {
        const context = stage.renderer.getContext().getExtension('WEBGL_lose_context');
        context?.loseContext();
        stage.scene.render(true);
        await new Promise(done => setTimeout(done, 100));
        stage.scene.render(true);
        context?.restoreContext();
        await new Promise(done => setTimeout(done, 100));
      }),
  };
  for (const [step, change] of Object.entries(steps)) {
    await change();
    const [alone, merged] = await page.evaluate(() => [false, true].map(together => part.pictures(together)));
    for (const [i, picture] of (alone ?? []).entries())
      expect(difference(bytesOf(picture), bytesOf(merged?.[i])).count, step).toBeLessThan(20);
  }
  await page.evaluate(() => part.leave());
  expect(await page.evaluate(() => part.counts().geometries)).toBe(0);
});
