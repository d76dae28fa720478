import { expect, it } from 'vitest';
import { unanswered } from '../../session/unanswered.ts';
import { begin, drawn, openSketch, slide, tap } from '../testSketch.ts';

it.each([0, 100])(
  'ends a drag in line with what the user had in mind then, answered after %i ms',
  async delay => {
    const { server } = await openSketch();
    begin('Line');
    for (const end of [-160, 172]) tap(end, 300);
    begin('CenterCircle');
    tap(0, -320);
    tap(40, -320);
    begin('CornerRect');
    tap(-200, -200);
    tap(-80, -120);
    await unanswered.settled();
    begin('CornerRect');
    server.faults.push({ path: '/executeCommands', delay });
    slide([-80, -120], [-60, -120], [-30, -100], [4, -90]);
    if (delay === 0) await unanswered.settled();
    // The corner also lies near the middle of this line.
    begin('Line');
    tap(-160, 300);
    await unanswered.settled();
    expect(drawn()).toContain('0,-200 0,-90');
  },
);
