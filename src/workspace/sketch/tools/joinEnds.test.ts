// A shape for which the kernel has no command.
import '../../../../service/testing.ts';
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { until } from '../../../../service/until.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import type { ConstraintRecord } from '../../scene/sketchPlane/constraintRecord.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqualPoint } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { unanswered } from '../../session/unanswered.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import { outline, segment } from '../preview/shapes.ts';
import { begin, drawn, openSketch, slide, tap } from '../testSketch.ts';
import { DrawingTool } from './DrawingTool.ts';

const { Start, End } = PointOnCurveType;

/** The corner that lies opposite `side` across the middle line of the kite. */
function acrossFrom(side: Vector3, tip: Vector3, tail: Vector3) {
  const along = tail.clone().sub(tip).normalize();
  const middle = tip.clone().addScaledVector(along, side.clone().sub(tip).dot(along));
  return middle.multiplyScalar(2).sub(side);
}

class Kite extends DrawingTool {
  protected readonly steps = ['指定顶点', '指定对面顶点', '指定侧角'];

  protected override preview(tip: Vector3, tail: Vector3, side?: Vector3) {
    return [side ? outline(tip, side, tail, acrossFrom(side, tip, tail)) : segment(tip, tail)];
  }

  protected commands(tip: Vector3, tail: Vector3, side: Vector3) {
    const other = acrossFrom(side, tip, tail);
    if (isEqualPoint(side, other)) return [];
    const line = (start: Vector3, end: Vector3, constraints: ConstraintRecord[]) =>
      SketchCommands.createLine(fromXoy(start), fromXoy(end), constraints);
    return [
      line(tip, side, this.constraints(Start, undefined, End)),
      line(side, tail, this.constraints(undefined, End)),
      line(tail, other, []),
      line(other, tip, []),
    ];
  }
}

it.each([
  ['once it is there', true],
  ['while the kernel still makes it', false],
])('draws four lines as one step that holds together, also when it is undone %s', async (_, isMade) => {
  const { server } = await openSketch();
  server.faults.push({ path: '/executeCommands', delay: 60 });
  runningCommand.begin('Line');
  new Kite();
  tap(0, -140);
  tap(0, -60);
  tap(100, -100);
  if (isMade) await unanswered.settled();
  begin('Undo');
  await unanswered.settled();
  await until(() => expect(drawn()).toEqual([]));
  begin('Redo');
  const diamond = ['-100,-100 0,-140', '0,-140 100,-100', '0,-60 -100,-100', '100,-100 0,-60'];
  await until(() => expect(drawn()).toEqual(diamond));
  // The kernel is still busy with the second half of the step.
  await changeSketch([]);
  runningCommand.end();
  slide([0, -60], [0, -50], [0, -40]);
  await until(() => expect(drawn().filter(line => line.includes('0,-40'))).toHaveLength(2));
});

it('holds a corner to the end of the line on which it was set', async () => {
  await openSketch();
  await changeSketch([
    SketchCommands.createLine(fromXoy(new Vector3(-80, 80)), fromXoy(new Vector3(0, 80)), []),
  ]);
  runningCommand.begin('Line');
  new Kite();
  tap(0, 80);
  tap(0, -80);
  tap(60, 20);
  await unanswered.settled();
  runningCommand.end();
  slide([0, 80], [0, 90], [0, 100]);
  await until(() => expect(drawn().filter(line => line.includes('0,100'))).toHaveLength(3));
});
