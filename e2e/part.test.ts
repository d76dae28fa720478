import { expect } from 'vitest';
import { seen, unseen as test } from './app.ts';
import { fingers } from './fingers.ts';
import { expectPicture } from './pictures.ts';
import { openStage, servePart } from './scene/openStage.ts';
import type { Part } from './scene/partStage.ts';
import type { Stage } from './scene/stage.ts';

declare const part: Part;
declare const stage: Stage;

test.for([
  ['a part', 'fixture'],
  ['an assembly', 'sightGlass'],
] as const)(
  'opening and leaving %s ten times leaves nothing behind',
  { timeout: 300_000 },
  async ([, sample], { app }) => {
    const address = servePart(app, sample);
    const page = await openStage(app, undefined, 'partStage');
    await page.evaluate(from => part.open(from), address);
    // Sprites are loaded once and stay.
    await page.waitForLoadState('networkidle');
    const rounds = await page.evaluate(async from => {
      part.leave();
      const rounds = [];
      for (let i = 0; i < 10; i += 1) {
        await part.open(from);
        part.cut([['x', 0]]);
        part.showRenderMode(4);
        part.selectAll();
        const open = part.counts();
        part.leave();
        rounds.push({ open, left: part.counts(), followers: part.followers(), handlers: part.handlers() });
      }
      return rounds;
    }, address);
    expect(rounds[0]?.open.geometries).toBeGreaterThan(50);
    for (const round of rounds) expect(round).toEqual(rounds[0]);
  },
);

test('close to a detail the part turns about what the finger holds', async ({ app }) => {
  const address = servePart(app, 'flange');
  const page = await openStage(app, undefined, 'partStage');
  await page.evaluate(async from => {
    await part.open(from);
    stage.scene.cameraTransition.arrive();
  }, address);
  const finger: [number, number] = [240, 440];
  const held = await page.evaluate(([x, y]) => {
    const { camera, cameraControl } = stage.scene;
    camera.zoom *= 5;
    camera.updateProjectionMatrix();
    return cameraControl.findPoint(x, y);
  }, finger);
  const touch = await fingers(page);
  await touch([finger], [[300, 480]], [[340, 560]], []);
  const now = await page.evaluate(point => {
    const { scene } = stage;
    return point && scene.worldToScreen(scene.camera.position.clone().copy(point));
  }, held);
  expect(Math.hypot((now?.x ?? 0) - finger[0], (now?.y ?? 0) - finger[1])).toBeLessThan(1);
});

seen('a part shows its bodies, threads, meshes, sketches and datums', async ({ app }) => {
  const address = servePart(app, 'fixture');
  const page = await openStage(app, undefined, 'partStage');
  await page.evaluate(from => part.open(from), address);
  await page.waitForLoadState('networkidle');
  expectPicture(await page.screenshot({ clip: { x: 0, y: 250, width: 390, height: 350 } }), 'fixture');
});
