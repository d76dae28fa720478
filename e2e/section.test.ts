import type { Page } from 'playwright-core';
import { PNG } from 'pngjs';
import { expect } from 'vitest';
import { writeFlatBuffer } from '../service/model/messages/flatBuffer.ts';
import { writeMessage } from '../service/model/messages/writer.ts';
import type { PartModel } from '../service/model/part/models.ts';
import { PartDocument } from '../service/model/part/PartDocument.ts';
import { rectangle } from '../service/model/sweeping/outline.ts';
import { wall } from '../service/model/sweeping/section.ts';
import { bodies, message } from '../src/workspace/model/testBodies.ts';
import { button, soon, seen as test } from './app.ts';
import { fingers } from './fingers.ts';
import { difference, expectPicture } from './pictures.ts';
import { crowd } from './scene/crowd.ts';
import { openStage, servePart } from './scene/openStage.ts';
import type { Part } from './scene/partStage.ts';
import type { Stage } from './scene/stage.ts';
import type { Tools } from './tools/main.tsx';
import { openWith, tapPlanarFace } from './tools/openWith.ts';

declare const part: Part;
declare const stage: Stage;
declare const tools: Tools;

const picture = (page: Page) => page.screenshot({ clip: { x: 0, y: 250, width: 390, height: 350 } });

/** The last movement may still be on its way to the screen. */
const looksLike = (page: Page, before: Buffer) =>
  soon(async () => expect(difference(before, await picture(page)).count).toBe(0));

async function openSample(page: Page, address: string): Promise<void> {
  await page.evaluate(from => part.open(from), address);
  await page.waitForLoadState('networkidle');
}

test('an assembly is drawn in six ways, and is afterwards what it was', async ({ app }) => {
  const page = await openStage(app, undefined, 'partStage');
  await openSample(page, servePart(app, 'joint'));
  const before = await picture(page);
  const look = async (modes: readonly number[], check: (bytes: Buffer, mode: number) => void) => {
    for (const mode of modes) {
      await page.evaluate(mode => part.showRenderMode(mode as 0), mode);
      check(await picture(page), mode);
    }
    return page.evaluate(() => part.counts());
  };
  const counts = await look([1, 2, 3, 4, 5, 0], (bytes, mode) => expectPicture(bytes, `renderMode${mode}`));
  const again = await look([4, 2, 4, 0], () => {});
  expect(again).toEqual(counts);
  await looksLike(page, before);
});

test('far away, many bodies are no black blot and can still be seen, however they are drawn', async ({
  app,
}) => {
  const page = await openStage(app, undefined, 'partStage');
  const body = Buffer.from(writeFlatBuffer(new PartDocument(crowd).load()));
  await page.route('**/crowd', route => route.fulfill({ body }));
  await openSample(page, '/crowd');
  for (const mode of [0, 2, 3, 4, 5]) {
    await page.evaluate(mode => {
      part.showRenderMode(mode as 0);
      const { camera, cameraTransition } = stage.scene;
      camera.zoom = 0.15 * cameraTransition.calcScaleOfModel();
      camera.updateProjectionMatrix();
      stage.scene.render(true);
    }, mode);
    const { data } = PNG.sync.read(await picture(page));
    const greens = data.filter((_, i) => i % 4 === 1);
    const drawn = greens.filter(green => green < 235).length;
    expect(drawn, `what is seen in mode ${mode}`).toBeGreaterThan(2000);
    expect(greens.filter(green => green < 45).length / drawn, `black in mode ${mode}`).toBeLessThan(0.1);
  }
});

test('a movement that would stutter shows the same without smooth edges, and has them once it rests', async ({
  app,
}) => {
  const page = await openStage(app, undefined, 'partStage');
  await openSample(page, servePart(app, 'joint'));
  await page.evaluate(() => part.cut([['x', 0]]));
  const smooth = await picture(page);
  const [before, moving] = await page.evaluate(() => {
    const { scene, renderer } = stage;
    const { position } = scene.camera;
    const look = () => renderer.domElement.toDataURL().split(',')[1] ?? '';
    scene.render(true);
    const before = look();
    const start = performance.now() - 10_000;
    for (let second = 0; second < 8; second += 1) {
      position.x += second % 2 ? -1 : 1;
      scene.update(start + 1000 * second);
    }
    return [before, look()];
  });
  expect(moving).not.toBe(before);
  const { count, picture: whole } = difference(Buffer.from(before, 'base64'), Buffer.from(moving, 'base64'));
  expect(count).toBeLessThan((whole.width * whole.height) / 200);
  await looksLike(page, smooth);
});

test('the first picture of a large model has no smooth edges, which follow by themselves', async ({
  app,
}) => {
  const page = await openStage(app, undefined, 'partStage');
  const body = Buffer.from(message(bodies(100)));
  await page.route('**/large', route => route.fulfill({ body }));
  const first = await page.evaluate(async () => {
    await part.open('/large');
    return stage.renderer.domElement.toDataURL().split(',')[1] ?? '';
  });
  await soon(async () => {
    const { count, picture: whole } = difference(Buffer.from(first, 'base64'), await page.screenshot());
    expect(count).toBeGreaterThan(100);
    expect(count).toBeLessThan((whole.width * whole.height) / 20);
  });
});

