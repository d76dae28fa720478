import '../../../../service/testing.ts';
import { Vector3 } from 'three';
import { expect, onTestFinished, test } from 'vitest';
import { until } from '../../../../service/until.ts';
import { pause } from '../../../common/pause.ts';
import { valueEntry } from '../../commands/panel/valueEntry.ts';
import { ElementType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { unanswered } from '../../session/unanswered.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import { isDimension } from '../select/dimensions.ts';
import { begin, openSketch, runningTool, tap } from '../testSketch.ts';
import { directionAt } from './DimConstraint.ts';

const [horizontal, vertical, along] = [0, 1, 3];

test.each([
  ['above both points', [5, 20], horizontal],
  ['below them', [5, -3], horizontal],
  ['beside them', [30, 5], vertical],
  ['between them', [5, 5], along],
  ['beyond a corner', [30, 30], along],
] as const)('a text %s tells which way is measured', (_, [x, y], direction) => {
  expect(directionAt(new Vector3(x, y), [new Vector3(10, 0), new Vector3(0, 10)])).toBe(direction);
});

test('points on one height are measured from above too', () => {
  const flat = [new Vector3(0, 4), new Vector3(10, 4)];
  expect(directionAt(new Vector3(5, 9), flat)).toBe(horizontal);
  expect(directionAt(new Vector3(20, 9), flat)).toBe(along);
});

test('the way between two points of the model takes no size', async () => {
  await openSketch();
  const corners = elementManager.elementList.filter(({ type }) => type === ElementType.VERTEX);
  selectionManager.addMultipleSelectElements(corners.slice(0, 2));
  expect(selectionManager.selectedElements).toHaveLength(2);
  begin('DimConstraint');
  expect(runningTool().prompt).toBe('选择另一图元');
});

test('leaves the user alone who types a size when a new dimension comes', async () => {
  const { server } = await openSketch();
  const at = (x: number, y: number) => fromXoy(new Vector3(x, y));
  const [circle = 0] = (await changeSketch([SketchCommands.createCircle(at(200, 0), at(240, 0), [])])) ?? [];
  await changeSketch([SketchCommands.createLine(at(-300, 0), at(-200, 0), [])]);
  const of = [{ id: circle, snap: 0, point: at(240, 0) }] as const;
  await changeSketch([SketchCommands.createDimension({ of, position: at(260, 80) })]);
  server.faults.push({ path: '/executeCommands', delay: 100 });
  begin('DimConstraint');
  tap(-270, 0);
  tap(-250, 60);
  tap(260, 80);
  const { asked } = valueEntry.state;
  expect(asked?.title).toBe('半径');
  await unanswered.settled();
  expect(sketchManager.elementList.filter(isDimension)).toHaveLength(2);
  await pause(400);
  expect(valueEntry.state.asked).toBe(asked);
});

test('asks for the size of a new dimension unless the user goes on to the next one', async () => {
  await openSketch();
  const at = (x: number) => fromXoy(new Vector3(x, 0));
  for (const x of [200, -200]) await changeSketch([SketchCommands.createCircle(at(x), at(x + 40), [])]);
  const asked: unknown[] = [];
  onTestFinished(valueEntry.subscribe(() => asked.push(valueEntry.state.asked?.title)));
  begin('DimConstraint');
  tap(240, 0);
  tap(260, 80);
  await until(() => expect(sketchManager.elementList.filter(isDimension)).toHaveLength(1));
  await unanswered.settled();
  tap(-160, 0);
  await pause(400);
  expect(asked).toEqual([]);
  tap(-140, 80);
  await until(() => expect(asked).toEqual(['半径']));
});
