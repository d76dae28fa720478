import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { GestureRank } from '../src/workspace/scene/gestures/GestureClaims.ts';
import { button, phone, soon, unseen as test } from './app.ts';
import { doubleTapAt, fingers, flick, nextPicture, type Step, taps } from './fingers.ts';
import { openStage, servePart } from './scene/openStage.ts';
import type { Part } from './scene/partStage.ts';
import type { Stage } from './scene/stage.ts';
import type { Tools } from './tools/main.tsx';
import { openWith, tapPlanarFace } from './tools/openWith.ts';

declare const part: Part;
declare const stage: Stage;
declare const tools: Tools;

type Answer = 'press' | 'hold' | 'tap' | 'target' | 'doubleTap';

/** What the page claims gestures with, in this order: a name, its rank and the gestures that it takes. */
type Takers = Record<string, [rank: GestureRank, ...takes: Answer[]]>;

/** Claims gestures in the page. The returned function ends the claims and tells what the takers have heard. */
async function claim(page: Page, takers: Takers): Promise<() => Promise<string[]>> {
  const claims = await page.evaluateHandle(takers => {
    const heard: string[] = [];
    const ends = Object.entries(takers).map(([name, [rank, ...takes]]) => {
      const hear = (call: string) => [call, () => heard.push(`${name} ${call}`) > 0];
      const target = takes.includes('target') && { target: (at: { locationX: number }) => at.locationX };
      const answers = Object.fromEntries([...takes, 'move', 'lift', 'lost'].map(hear));
      return stage.claimGestures(rank, { ...answers, ...target });
    });
    return { heard, ends };
  }, takers);
  return () =>
    claims.evaluate(({ heard, ends }) => {
      for (const end of ends) end();
      return heard;
    });
}

/** Once it stands still: on a busy machine the model takes its time to catch up with the finger. */
const camera = (page: Page) =>
  page.evaluate(async () => {
    for (let i = 0; i < 30; i += 1) await new Promise(requestAnimationFrame);
    const { zoom, quaternion } = stage.scene.camera;
    return {
      zoom,
      turn: quaternion
        .toArray()
        .map(n => n.toFixed(6))
        .join(),
    };
  });

const here: Step = [[100, 400]];
const near: Step = [[110, 420]];
const away: Step = [[200, 400]];
const two: Step = [
  [110, 420],
  [250, 400],
];
const apart: Step = [
  [50, 400],
  [300, 400],
];

const cases: {
  what: string;
  takers: Takers;
  steps: Step[];
  heard: string[];
  moves?: 'turn' | 'zoom';
}[] = [
  {
    what: 'a press goes to the handle, whoever has claimed later',
    takers: { handle: ['handle', 'press'], tool: ['tool', 'press'] },
    steps: [here, near, away, []],
    heard: ['handle press', 'handle move', 'handle move', 'handle lift'],
  },
  {
    what: 'the latest of one rank is asked first',
    takers: { older: ['tool', 'tap'], newer: ['tool', 'tap'], selection: ['selection', 'tap'] },
    steps: [here, near, []],
    heard: ['newer tap'],
  },
  {
    what: 'a drag that comes back to its start is no tap, and turns the camera',
    takers: { tool: ['tool', 'tap'] },
    steps: [here, away, here, near, []],
    heard: [],
    moves: 'turn',
  },
  {
    what: 'a second finger ends what the first one began, and zooms',
    takers: { tool: ['tool', 'press', 'tap'] },
    steps: [here, near, two, apart, [[50, 400]], away, []],
    heard: ['tool press', 'tool move', 'tool lost'],
    moves: 'zoom',
  },
  {
    what: 'a finger that the system takes away has tapped nothing',
    takers: { tool: ['tool', 'press'], selection: ['selection', 'tap'] },
    steps: [here, 'cancelled'],
    heard: ['tool press', 'tool lost'],
  },
  {
    what: 'a double tap replaces the second tap, and a third one is a tap again',
    takers: { tool: ['tool', 'doubleTap'], selection: ['selection', 'tap'] },
    steps: [here, [], near, [], here, []],
    heard: ['selection tap', 'tool doubleTap', 'selection tap'],
  },
  {
    what: 'a double tap is one tap for those who want no more',
    takers: { tool: ['tool', 'tap'] },
    steps: [here, [], near, []],
    heard: ['tool tap'],
  },
  {
    what: 'two quick taps on different things are two taps',
    takers: { tool: ['tool', 'tap', 'target'] },
    steps: [here, [], near, []],
    heard: ['tool tap', 'tool tap'],
  },
  {
    what: 'two taps apart are two taps',
    takers: { tool: ['tool', 'doubleTap', 'tap'] },
    steps: [here, [], away, []],
    heard: ['tool tap', 'tool tap'],
  },
  {
    what: 'who takes a held finger has its end too',
    takers: { tool: ['tool', 'hold', 'tap'] },
    steps: [here, ...Array<Step>(14).fill(near), away, []],
    heard: ['tool hold', 'tool move', 'tool lift'],
  },
];

