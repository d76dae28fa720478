import '../../../../service/testing.ts';
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { until } from '../../../../service/until.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { unanswered } from '../../session/unanswered.ts';
import { type Reference, SketchCommands, typed } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import { begin, openSketch } from '../testSketch.ts';
import { dimensionAmong, isDimension, withoutRedundant } from './dimensions.ts';

const { Start, End } = PointOnCurveType;

const dimensions = () => sketchManager.elementList.filter(isDimension).map(({ isRedundant }) => isRedundant);

it.each([
  // Nobody has read yet that it decides nothing, so the undo means it.
  ['before', [false]],
  ['after', []],
])('passes over a dimension that decided nothing, undone %s the answer', async (moment, left) => {
  const { server } = await openSketch();
  server.faults.push({ path: '/executeCommands', delay: 30 });
  const [start, end] = [new Vector3(), new Vector3(80, 0)].map(fromXoy) as [Vector3, Vector3];
  const [line = 0] = (await changeSketch([SketchCommands.createLine(start, end, [])])) ?? [];
  const measure = (...of: readonly [Reference, Reference?]) =>
    changeSketch([SketchCommands.createDimension({ of, position: start }, typed(80))], {
      sequel: withoutRedundant,
    });
  await measure({ id: line, snap: 0, point: end });
  const ends = [
    { id: line, snap: Start, point: start },
    { id: line, snap: End, point: end },
  ] as const;
  const measured = measure(...ends);
  if (moment === 'after') await measured;
  begin('Undo');
  expect(dimensionAmong((await measured) ?? [])).toBeUndefined();
  await unanswered.settled();
  expect(dimensions()).toEqual(left);
  begin('Redo');
  await until(() => expect(dimensions()).toEqual([false]));
  begin('Redo');
  await changeSketch([]);
  await until(() => expect(dimensions()).toEqual([false]));
});
