import { Vector3 } from 'three';
import { expect, it, onTestFinished, vi } from 'vitest';
import { chainOf } from '../../handles/alongCurve.ts';
import type { Spline } from '../../model/elements/Spline.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { unanswered } from '../../session/unanswered.ts';
import { isSpline, pointsOf } from '../kernel/splines.ts';
import { begin, drawn, openSketch, runningTool, send, slide, tap } from '../testSketch.ts';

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
    // It was in line with the centre of this circle.
    begin('DelElement');
    tap(40, -320);
    await unanswered.settled();
    expect(drawn()).toContain('0,-200 0,-90');
  },
);

const spline = () => sketchManager.elementList.find(isSpline) as Spline;
const splinePoints = () =>
  pointsOf(spline()).map(point => toXoy(point).toArray().slice(0, 2).map(Math.round).join());

it.each([
  ['InterpolationSpline', 'a deed'],
  ['ControlSpline', 'a deed'],
  ['ControlSpline', 'each command'],
] as const)(
  'takes back one drag of a point of an %s at a time, however many moves it had, by a kernel that makes a step of %s',
  async (tool, step) => {
    await openSketch();
    if (step === 'each command') {
      const within = vi.spyOn(KernelCommand.prototype, 'within').mockReturnThis();
      onTestFinished(() => within.mockRestore());
    }
    begin('Line');
    for (const end of [-160, 172]) tap(end, 300);
    begin(tool);
    for (const [x, y] of [
      [-200, 0],
      [-60, 120],
      [80, -40],
      [200, 60],
    ] as const)
      tap(x, y);
    begin(tool);
    await unanswered.settled();
    const shown = [splinePoints()];
    for (const x of [-60, -30, 0]) {
      send('pointerdown', x, 120);
      for (const way of [10, 20, 30]) {
        send('pointermove', x + way, 120);
        await unanswered.settled();
      }
      send('pointerup', x + 30, 120);
      await unanswered.settled();
      shown.push(splinePoints());
    }
    expect(shown.map(([, point]) => point)).toEqual(['-60,120', '-30,120', '0,120', '30,120']);
    const go = async (way: 'Undo' | 'Redo') => {
      begin(way);
      await unanswered.settled();
      return splinePoints();
    };
    for (const before of shown.slice(0, -1).reverse()) expect(await go('Undo')).toEqual(before);
    // The line is level already, so this changes nothing.
    begin('Horizontal');
    tap(-80, 300);
    await unanswered.settled();
    for (const after of shown.slice(1)) expect(await go('Redo')).toEqual(after);
  },
);

async function openSpline() {
  const { server } = await openSketch();
  begin('InterpolationSpline');
  for (const [x, y] of [[-150, 200], [-50, 260], [50, 200], [150, 260]] as const) tap(x, y); // biome-ignore format: one line
  runningTool().finish();
  await unanswered.settled();
  begin('InterpolationSpline');
  return server;
}

it.each([0, 100])(
  'moves the point of a spline that the finger has grabbed, though a new one comes before it, answered after %i ms',
  async delay => {
    const server = await openSpline();
    const way = chainOf(spline());
    const { x, y } = toXoy(way[Math.floor(way.length / 6)] ?? new Vector3());
    server.faults.push({ path: '/executeCommands', delay });
    begin('AddSplinePnt');
    tap(x, y);
    begin('AddSplinePnt');
    if (delay === 0) await unanswered.settled();
    slide([50, 200], [55, 180], [62, 147]);
    await unanswered.settled();
    expect(splinePoints().slice(2)).toEqual(['-50,260', '62,147', '150,260']);
  },
);

it.each([
  ['DelElement', [50, 200], 3],
  ['AddSplinePnt', [70, 206], 5],
] as const)(
  'changes by %s the spline that is touched where it was before a drag',
  async (tool, [x, y], left) => {
    const server = await openSpline();
    server.faults.push({ path: '/executeCommands', delay: 100 });
    slide([50, 200], [55, 180], [62, 147]);
    begin(tool);
    tap(x, y, 'touch');
    await unanswered.settled();
    expect(pointsOf(spline())).toHaveLength(left);
  },
);

it('leaves the end of a line on that point of a spline to which it was dragged', async () => {
  await openSpline();
  begin('Line');
  for (const y of [0, 100]) tap(-50, y);
  begin('Line');
  await unanswered.settled();
  slide([-50, 100], [-50, 180], [-50, 260]);
  await unanswered.settled();
  expect(drawn()).toContain('-50,0 -50,260');
});

it('binds the end of a fixed line to nothing that it cannot reach', async () => {
  await openSketch();
  begin('Line');
  for (const x of [100, 300]) tap(x, 100);
  begin('Fix');
  tap(200, 100);
  begin('Fix');
  await unanswered.settled();
  const bonds = () => sketchManager.elementList.filter(({ type }) => type === ElementType.CONSTRAINT).length;
  const before = bonds();
  slide([100, 100], [50, 50], [0, 0]);
  await unanswered.settled();
  expect(bonds()).toBe(before);
});

it('selects a line whose plane is seen from its edge, and does not drag it', async () => {
  await openSketch();
  begin('Line');
  for (const y of [-100, 200]) tap(50, y);
  begin('Line');
  await unanswered.settled();
  const before = drawn();
  const { camera } = scene ?? {};
  camera?.position.copy(fromXoy(new Vector3(500, 0, 0)));
  camera?.up.copy(new Vector3(0, 0, 1).transformDirection(sketchManager.matrix));
  camera?.lookAt(fromXoy(new Vector3()));
  camera?.updateMatrixWorld();
  tap(60, 0, 'touch');
  expect(selectionManager.selectedElements.map(({ type }) => type)).toEqual([ElementType.CURVE]);
  slide([60, 0], [90, 0], [140, 0]);
  await unanswered.settled();
  expect(drawn()).toEqual(before);
});
