import '../../../../service/testing.ts';
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { valueEntry } from '../../commands/panel/valueEntry.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { unanswered } from '../../session/unanswered.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import { editDimension, isDimension } from '../select/dimensions.ts';
import { begin, drawn, editLastSketch, openSketch, reopen, send } from '../testSketch.ts';
import { sketchService } from './sketchService.ts';

it('takes back one deed at a time through two visits, though the document was loaded anew since', async () => {
  const service = await openSketch();
  const seen: (readonly string[])[] = [];
  const look = async () => {
    await unanswered.settled();
    return drawn();
  };
  async function act(deed: () => unknown): Promise<void> {
    await deed();
    seen.push(await look());
  }
  const drag = (from: number, to: number) =>
    act(async () => {
      send('pointerdown', from, 200);
      for (const share of [0.3, 0.6, 1]) {
        send('pointermove', from + share * (to - from), 200);
        await unanswered.settled();
      }
      send('pointerup', to, 200);
    });
  const size = (text: string) =>
    act(() => {
      const dimension = sketchManager.elementList.find(isDimension);
      if (dimension) editDimension(dimension);
      const { asked } = valueEntry.state;
      if (asked) valueEntry.answer(asked, text);
    });

  const [center, rim] = [0, 40].map(x => fromXoy(new Vector3(x, 200))) as [Vector3, Vector3];
  await act(async () => {
    const [id = 0] = (await changeSketch([SketchCommands.createCircle(center, rim, [])])) ?? [];
    const of = [{ id, snap: 0, point: rim }] as const;
    await changeSketch([SketchCommands.createDimension({ of, position: rim })]);
  });
  await size('20+10');
  await drag(0, 60);
  await act(() => sketchService.sketchOK());
  await act(editLastSketch);
  await drag(60, 90);
  await size('20+30');
  await act(() => sketchService.sketchOK());
  expect(seen).toEqual([
    ['R40 0,200'],
    ['R30 0,200'],
    ['R30 60,200'],
    [],
    ['R30 60,200'],
    ['R30 90,200'],
    ['R50 90,200'],
    [],
  ]);

  await reopen(service);
  for (const before of seen.slice(0, -1).reverse()) {
    begin('Undo');
    expect(await look()).toEqual(before);
  }
});
