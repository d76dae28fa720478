import type { Figure } from '../scripts/figure.ts';
import { seal } from '../service/model/messages/writer.ts';
import { bodies, message } from '../src/workspace/model/testBodies.ts';
import { openBench, ratioOf } from './scene/openBench.ts';
import type { OpeningStage } from './scene/openingStage.ts';

declare const openingStage: OpeningStage;

export default async function (): Promise<Figure[]> {
  const { page, scriptTime, close } = await openBench('openingStage', {
    message: seal(message(bodies(1000))),
  });
  let isBare = false;
  const figure = await ratioOf(
    scriptTime,
    [false, true],
    async next => {
      isBare = next;
      await page.evaluate(() => openingStage.prepare());
      await page.requestGC();
    },
    () => page.evaluate(isBare => openingStage.open(isBare), isBare),
  );
  await close();
  return [
    {
      name: 'script from a message to its first picture, in that of bare meshes',
      figure,
      limit: 0.9,
    },
  ];
}
