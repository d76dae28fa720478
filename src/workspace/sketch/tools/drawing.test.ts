// Fingers that are faster than the line.
import '../../../../service/testing.ts';
import type { ReactElement } from 'react';
import { expect, it } from 'vitest';
import { writeMessage } from '../../../../service/model/writer.ts';
import { until } from '../../../../service/until.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { begin, drawn, openSketch, tap } from '../testSketch.ts';
import type { Line } from './Line.ts';
import { pieces } from './pieces.ts';

async function slowSketch() {
  const service = await openSketch();
  service.server.faults.push({ path: '/executeCommands', delay: 150 });
  return service;
}

const way: readonly [number, number][] = [
  [-200, 123],
  [-110, 144],
  [-90, 205],
  [-130, 285],
];
const [first, second, third] = ['-200,123 -110,144', '-110,144 -90,205', '-90,205 -130,285'];

it.each<[string, () => void, (string | undefined)[]]>([
  ['taps twice', () => tap(-130, 285), [first, second, third]],
  ['takes another tool', () => begin('CenterCircle'), [first, second, third]],
  ['takes one piece back', () => begin('Undo'), [first, second]],
  [
    'takes two pieces back',
    () => {
      begin('Undo');
      begin('Undo');
    },
    [first],
  ],
  [
    'corrects a piece',
    () => {
      begin('Undo');
      tap(-40, 300);
    },
    [first, second, '-90,205 -40,300'],
  ],
  [
    'goes on from what is on its way',
    () => {
      begin('CenterCircle');
      tap(-111, 145);
      tap(-110, 104);
    },
    [first, second, third, 'R40 -110,144'],
  ],
  [
    'goes on with an arc',
    () => {
      const { props } = runningCommand.state.panel as ReactElement<{ tool: Line }>;
      props.tool.toggleOption();
      tap(-140, 385);
    },
    [first, second, third, 'R141.2 -3.7,348.1 -140,385 -130,285'],
  ],
])('draws what was tapped when the user %s', async (_, goOn, expected) => {
  await slowSketch();
  begin('Line');
  for (const place of way) tap(...place);
  goOn();
  await until(() => expect(drawn()).toEqual(expected.sort()));
  await pieces.made();
  expect(drawn()).toHaveLength(expected.length);
});

it('draws on from where a refused piece was to end', async () => {
  const service = await slowSketch();
  const reply = writeMessage({ Status: 1, Error: { Description: '内核繁忙' } }, 1);
  service.server.faults.unshift({ path: '/executeCommands', reply, times: 1 });
  begin('Line');
  for (const place of way) tap(...place);
  await pieces.made();
  expect(drawn()).toEqual([second, third]);
});