test('each gesture has one effect', async ({ app }) => {
  const page = await openStage(app);
  await page.evaluate(() => stage.show(stage.ball()));
  const touch = await fingers(page);
  for (const { what, takers, steps, heard, moves } of cases) {
    const before = await camera(page);
    const end = await claim(page, takers);
    await touch(...steps);
    const after = await camera(page);
    expect(await end(), what).toEqual(heard);
    expect(after.turn === before.turn, what).toBe(moves !== 'turn');
    expect(after.zoom === before.zoom, what).toBe(moves !== 'zoom');
  }
});

test.for(['移动面', '剖视图'])(
  'in "%s" two quick picks side by side are two, and a double tap is one',
  async (tool, { app }) => {
    const page = await openWith(app, phone, '定位夹具');
    const picked = page.getByRole('button', { name: /^移除 .*的面\[/ });
    const places = async () => {
      await button(page, tool).tap();
      await nextPicture(page);
      return (await page.waitForFunction(() => tools.neighbours())).jsonValue();
    };
    const [one, other] = (await places()) ?? [];
    if (!one || !other) throw new Error('no faces side by side');
    await (await fingers(page))([one], [], [other], []);
    await soon(async () => expect(await picked.count()).toBe(2));
    await button(page, '取消').tap();
    await places();
    await doubleTapAt(page, one);
    await page.waitForTimeout(300);
    expect(await picked.count()).toBe(1);
  },
);

test('a finger takes the arrow beside its last tap, and picks a face that a cut has taken away under it', async ({
  app,
}) => {
  const page = await openWith(app, phone, '定位夹具');
  const touch = await fingers(page);
  await button(page, '移动面').tap();
  await tapPlanarFace(page);
  const way = page.getByLabel('Y', { exact: true });
  await way.waitFor();
  const [x, y] = await page.evaluate(() => tools.grip(1));
  await touch([[x, y - 60]], [], [[x, y - 36]], [[x, y - 66]], []);
  expect(Number(await way.inputValue())).toBeGreaterThan(0);
  await button(page, '取消').tap();

  await button(page, '剖视图').tap();
  await nextPicture(page);
  const neighbours = await page.waitForFunction(() => tools.neighbours());
  await taps(page, 500, ...((await neighbours.jsonValue()) ?? []));
  expect(await page.getByRole('button', { name: /^移除 .*的面\[/ }).count()).toBe(2);
});

test('a button takes a tap soon after a quick drag in the model', async ({ app }) => {
  const page = await openWith(app);
  await flick(page, [195, 200], [195, 300], [195, 400], [195, 500], [195, 600]);
  await button(page, '测量').tap();
  await page.getByText('选择元素开始测量').waitFor();
});

test('a drag ends when the phone is turned', async ({ app }) => {
  const page = await openStage(app);
  await page.evaluate(() => stage.show(stage.flange()));
  const touch = await fingers(page);
  const session = await page.context().newCDPSession(page);
  const move = (x: number, y: number) =>
    session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y, id: 0 }] });
  await session.send('Input.dispatchTouchEvent', {
    type: 'touchStart',
    touchPoints: [{ x: 100, y: 300, id: 0 }],
  });
  await move(200, 300);
  const before = await camera(page);
  await page.setViewportSize({ width: phone.height, height: phone.width });
  await move(500, 100);
  expect((await camera(page)).turn).toBe(before.turn);
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await touch([[100, 200]], [[200, 200]], []);
  expect((await camera(page)).turn).not.toBe(before.turn);
});

test('a mouse selects with a box, a finger turns the model', async ({ app }) => {
  const address = servePart(app, 'flange');
  const page = await openStage(app, undefined, 'partStage');
  await page.evaluate(async from => {
    await part.open(from);
    stage.scene.setDragSelectHelperEnable(true);
    const told: string[] = [];
    for (const type of ['dragClear', 'dragSelectEnd', 'dragSelecteds'] as const)
      stage.scene.dragSelectHelper.addEventListener(type, () => told.push(type));
    Object.assign(window, { told });
  }, address);
  await page.waitForTimeout(1200);
  const before = await camera(page);
  await page.mouse.move(20, 100);
  await page.mouse.down();
  await page.mouse.move(370, 750, { steps: 5 });
  await page.mouse.up();
  expect(await page.evaluate(() => part.selected())).toBeGreaterThan(10);
  await page.mouse.click(20, 100);
  expect(await page.evaluate('told')).toEqual(['dragSelectEnd', 'dragSelecteds', 'dragClear']);
  expect(await camera(page)).toEqual(before);
  const touch = await fingers(page);
  await touch(here, away, []);
  expect((await camera(page)).turn).not.toBe(before.turn);
});
