import type { Page } from 'playwright-core';
import { PNG } from 'pngjs';
import { expect, vi } from 'vitest';
import { until } from '../service/until.ts';
import { seen, test } from './app.ts';
import { fingers } from './fingers.ts';
import { difference, expectPicture } from './pictures.ts';
import { untilAtRest } from './restingPicture.ts';
import { openStage } from './scene/openStage.ts';
import type { Stage } from './scene/stage.ts';

declare const stage: Stage;

const frames = (page: Page) => page.evaluate(() => stage.frames);

/** The size in pixels of all that isn't background. */
function extent({ width, height, data }: PNG): [number, number] {
  const [left, right] = [width, 0];
  const box = { left, right, top: height, bottom: 0 };
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < width; x += 1) {
      if ((data[(y * width + x) * 4] ?? 255) > 200) continue;
      box.left = Math.min(box.left, x);
      box.right = Math.max(box.right, x);
      box.top = Math.min(box.top, y);
      box.bottom = Math.max(box.bottom, y);
    }
  return [box.right - box.left + 1, box.bottom - box.top + 1];
}

seen('a ball is round in every view', async ({ app }) => {
  const page = await openStage(app);
  await page.evaluate(() => stage.show(stage.ball()));
  for (const size of [
    { width: 360, height: 640 },
    { width: 640, height: 360 },
    { width: 800, height: 600 },
  ]) {
    await page.setViewportSize(size);
    const [width, height] = extent(PNG.sync.read(await page.screenshot()));
    expect(width).toBeGreaterThan(100);
    expect(Math.abs(width - height)).toBeLessThanOrEqual(2);
  }
});

seen('the form of a part can be read without any line, whatever its colour', async ({ app }) => {
  const page = await openStage(app);
  for (const color of [0xc4d0de, 0xffffff, 0x2a2d33, 0xa03020]) {
    const places = await page.evaluate(color => {
      const model = stage.flange();
      model.traverse(object => {
        if ('isLine' in object) object.visible = false;
        else if ('material' in object) object.material = stage.metal(color);
      });
      stage.show(model);
      const at = (degrees: number, radius: number, height: number) => {
        const angle = (degrees * Math.PI) / 180;
        const place = stage.scene.camera.position.clone();
        place.set(radius * Math.cos(angle), height, radius * Math.sin(angle));
        const { x, y } = stage.scene.worldToScreen(place);
        return [x, y] as const;
      };
      const acrossHub = [-15, 10, 35, 60, 85, 110, 135].map(degrees => at(degrees, 62, 55));
      return [at(59, 105, 24), at(59, 120, 10), ...acrossHub];
    }, color);
    const { width, data } = PNG.sync.read(await page.screenshot());
    const [top = 0, side = 0, ...hub] = places.map(([x, y]) => {
      const at = 4 * (Math.round(2 * y) * width + Math.round(2 * x));
      const [red = 0, green = 0, blue = 0] = data.subarray(at, at + 3);
      expect(Math.max(red, green, blue)).toBeLessThan(255);
      return red + green + blue;
    });
    expect(top / side, `top against side of ${color}`).toBeGreaterThan(1.15);
    expect(Math.max(...hub) / Math.min(...hub), `rounding of ${color}`).toBeGreaterThan(1.3);
  }
});

seen('a part at a mirrored place is as bright as at any other', async ({ app }) => {
  const page = await openStage(app);
  const picture = async (side: number) => {
    await page.evaluate(side => stage.show(stage.placedBall(side, 1, 1)), side);
    return page.screenshot();
  };
  expect(difference(await picture(1), await picture(-1)).count).toBe(0);
});

test('frames are drawn only for changes', async ({ app }) => {
  const page = await openStage(app);
  await page.evaluate(() => stage.show(stage.flange()));
  await untilAtRest(page);

  const idle = await frames(page);
  await page.waitForTimeout(2000);
  expect(await frames(page)).toBe(idle);

  await page.evaluate(() => {
    for (let i = 0; i < 10; i += 1) stage.scene.render();
  });
  await untilAtRest(page);
  expect(await frames(page)).toBe(idle + 1);

  const [drawn, moves] = await page.evaluate(async () => {
    const { cameraControl, viewCube } = stage.scene;
    const nextFrame = () => new Promise(requestAnimationFrame);
    const before = stage.frames;
    let moves = 0;
    cameraControl.addEventListener('change', () => {
      moves += 1;
    });
    viewCube.setViewDirection([0, 0, 1]);
    while (!cameraControl.enabled) await nextFrame();
    for (let i = 0; i < 5; i += 1) await nextFrame();
    return [stage.frames - before, moves];
  });
  expect(moves).toBeGreaterThan(0);
  // After a movement that was too slow for smooth edges, one more frame has them.
  expect([moves, moves + 1]).toContain(drawn);
});

