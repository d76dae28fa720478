// Taps anywhere with any tool, faster than the kernel answers. SKETCH_TAPS=500 tries more taps, SKETCH_SEED=7 others.
import { writeMessage } from '../../../../service/model/messages/writer.ts';
import '../../../../service/testing.ts';
import { expect, it } from 'vitest';
import { until } from '../../../../service/until.ts';
import { pause } from '../../../common/pause.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { toolbarController } from '../../commands/toolbarController.ts';
import type { ToolName } from '../../commands/toolTable.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { unanswered } from '../../session/unanswered.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import { begin, drawn, editLastSketch, leaveAndReturn, openSketch, reopen, tap } from '../testSketch.ts';
import { toolGroups } from '../tools/toolset.ts';

const { SKETCH_TAPS: steps = 80, SKETCH_SEED: seed = 3 } = process.env;

let state = Number(seed);
/** The same numbers for the same seed. */
function random(below: number): number {
  state = (state * 48_271) % 2_147_483_647;
  return state % below;
}
const oneOf = <Choice>(list: readonly Choice[]) => list[random(list.length)] as Choice;
const { 绘制: drawing = {} } = toolGroups;
const groups = [drawing, ...Object.values(toolGroups)];
const place = () => 20 * (random(20) - 10);

/** Everything in the sketch, with constraints and dimensions. */
const all = () => [...sketchManager.elementList.map(({ id, type }) => `${type} ${id}`).sort(), ...drawn()];

it('shows what the document holds', { timeout: 60_000 + 1000 * Number(steps) }, async () => {
  const service = await openSketch();
  service.server.faults.push({ path: '/executeCommands', delay: 30 });
  const done: string[] = [];
  const choose = (tool: ToolName) => {
    done.push(tool);
    begin(tool);
  };
  for (let i = 0; i < Number(steps); i += 1) {
    // Undo leads out of an empty sketch, and redo back into it.
    if (!sketchMode.active) {
      choose('Redo');
      await until(() => expect(sketchMode.active).toBe(true));
    }
    const way = i === 0 ? 0 : random(20);
    if (way === 0) choose(oneOf(Object.keys(oneOf(groups)) as ToolName[]));
    else if (way < 3) choose('Undo');
    else if (way === 3) choose('Redo');
    else {
      const at = [place(), place()] as const;
      done.push(at.join());
      tap(...at);
    }
    await new Promise(resolve => setTimeout(resolve, random(40)));
  }
  // What waits to be confirmed is made, and the answers to all of it have come.
  choose('Line');
  await unanswered.settled();
  await changeSketch([]);
  const shown = all();
  await leaveAndReturn();
  expect(all(), done.join(' ')).toEqual(shown);
});

it.each([0, 30, 60])(
  'draws the chain that is left after undo and redo, answered after %i ms',
  async delay => {
    const service = await openSketch();
    service.server.faults.push({ path: '/executeCommands', delay });
    begin('Line');
    const done: string[] = [];
    let [points, undone] = [0, 0];
    for (let i = 0; i < 20; i += 1) {
      const way = random(4);
      if (way === 0 && points > 1) {
        done.push('Undo');
        begin('Undo');
        [points, undone] = [points - 1, undone + 1];
      } else if (way === 1 && undone > 0) {
        done.push('Redo');
        begin('Redo');
        [points, undone] = [points + 1, undone - 1];
      } else {
        // Far from all others, so that none is touched.
        const at = [Math.cos(2.4 * i), Math.sin(2.4 * i)].map(way => way * (200 + 14 * i)) as [
          number,
          number,
        ];
        done.push(String(at.map(Math.round)));
        tap(...at);
        [points, undone] = [points + 1, 0];
      }
      await new Promise(resolve => setTimeout(resolve, random(2) * random(80)));
    }
    await unanswered.settled();
    const ends = drawn().flatMap(line => line.split(' '));
    const isFork = (end: string) => ends.filter(other => other === end).length > 2;
    expect([ends.length / 2, new Set(ends).size], done.join(' ')).toEqual([points - 1, points]);
    expect(ends.filter(isFork), done.join(' ')).toEqual([]);
  },
);

const isShared = (line: string) => line.startsWith('SEND /executeCommandsAndBroadcast');

it.each<[string, () => void, boolean[]]>([
  ['out of an empty sketch and on', () => [begin('Undo'), begin('Undo')], [false, true]],
  [
    'back into the sketch that the user has just ended',
    () => [toolbarController.leaveSketch(), begin('Undo')],
    [true, true],
  ],
])('tells all who see the part of an undo that leads %s', async (_, act, shared) => {
  const { server } = await openSketch();
  const sent = () => server.log.filter(line => line.startsWith('SEND /execute')).map(isShared);
  const before = sent().length;
  act();
  await until(() => expect(sent().slice(before)).toEqual(shared));
});

