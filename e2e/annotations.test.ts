import { expect } from 'vitest';
import { tablet, seen as test } from './app.ts';
import { expectPicture } from './pictures.ts';
import { openStage, servePart } from './scene/openStage.ts';
import type { Part } from './scene/partStage.ts';
import type { Stage } from './scene/stage.ts';

declare const part: Part;
declare const stage: Stage;

test('dimensions and labels of every kind can be read, and zooming leaves nothing behind', async ({
  app,
}) => {
  const address = servePart(app, 'legend');
  const page = await openStage(app, { width: tablet.width, height: 1366 }, 'partStage');
  const counts = await page.evaluate(async from => {
    const look = (zoom: number) => {
      const { camera, cameraControl } = stage.scene;
      camera.zoom *= zoom;
      camera.updateProjectionMatrix();
      cameraControl.update();
      return part.counts();
    };
    const rounds = [];
    for (let i = 0; i < 3; i += 1) {
      await part.open(from);
      stage.scene.viewCube.setViewDirection([0, 0, 1]);
      stage.scene.cameraTransition.arrive();
      stage.scene.cameraTransition.zoomToFit();
      stage.scene.cameraTransition.arrive();
      const first = look(1);
      for (const zoom of [1.5, 2, 0.5, 1 / 1.5]) look(zoom);
      rounds.push([first, look(1)]);
      if (i < 2) part.leave();
    }
    return rounds.flat();
  }, address);
  for (const count of counts) expect(count).toEqual(counts[0]);
  expectPicture(await page.screenshot({ clip: { x: 212, y: 170, width: 600, height: 1026 } }), 'legend');
});