test('planes cut turned instances open and close them, together or all that any of them reaches', async ({
  app,
}) => {
  const page = await openStage(app, undefined, 'partStage');
  await openSample(page, servePart(app, 'joint'));
  const before = await picture(page);
  for (const intersection of [false, true]) {
    await page.evaluate(
      both =>
        part.cut(
          [
            ['x', 0],
            ['z', 5],
          ],
          both,
        ),
      intersection,
    );
    expectPicture(await picture(page), intersection ? 'sectionOfBoth' : 'section');
  }
  await page.evaluate(() => part.cut([]));
  await looksLike(page, before);
});

/** A block that is as wide as it is high. */
const block = (size: number): PartModel => ({
  features: [{ key: 'block', type: 'Extrude', name: 'block' }],
  planeHalf: size,
  build: part =>
    part.solid('block', { name: 'block' }, solid => {
      const outline = rectangle(0, 0, size, size);
      solid.band(outline, wall(0, size));
      solid.cap({ z: 0, up: false }, outline);
      solid.cap({ z: size, up: true }, outline);
    }),
});

test('a plane in the face of a part for a watch cuts like one in a part for a pipeline', async ({ app }) => {
  const page = await openStage(app, undefined, 'partStage');
  const cut = async (size: number) => {
    const body = Buffer.from(writeFlatBuffer(new PartDocument(block(size)).load()));
    await page.route(`**/block${size}`, route => route.fulfill({ body }));
    await openSample(page, `/block${size}`);
    const whole = await picture(page);
    await page.evaluate(height => part.cut([['y', height]]), size);
    const closed = await picture(page);
    await page.evaluate(() => part.leave());
    expect(difference(closed, whole).count).toBeGreaterThan(10_000);
    return closed;
  };
  expect(difference(await cut(0.02), await cut(50)).count).toBeLessThan(10);
});

/** A sooner tap would be the second of a double tap. */
async function tapAgain(page: Page, name: string): Promise<void> {
  await page.waitForTimeout(400);
  await button(page, name).tap();
}

async function cutAtFace(page: Page): Promise<void> {
  await button(page, '剖视图').tap();
  await tapPlanarFace(page);
}

test('a section that is confirmed at once comes as soon as the kernel knows its plane', async ({ app }) => {
  const page = await openWith(app);
  const isShown = () => button(page, '剖视图').getAttribute('aria-pressed');
  const late = { path: '/executeCommands', delay: 3000, times: 1 };
  const whole = await picture(page);
  const keepAtOnce = async () => {
    await cutAtFace(page);
    await button(page, '确认').tap();
    await button(page, '确认').waitFor({ state: 'detached' });
  };

  app.server.faults = [{ ...late, reply: writeMessage({ Status: 1 }, 1) }];
  await keepAtOnce();
  await page.getByText('操作失败，请稍后再试！').waitFor();
  await soon(async () => expect(await isShown()).toBe('false'));

  app.server.faults = [{ ...late }];
  await keepAtOnce();
  // What the user begins meanwhile goes on.
  await button(page, '测量').tap();
  await soon(async () => expect(difference(await picture(page), whole).count).toBeGreaterThan(1000));
  expect(await isShown()).toBe('true');
  await button(page, '关闭').waitFor();
});

test('a section follows a finger or a number, is kept, hidden and dropped', async ({ app }) => {
  const page = await openWith(app);
  const whole = await picture(page);
  const start = await page.evaluate(() => tools.counts());
  const depth = page.getByLabel('深度', { exact: true });
  const row = page.getByRole('button', { name: /的面\[/, expanded: false });

  await cutAtFace(page);
  await row.tap();
  // With the cut comes the handle.
  await soon(async () => expect(difference(await picture(page), whole).count).toBeGreaterThan(1000));
  const touch = await fingers(page);
  const [x, y] = await page.evaluate(() => tools.grip());
  await touch([[x, y]], [[x, y + 20]], [[x, y + 40]], []);
  const dragged = await depth.inputValue();
  expect(Number(dragged)).toBeGreaterThan(10);

  // Reversed, it stays so: choosing the plane or coming back to it changes nothing.
  await button(page, '反向剖切').tap();
  expect(await depth.inputValue()).toBe(dragged);
  await depth.fill('10');
  await depth.press('Enter');
  await button(page, '确认').tap();
  const kept = await picture(page);
  expect(difference(kept, whole).count).toBeGreaterThan(1000);
  await button(page, '剖视图').tap();
  await looksLike(page, whole);
  await tapAgain(page, '剖视图');
  await row.tap();
  expect(await depth.inputValue()).toBe('10');
  expect(await button(page, '反向剖切').getAttribute('aria-pressed')).toBe('true');
  await button(page, '确认').tap();
  await looksLike(page, kept);

  await button(page, '剖视图').tap();
  await tapAgain(page, '剖视图');
  await button(page, '取消').tap();
  await looksLike(page, whole);
  expect(await page.evaluate(() => tools.counts())).toEqual(start);

  // The standard planes cut too, though the model hides them.
  await button(page, '剖视图').tap();
  await button(page, '右视基准面').tap();
  await button(page, '移除 右视基准面').waitFor();

  // Undo takes back what was done here, and leaves the document alone.
  await page.getByRole('button', { name: /右视基准面/, expanded: false }).tap();
  await depth.fill('5');
  await depth.press('Enter');
  await button(page, '撤销').tap();
  expect(await depth.inputValue()).toBe('0');
  await button(page, '撤销').tap();
  await page.getByText('选择剖切平面').waitFor();
  await button(page, '重做').tap();
  await button(page, '重做').tap();
  await soon(async () => expect(await depth.inputValue()).toBe('5'));
});
