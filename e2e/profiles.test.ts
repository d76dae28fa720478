// Three profiles, drawn with a finger and sized by numbers, on a quick line and on a slow one.
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { parts } from '../service/model/samples/index.ts';
import { button, soon, unseen as test } from './app.ts';
import { fingers } from './fingers.ts';
import type { Tools } from './tools/main.tsx';
import { type Place, sketchWith } from './tools/sketching.ts';

declare const tools: Tools;

// An empty part: the finger meets nothing but what is drawn.
parts.flange = { planeHalf: 45, features: [], build() {} };

/** A button, a number for the first size that can be typed, or the way of a finger through the sketch. */
type Step = string | number | readonly Place[];

/** An arc leaves in the direction in which the finger first goes. */
const ahead = (from: number) => [2, 4, 6, 8, 10].map((way): Place => [0, from + way]);

const profiles: readonly [name: string, steps: readonly Step[], drawn: readonly string[]][] = [
  [
    'an L bracket',
    [
      '折线',
      [[0, 0]],
      ...([[[62, 0.4]], 60, [[60.4, 11]], 10, [[9, 10.3]], 50, [[10.3, 41]], 30] satisfies Step[]),
      [[-0.4, 40]],
      [[0, 0]],
    ],
    ['0,0 60,0', '0,40 0,0', '10,10 10,40', '10,40 0,40', '60,0 60,10', '60,10 10,10'],
  ],
  [
    'a slotted plate',
    [
      ...(['中心点矩形', [[0, 0]], [[43, 39]], 84, 80] satisfies Step[]),
      ...(['中心点直口槽', [[0.4, 0]], [[16, 0.3]], [[3, 5]], 30, 4] satisfies Step[]),
      ...([
        '中心点圆弧槽',
        [[0, 0]],
        [[29, 0.2]],
        [
          [20, 20],
          [0.3, 29],
        ],
        [[0, 34]],
        30,
        4,
      ] satisfies Step[]),
    ],
    [
      '-15,-4 15,-4',
      '-15,0 15,0',
      '-15,4 15,4',
      '-42,-40 42,-40',
      '-42,-40 42,40',
      '-42,40 -42,-40',
      '42,-40 -42,40',
      '42,-40 42,40',
      '42,40 -42,40',
      'R26 0,0 26,0 0,26',
      'R30 0,0 30,0 0,30',
      'R34 0,0 34,0 0,34',
      'R4 -15,0 -15,4 -15,-4',
      'R4 0,30 0,34 0,26',
      'R4 15,0 15,-4 15,4',
      'R4 30,0 26,0 34,0',
    ],
  ],
  [
    'a cam',
    [
      '折线',
      [[0, 0]],
      [[0.3, 29]],
      30,
      '圆弧',
      [[0, 30], ...ahead(30), [20, 49], [41, 30]],
      20,
      [[40.4, 0]],
      '圆弧',
      [[40, 0], ...ahead(0).map(([, y]): Place => [40, -y]), [20, -19], [0, 0]],
      ...(['中心圆', [[20, 0]], [[29, 9]], 8] satisfies Step[]),
    ],
    ['0,0 0,30', '40,30 40,0', 'R20 20,0 0,0 40,0', 'R20 20,30 40,30 0,30', 'R8 20,0'],
  ],
];

async function draw(page: Page, steps: readonly Step[]): Promise<void> {
  const touch = await fingers(page);
  for (const step of steps) {
    if (typeof step === 'string') await button(page, step).tap();
    else if (typeof step === 'number') {
      await page
        .locator('button:enabled', { hasText: /^[RØ]?[\d.]+$/ })
        .first()
        .tap();
      await page.getByRole('textbox').fill(String(step));
      await button(page, '确认').tap();
      // A touch that follows at once would count as the second tap on that button.
      await page.waitForTimeout(400);
    } else {
      const way = await page.evaluate(places => places.map(([x, y]) => tools.inSketch(x, y)), step);
      await touch(...way.map(place => [place]), []);
    }
  }
}

for (const delay of [0, 800])
  test.for(profiles)(
    `%s is drawn as meant, with answers after ${delay} ms`,
    async ([, steps, drawn], { app }) => {
      const page = await sketchWith(app);
      app.server.faults.push({ path: '/executeCommands', delay });
      await draw(page, steps);
      await soon(async () => expect(await page.evaluate(() => tools.outline())).toEqual(drawn));
    },
  );

test('a size that is changed afterwards moves what hangs on it, and nothing else', async ({ app }) => {
  const page = await sketchWith(app);
  const [, steps, drawn] = profiles[0] ?? ['', [], []];
  const outline = () => page.evaluate(() => tools.outline());
  await draw(page, steps);
  await soon(async () => expect(await outline()).toEqual(drawn));
  // Ends the tool.
  await button(page, '折线').tap();
  await (await fingers(page))([await page.evaluate(() => tools.dimension())], []);
  await page.getByRole('textbox').fill('80');
  await button(page, '确认').tap();
  await soon(async () =>
    expect(await outline()).toEqual(
      ['0,0 80,0', '80,0 80,10', '80,10 30,10', '30,10 30,40', '30,40 0,40', '0,40 0,0'].sort(),
    ),
  );
});