test('one finger turns the model, two shift and zoom it, and the last finger of a pinch does nothing', async ({
  app,
}) => {
  const page = await openStage(app);
  await page.evaluate(() => stage.show(stage.flange()));
  const touch = await fingers(page);
  const camera = () =>
    page.evaluate(() => {
      const { camera, cameraControl } = stage.scene;
      const back = camera.position.clone().sub(cameraControl.target).normalize();
      return { back: back.toArray().map(n => n.toFixed(5)), zoom: camera.zoom };
    });
  const start = await camera();
  /** The model catches up with the finger over some frames. */
  const standing = async () => {
    let before = '';
    return vi.waitFor(
      async () => {
        const now = await camera();
        const moved = JSON.stringify(now) !== before;
        before = JSON.stringify(now);
        if (moved) throw new Error('the camera still moves');
        return now;
      },
      { interval: 500, timeout: 10_000 },
    );
  };

  // A finger that trembles during a tap must not move the view.
  await touch([[200, 400]], [[205, 405]], []);
  expect(await camera()).toEqual(start);

  await touch([[200, 400]], [[240, 400]], [[280, 400]], []);
  const turned = await standing();
  expect(turned.back).not.toEqual(start.back);
  expect(turned.zoom).toBe(start.zoom);

  await touch(
    [[150, 400]],
    [
      [150, 400],
      [250, 400],
    ],
    [
      [100, 400],
      [300, 400],
    ],
    [[100, 400]],
    [[180, 500]],
    [],
  );
  const pinched = await standing();
  expect(pinched.zoom / turned.zoom).toBeCloseTo(2, 1);
  expect(pinched.back).toEqual(turned.back);
});

seen('a model that is zoomed out as far as it goes can still be seen', async ({ app }) => {
  const page = await openStage(app);
  await page.evaluate(() => stage.show(stage.ball()));
  await page.mouse.move(200, 400);
  for (let i = 0; i < 5; i += 1) await page.mouse.wheel(0, 3000);
  const [width] = extent(PNG.sync.read(await page.screenshot()));
  expect(width).toBeGreaterThan(10);
  expect(width).toBeLessThan(50);
});

test('opening and closing twenty documents leaves every one a GL context', async ({ app }) => {
  const page = await openStage(app);
  const lost = await page.evaluate(() => {
    const opened = Array.from({ length: 20 }, () => {
      stage.scene.dispose();
      return stage.open();
    });
    return opened.at(-1)?.getContext().isContextLost();
  });
  expect(lost).toBe(false);
  await page.evaluate(() => stage.show(stage.ball()));
  expect(extent(PNG.sync.read(await page.screenshot()))[0]).toBeGreaterThan(100);
});

test('a tap on the view cube turns the camera', async ({ app }) => {
  const page = await openStage(app);
  await page.evaluate(async () => {
    stage.show(stage.flange());
    await stage.scene.viewCube.setupView();
  });
  const back = () =>
    page.evaluate(() => {
      const { camera, cameraControl } = stage.scene;
      return camera.position.clone().sub(cameraControl.target).normalize().toArray();
    });
  const tap = (x: number, y: number) =>
    page.evaluate(at => stage.scene.viewCube.onTouchDown({ ...at, touches: [at] }), {
      locationX: x,
      locationY: y,
    });
  const start = await back();

  for (let i = 0; i < 8; i += 1) await tap(45, 4);
  for (const [axis, value] of (await back()).entries()) expect(value).toBeCloseTo(start[axis] ?? 0);

  // The right face of the cube, as it lies in the isometric view that the camera starts from.
  await tap(61, 50);
  await until(async () => {
    for (const [axis, value] of (await back()).entries()) expect(value).toBeCloseTo(axis === 0 ? 1 : 0);
  });
});

const flange = (page: Page) => page.screenshot({ clip: { x: 35, y: 270, width: 320, height: 300 } });

seen('a flange of a watch looks like one of a pipeline', async ({ app }) => {
  const page = await openStage(app);
  const picture = async (scale: number) => {
    await page.evaluate(scale => {
      const model = stage.flange();
      model.scale.setScalar(scale);
      stage.show(model);
    }, scale);
    return flange(page);
  };
  expect(difference(await picture(0.003), await picture(100)).count).toBeLessThan(10);
});

seen('the picture comes back after the phone took the GL context away', async ({ app }) => {
  const page = await openStage(app);
  await page.evaluate(() => {
    stage.show(stage.flange());
    stage.scene.addSelect(stage.marks());
    stage.scene.updateMatrixWorld();
  });
  expectPicture(await flange(page), 'flange');

  await page.evaluate(async () => {
    const context = stage.renderer.getContext().getExtension('WEBGL_lose_context');
    context?.loseContext();
    await new Promise(done => setTimeout(done, 100));
    context?.restoreContext();
  });
  expectPicture(await flange(page), 'flange');
});
