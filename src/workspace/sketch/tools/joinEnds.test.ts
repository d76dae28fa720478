// A shape for which the kernel has no command.
import '../../../../service/testing.ts';
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { until } from '../../../../service/until.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchSteps.ts';
import { outline } from '../preview/shapes.ts';
import { begin, drawn, openSketch, slide, tap } from '../testSketch.ts';
import { DrawingTool } from './DrawingTool.ts';
import { pieces } from './pieces.ts';

class Diamond extends DrawingTool {
  protected readonly steps = ['指定中心', '指定角点'];

  private cornersOf(center: Vector3, { x, y }: Vector3) {
    const across = center.clone().multiplyScalar(2);
    return [
      new Vector3(x, center.y),
      new Vector3(center.x, y),
      new Vector3(across.x - x, center.y),
      new Vector3(center.x, across.y - y),
    ];
  }

  protected preview(center: Vector3, corner: Vector3) {
    return [outline(...this.cornersOf(center, corner))];
  }

  protected commands(center: Vector3, corner: Vector3) {
    const corners = this.cornersOf(center, corner).map(fromXoy);
    return corners.map((end, i) => SketchCommands.createLine(corners.at(i - 1) ?? end, end, []));
  }
}

it.each([
  ['once it is there', true],
  ['while the kernel still makes it', false],
])('draws four lines as one step that holds together, also when it is undone %s', async (_, isMade) => {
  const { server } = await openSketch();
  server.faults.push({ path: '/executeCommands', delay: 60 });
  runningCommand.begin('Line');
  new Diamond();
  tap(0, -100);
  tap(100, -60);
  if (isMade) await pieces.made();
  begin('Undo');
  await pieces.made();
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