it.each([
  [0, 0],
  [100, 0],
  [100, 250],
])(
  'lets the user go on with his tool where undo and redo lead out of the sketch and back, answered after %i ms and %i ms later',
  async (delay, later) => {
    const { server } = await openSketch();
    server.faults.push({ path: '/executeCommands', delay });
    begin('CenterCircle');
    tap(0, 200);
    tap(60, 220);
    await unanswered.settled();
    for (const way of ['Undo', 'Undo', 'Redo'] as const) {
      // A patient user is out of the sketch before he goes on.
      if (delay === 0) await unanswered.settled();
      begin(way);
    }
    if (delay === 0) await unanswered.settled();
    await pause(later);
    tap(-100, -100);
    await unanswered.settled();
    expect([sketchMode.active, runningCommand.state.tool]).toEqual([true, 'CenterCircle']);
    tap(-100, -60);
    await until(() => expect(drawn()).toEqual(['R40 -100,-100']));
  },
);

const refusal = writeMessage({ Status: 1, Error: { Code: '1', Description: '服务繁忙' } });

it.each([
  ['refused', 'before', refusal, ['R20 0,0', 'R30 -100,0']],
  ['refused', 'after', refusal, ['R20 0,0', 'R30 -100,0']],
  ['made', 'before', undefined, ['R20 0,0', 'R40 100,0']],
  ['made', 'after', undefined, ['R20 0,0', 'R40 100,0']],
] as const)(
  'makes again what was taken back unless something else was made since: %s, 重做 %s the answer',
  async (_, when, reply, left) => {
    const { server } = await openSketch();
    const path = '/executeCommands';
    server.faults.push({ path, delay: 50, times: 1 }, { path, delay: 50, ...(reply && { reply }), times: 1 });
    begin('CenterCircle');
    const draw = (x: number, radius: number) => [tap(x, 0), tap(x, radius)];
    draw(0, 20);
    draw(-100, 30);
    begin('Undo');
    draw(100, 40);
    if (when === 'after') await unanswered.settled();
    begin('Redo');
    await unanswered.settled();
    expect(drawn()).toEqual(left);
    begin('Undo');
    await until(() => expect(drawn()).toEqual(['R20 0,0']));
  },
);

it('finishes a sketch again by 重做, without what was taken back before', async () => {
  const { server } = await openSketch();
  server.faults.push({ path: '/executeCommands', delay: 50 });
  begin('CenterCircle');
  for (const x of [0, 100]) {
    tap(x, 0);
    tap(x, 30);
  }
  begin('Undo');
  for (const act of [() => toolbarController.leaveSketch(), () => begin('Undo'), () => begin('Redo')]) {
    act();
    await unanswered.settled();
  }
  expect(sketchMode.active).toBe(false);
  await editLastSketch();
  expect(drawn()).toEqual(['R30 0,0']);
});

it('takes nothing back in place of a deletion that the kernel then refuses', async () => {
  const { server } = await openSketch();
  begin('CenterCircle');
  tap(0, 0);
  tap(0, 60);
  await unanswered.settled();
  server.faults.push({ path: '/executeCommands', delay: 50, reply: refusal, times: 1 });
  begin('DelElement');
  tap(60, 0);
  begin('Undo');
  await unanswered.settled();
  expect(drawn()).toEqual(['R60 0,0']);
  begin('Undo');
  await until(() => expect(drawn()).toEqual([]));
});

it('leaves the sketch when the kernel refuses the redo that would lead back into it', async () => {
  const { server } = await openSketch();
  const path = '/executeCommands';
  server.faults.push({ path, delay: 100, times: 1 }, { path, reply: refusal, times: 1 });
  begin('Undo');
  begin('Redo');
  await unanswered.settled();
  expect(sketchMode.active).toBe(false);
});

it('leaves a new line as it was drawn, though the one that it is square to turns meanwhile', async () => {
  const { server } = await openSketch();
  begin('Line');
  tap(100, 0);
  tap(160, 60);
  await unanswered.settled();
  server.faults.push({ path: '/executeCommands', delay: 50 });
  begin('Vertical');
  tap(120, 20);
  begin('Line');
  tap(-200, -100);
  tap(-100, -200);
  await unanswered.settled();
  expect(drawn()).toContain('-200,-100 -100,-200');
});

it('begins no tool by itself in a document that was loaded anew', async () => {
  const service = await openSketch();
  begin('CenterCircle');
  tap(0, 200);
  tap(60, 220);
  await leaveAndReturn();
  begin('CenterCircle');
  begin('Undo');
  await unanswered.settled();
  expect(sketchMode.active).toBe(false);
  await reopen(service);
  begin('Undo');
  await until(() => expect(sketchMode.active).toBe(true));
  expect(runningCommand.state.tool).toBe('');
});
