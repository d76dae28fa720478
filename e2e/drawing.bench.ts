import type { Figure } from '../scripts/figure.ts';
import { Kernel } from '../service/model/kernel.ts';
import { writeFlatBuffer } from '../service/model/messages/flatBuffer.ts';
import { PartDocument } from '../service/model/part/PartDocument.ts';
import { bodies, message } from '../src/workspace/model/testBodies.ts';
import type { BenchStage } from './scene/benchStage.ts';
import { crowd } from './scene/crowd.ts';
import { openBench, ratioOf } from './scene/openBench.ts';

declare const benchStage: BenchStage;

export default async function (): Promise<Figure[]> {
  const {
    page,
    glTime,
    wholeTime,
    close: leave,
  } = await openBench('benchStage', {
    housing: writeFlatBuffer(new Kernel().document('housing').load()),
    empty: writeFlatBuffer(new Kernel().document('').load()),
    crowd: writeFlatBuffer(new PartDocument(crowd).load()),
    bodies: message(bodies(1000)),
    fewer: message(bodies(100)),
  });
  const open = (name: string) => page.evaluate(address => benchStage.open(address), `/${name}`);

  const orbit = () => page.evaluate(() => benchStage.orbit());

  await open('housing');
  const dimensioned = await ratioOf(
    wholeTime,
    [100, 0],
    count => page.evaluate(count => benchStage.dimension(count), count),
    orbit,
  );
  await open('crowd');
  const lit = await ratioOf(
    glTime,
    [true, false],
    isLit => page.evaluate(isLit => benchStage.light(isLit), isLit),
    orbit,
  );
  await page.evaluate(() => benchStage.light(true));
  const hasty = await ratioOf(
    glTime,
    [true, false],
    isSlow => page.evaluate(isSlow => benchStage.slowDown(isSlow), isSlow),
    orbit,
  );
  await open('bodies');
  const close = await ratioOf(
    glTime,
    [16, 1],
    zoom => page.evaluate(zoom => benchStage.zoom(zoom), zoom),
    orbit,
  );
  const firstPicture = async (name: string) => {
    await open(name);
    let isSmooth = false;
    return ratioOf(
      glTime,
      [false, true],
      next => {
        isSmooth = next;
        return page.evaluate(() => benchStage.prepare());
      },
      () => page.evaluate(isSmooth => benchStage.show(isSmooth), isSmooth),
    );
  };
  const first = await firstPicture('bodies');
  const firstOfFewer = await firstPicture('fewer');
  await open('empty');
  const sketched = await ratioOf(
    wholeTime,
    [true, false],
    areCurves => page.evaluate(areCurves => benchStage.sketch(areCurves), areCurves),
    () => page.evaluate(() => benchStage.draw()),
  );
  await page.evaluate(() => benchStage.sketch(true));
  const calls = await page.evaluate(() => benchStage.calls());
  await leave();
  return [
    { name: 'turning a part with 100 dimensions, in turns without them', figure: dimensioned, limit: 1.5 },
    { name: 'GL time of an orbit frame, in frames with unlit faces', figure: lit, limit: 1.5 },
    { name: 'GL time of an orbit frame on a slow device, in smooth frames', figure: hasty, limit: 0.7 },
    {
      name: 'GL time close to a detail of 1,000 bodies, in that of the whole picture',
      figure: close,
      limit: 0.4,
    },
    {
      name: 'GL time until the first picture of a million triangles, in that until a smooth one',
      figure: first,
      limit: 0.6,
    },
    {
      name: 'GL time until the first picture of 100,000 triangles, in that until a smooth one',
      figure: firstOfFewer,
      limit: 1,
    },
    {
      name: "a finger's move in a sketch of 800 curves, in moves in one of a single curve as long",
      figure: sketched,
      limit: 2,
    },
    { name: 'draw calls of a sketch with 800 curves', figure: calls, limit: 60 },
  ];
}
