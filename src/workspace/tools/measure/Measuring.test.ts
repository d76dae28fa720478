import '../../../../service/testing.ts';
import { expect, it, vi } from 'vitest';
import { until } from '../../../../service/until.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { unanswered } from '../../session/unanswered.ts';
import { begin, openSketch, tap } from '../../sketch/testSketch.ts';
import { Measuring } from './Measuring.ts';

// They need a page.
vi.mock('./GuideLines.ts');

it('measures in an open sketch what the user taps there, one thing after the other', async () => {
  await openSketch();
  begin('CornerRect');
  tap(-150, -150);
  tap(150, 50);
  begin('CornerRect');
  begin('Point');
  tap(0, 0);
  begin('Point');
  await unanswered.settled();
  runningCommand.begin('Measure');
  const measuring = new Measuring();
  const shows = (measures: object) =>
    until(() => expect(measuring.state.measures ?? {}).toMatchObject(measures));
  tap(50, 50, 'touch');
  await shows({ Length: 300 });
  tap(50, -150, 'touch');
  await shows({ Distance: 200 });
  tap(50, 50, 'touch');
  await shows({ Length: 300 });
  tap(0, 0, 'touch');
  await shows({ Distance: 150 });
});
