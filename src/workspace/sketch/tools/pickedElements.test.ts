// What tools make of elements that are drawn already.
import '../../../../service/testing.ts';
import { Box3, Vector3 } from 'three';
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import type { Service } from '../../../../service/main.ts';
import { until } from '../../../../service/until.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { appToast } from '../../../common/notice.ts';
import { pause } from '../../../common/pause.ts';
import { ValueLabel } from '../../commands/panel/ValueLabel.ts';
import { textOf, valueEntry } from '../../commands/panel/valueEntry.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { toolbarController } from '../../commands/toolbarController.ts';
import type { ToolName } from '../../commands/toolTable.ts';
import { variableManager } from '../../commands/variables/variableManager.ts';
import { chainOf } from '../../handles/alongCurve.ts';
import { ConstraintElement } from '../../model/elements/ConstraintElement.ts';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import type { Spline } from '../../model/elements/Spline.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import { nearestOnChain } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { unanswered } from '../../session/unanswered.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { SnapPointBuilder } from '../kernel/SnapPointBuilder.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import { named, pointsOf } from '../kernel/splines.ts';
import type { Picks } from '../pointer/Picked.ts';
import { editDimension, isDimension } from '../select/dimensions.ts';
import { sketchService } from '../session/sketchService.ts';
import { begin, drawn, hover, openSketch, runningTool, send, tap } from '../testSketch.ts';

type Place = readonly [x: number, y: number];

const at = ([x, y]: Place) => fromXoy(new Vector3(x, y));

async function draw(...lines: readonly (readonly [Place, Place])[]) {
  const commands = lines.map(([start, end]) => SketchCommands.createLine(at(start), at(end), []));
  return (await changeSketch(commands)) ?? [];
}

const select = (ids: readonly (number | string)[]) =>
  selectionManager.addMultipleSelectElements(ids.map(id => sketchManager.getElementById(id)));

const corner = (side: number) => draw([[200, 0], [250, 0]], [[200, 0], [200, side]]); // biome-ignore format: two lines

let service: Service;
beforeEach(async () => {
  service = await openSketch();
});

it.each<[ToolName, side: number, made: readonly string[]]>([
  ['Fillet2d', 20, ['200,10 200,20', '210,0 250,0', 'R10 210,10 200,10 210,0']],
  // The kernel has shown a smaller one than it was asked for, which leaves something of the short side.
  ['Fillet2d', 4, ['200,2 200,4', '202,0 250,0', 'R2 202,2 200,2 202,0']],
  ['ChamferDD2d', 4, ['200,2 200,4', '210,0 200,2', '210,0 250,0']],
  ['ChamferDD2d', 20, ['200,10 200,20', '210,0 200,10', '210,0 250,0']],
  ['Offset2d', 20, ['200,0 200,20', '200,0 250,0', '210,10 210,20', '210,10 250,10']],
  ['Mirror2d', 20, ['200,0 200,-20', '200,0 200,20', '200,0 250,0']],
])('%s on a side of %d makes what it shows when the user goes on', async (tool, side, made) => {
  select(await corner(side));
  begin(tool);
  await until(() => expect(sketchManager.previewElementList).not.toHaveLength(0));
  begin('Line');
  await until(() => expect(drawn()).toEqual(made));
});

it('lets go of a picked line wherever that is tapped again', async () => {
  select((await corner(20)).slice(0, 1));
  begin('DimConstraint');
  const isPicked = () => runningTool().prompt.includes('指定尺寸位置');
  // Right after each other they would be double taps.
  for (const [i, x] of [225, 225, 240, 240].entries()) {
    await new Promise(resolve => setTimeout(resolve, 400));
    tap(x, 0);
    expect(isPicked()).toBe(i % 2 === 1);
  }
});

it('copies aside to the other side on request', async () => {
  await corner(20);
  begin('Offset2d');
  // Quick picks side by side are no double tap.
  tap(225, 0, 'touch');
  tap(200, 12, 'touch');
  await until(() => expect(runningTool().option?.isOn).toBe(false));
  await until(() => expect(sketchManager.previewElementList).not.toHaveLength(0));
  runningTool().toggleOption();
  await until(() => expect(runningTool().option?.isOn).toBe(true));
  begin('Line');
  await until(() => expect(drawn()).toContain('190,-10 250,-10'));
});

it('copies the next curve aside as far as the last one, whose distance was typed as an expression', async () => {
  await draw([[200, 100], [250, 100]]); // biome-ignore format: one line
  select(await corner(20));
  begin('Offset2d');
  await until(() => expect(sketchManager.previewElementList).not.toHaveLength(0));
  runningTool().toggleOption();
  const [label] = scene?.css2DGroup.children.filter(child => child instanceof ValueLabel) ?? [];
  label?.element.onclick?.({ detail: 0 } as PointerEvent);
  const { asked } = valueEntry.state;
  if (asked) valueEntry.answer(asked, '0');
  expect(valueEntry.state.asked).toBe(asked);
  if (asked) valueEntry.answer(asked, '6*2');
  await until(() => expect(drawn()).toContain('188,-12 250,-12'));
  tap(225, 100);
  await until(() => expect(sketchManager.previewElementList).not.toHaveLength(0));
  expect(runningTool().option?.isOn).toBe(true);
  begin('Line');
  await until(() => expect(drawn()).toContain('200,88 250,88'));
});

it('mirrors nothing about what was to be mirrored, once the axis is let go', async () => {
  select(await corner(20));
  begin('Mirror2d');
  await until(() => expect(sketchManager.previewElementList).not.toHaveLength(0));
  tap(235, 0);
  tap(235, 0);
  begin('Line');
  await draw([[0, 50], [0, 90]]); // biome-ignore format: one line
  expect(drawn()).toHaveLength(3);
});

it('chamfers nothing when a dimension is tapped twice', async () => {
  const lines = await corner(20);
  const [id = 0] = lines;
  const of = [{ id, snap: 0, point: at([200, 0]) }] as const;
  await changeSketch([SketchCommands.createDimension({ of, position: at([225, -60]) })]);
  select(lines);
  begin('ChamferDD2d');
  await until(() => expect(sketchManager.previewElementList).not.toHaveLength(0));
  const tapTwice = async (x: number, y: number) => {
    for (const _ of [1, 2]) tap(x, y);
    await changeSketch([]);
    return drawn().length;
  };
  expect(await tapTwice(225, -60)).toBe(2);
  expect(await tapTwice(300, -200)).toBe(3);
});

it('keeps what a tool shows when the sketch is finished', async () => {
  select(await corner(20));
  begin('Fillet2d');
  await until(() => expect(sketchManager.previewElementList).not.toHaveLength(0));
  toolbarController.leaveSketch();
  await until(() => expect(sketchMode.active).toBe(false));
  await sketchService.editSketch(Number(featureManager.featureList.at(-1)?.id));
  expect(drawn()).toHaveLength(3);
});

it('begins a tool of the finished model once the sketch for it is left', async () => {
  await corner(20);
  begin('MoveFace');
  await until(() => expect(toolbarController.activeTool?.name).toBe('MoveFace'));
  expect(sketchMode.active).toBe(false);
});

it('deletes all that is selected in one step', async () => {
  select(await corner(20));
  begin('DelElement');
  await until(() => expect(drawn()).toEqual([]));
  begin('Undo');
  await until(() => expect(drawn()).toHaveLength(2));
});

it.each<[string, ToolName, taps: readonly Place[], bound: readonly string[]]>([
  [
    'whole lines, wherever they are touched',
    'Symmetric',
    [
      [-400, 350],
      [-450, 320],
      [-350, 320],
    ],
    ['abc'],
  ],
  ['a whole line', 'Fix', [[-400, 400]], ['a']],
  // The point and the touched end can't lie on each other, so the whole second line is meant.
  ['a point and a curve that is touched at its end', 'PointOnCurve', [[-400, 400], [-430, 380]], ['a3b']], // biome-ignore format: a row
  [
    'an edge of the model where it starts',
    'Penetration',
    [
      [30, 60],
      [-400, 400],
    ],
    ['?a3'],
  ],
])('binds %s', async (_, tool, taps, bound) => {
  const lines = await draw(
    [
      [-400, 300],
      [-400, 400],
    ],
    [
      [-450, 320],
      [-430, 380],
    ],
    [
      [-350, 320],
      [-340, 390],
    ],
  );
  const nameOf = (id: number | string) => 'abc'[lines.indexOf(id)] ?? '?';
  begin(tool);
  for (const place of taps) tap(...place);
  const constraints = () =>
    sketchManager.elementList.flatMap(element =>
      element instanceof ConstraintElement
        ? element.geometries.map(({ geoId, snapType }) => nameOf(geoId) + (snapType || '')).join('')
        : [],
    );
  await until(() => expect(constraints()).toEqual(bound));
});

it('puts a new control point between two others, also where the curve itself is touched', async () => {
  const points = [at([-300, 0]), at([-250, 100]), at([-200, 0])];
  const { names, commands } = named(points);
  const [id = 0] = (await changeSketch([...commands, SketchCommands.ctrlCurve('create', names)])) ?? [];
  begin('AddSplinePnt');
  tap(-275, 37);
  const spline = () => sketchManager.getElementById(id) as Spline;
  await until(() => expect(pointsOf(spline())).toHaveLength(4));
  const [, { x, y } = new Vector3()] = pointsOf(spline()).map(toXoy);
  expect(y).toBeCloseTo(2 * (x + 300));
});

it('adds a point to a spline where that runs, though the finger is beside it', async () => {
  const { names, commands } = named([at([-300, 0]), at([-250, 100]), at([-150, 0])]);
  const create = SketchCommands.createIntpCurve({ points: names, closed: false });
  const [id = 0] = (await changeSketch([...commands, create])) ?? [];
  const spline = () => sketchManager.getElementById(id) as Spline;
  const before = chainOf(spline());
  const { x, y } = toXoy(before.at(-4) ?? new Vector3());
  begin('AddSplinePnt');
  tap(x + 12, y, 'touch');
  await until(() => expect(pointsOf(spline())).toHaveLength(4));
  const [, , added = new Vector3()] = pointsOf(spline());
  expect(nearestOnChain(before, added)?.distanceTo(added)).toBeLessThan(0.01);
});

it.each<[ToolName, string]>([
  ['Extend2d', '选择要延伸的曲线'],
  ['AddSplinePnt', '选择样条曲线上一点'],
])('waits with %s for the place that is meant on a selected curve', async (tool, prompt) => {
  const { names, commands } = named([at([-300, 0]), at([-250, 100]), at([-150, 0])]);
  const create = SketchCommands.createIntpCurve({ points: names, closed: false });
  const [id = 0] = (await changeSketch([...commands, create])) ?? [];
  select([id]);
  begin(tool);
  await changeSketch([]);
  expect(runningTool().prompt).toBe(prompt);
  expect(pointsOf(sketchManager.getElementById(id) as Spline)).toHaveLength(3);
});

it('points out what a mouse would select', async () => {
  const [line] = await draw([[200, 0], [250, 0]]); // biome-ignore format: one line
  const shown = () => viewEffectManager.highlightElements.map(({ id }) => id);
  hover(240, 2);
  expect(shown()).toEqual([line]);
  hover(240, 200);
  expect(shown()).toEqual([]);
});

it('draws an arc from the end of a line on which a hole has its centre', async () => {
  await draw([[200, 0], [300, 0]]); // biome-ignore format: one line
  await changeSketch([SketchCommands.createCircle(at([300, 0]), at([320, 0]), [])]);
  begin('TangentArc');
  tap(300, 0);
  tap(340, 30);
  await until(() => expect(drawn()).toContainEqual('R41.7 300,41.7 300,0 340,30'));
});

it('measures from the origin, though a rectangle about it has its middle there', async () => {
  begin('CenterRect');
  tap(0, 0);
  tap(33, 27);
  await unanswered.settled();
  for (let turn = 0; turn < 12; turn += 1) {
    begin('DimConstraint');
    const angle = (turn * Math.PI) / 6;
    tap(7 * Math.cos(angle), 7 * Math.sin(angle), 'touch');
    const kinds = selectionManager.selectedElements.map(({ type }) => type);
    expect(kinds, `${turn}`).toEqual([ElementType.SNAPPOINT]);
    runningCommand.end();
  }
});

const picked = () =>
  (runningTool() as unknown as { state: { picks: Picks } }).state.picks.map(({ id }) => id);

it('lets go of a picked element also after the kernel has drawn it anew', async () => {
  const [axis = 0, line = 0] = await draw([[0, -50], [0, 90]], [[40, 0], [40, 60]]); // biome-ignore format: two lines
  begin('Mirror2d');
  for (const x of [0, 40]) tap(x, 30);
  await until(() => expect(sketchManager.previewElementList).not.toHaveLength(0));
  runningTool().finish();
  await until(() => expect(drawn()).toHaveLength(3));
  // A constraint makes the kernel send the axis again.
  await changeSketch([
    SketchCommands.createLine(at([0, 90]), at([30, 120]), []),
    SketchCommands.getSketchData(0),
  ]);
  expect(picked()).toEqual([axis]);
  tap(0, 30);
  expect(picked()).toEqual([]);
  tap(40, 30);
  expect(picked()).toEqual([line]);
});

it.each<[ToolName, lines: number]>([
  ['DimConstraint', 1],
  ['Offset2d', 1],
  ['Mirror2d', 2],
])('%s shows anew what it makes once a picked line has another length', async (tool, lines) => {
  const [, line = 0] = await draw([[0, -50], [0, 90]], [[40, 0], [90, 0]]); // biome-ignore format: two lines
  begin(tool);
  for (const [x, y] of [[0, 30], [60, 0]].slice(-lines)) tap(x ?? 0, y ?? 0); // biome-ignore format: two places
  const reach = () => {
    const box = new Box3();
    for (const { obj3d } of sketchManager.previewElementList) if (obj3d) box.expandByObject(obj3d);
    return Math.round(box.getSize(new Vector3()).length());
  };
  await until(() => expect(reach()).toBeGreaterThan(0));
  const before = reach();
  const [from, to] = [at([90, 0]), at([190, 0])];
  await changeSketch([SketchCommands.dragCurve(line, PointOnCurveType.End, from, to)]);
  await until(() => expect(reach()).toBeGreaterThan(before + 50));
  expect(picked()).toContain(line);
});

it('forgets a picked point together with its line', async () => {
  await draw([[100, 0], [100, 60]]); // biome-ignore format: one line
  begin('Coincident');
  tap(100, 60);
  expect(picked()).toHaveLength(1);
  await changeSketch([SketchCommands.delElements(picked())]);
  expect(picked()).toEqual([]);
  expect(selectionManager.selectedElements).toEqual([]);
});

it('copies several points, and onto a point where the finger rests', async () => {
  await changeSketch(
    [100, 200, 300].flatMap(x => [
      SnapPointBuilder.pointCoords(at([x, 0]), `point${x}`),
      SketchCommands.createAbsRelPoint(`point${x}`, []),
    ]),
  );
  begin('Copy2d');
  for (const x of [100, 200]) tap(x, 0);
  expect(picked()).toHaveLength(2);
  hover(300, 0);
  await new Promise(resolve => setTimeout(resolve, 600));
  tap(300, 0);
  const points = () => sketchManager.elementList.filter(({ type }) => type === ElementType.POINT);
  await until(() => expect(points()).toHaveLength(5));
});

it('takes the number of a dimension where that is touched, not the curve that runs through it', async () => {
  const [id = 0] = await draw([[200, 0], [300, 0]]); // biome-ignore format: one line
  const of = [{ id, snap: 0, point: at([200, 0]) }] as const;
  await changeSketch([SketchCommands.createDimension({ of, position: at([225, 3]) })]);
  tap(226, 8, 'touch');
  expect(selectionManager.selectedElements.map(({ type }) => type)).toEqual([ElementType.DIMENSION]);
  const { asked } = valueEntry.state;
  if (asked) valueEntry.answer(asked, '80');
  // Otherwise "删除" would begin with it.
  expect(selectionManager.selectedElements).toEqual([]);
});

it('copies a circle by its centre', async () => {
  await changeSketch([SketchCommands.createCircle(at([0, 0]), at([40, 0]), [])]);
  begin('Copy2d');
  tap(0, 40);
  tap(150, -60);
  await until(() => expect(drawn()).toContain('R40 150,-60'));
});

it.each<[ToolName, string]>([
  ['CenterCircle', 'R6 200,0'],
  ['CenterArc', 'R6 200,0 206,0 200,6'],
  ['Ellipse', '200,0 206,0 206,0'],
  ['InscribedPolygon', 'R6 200,0'],
])('draws a small %s about the centre of a circle', async (tool, expected) => {
  await changeSketch([SketchCommands.createCircle(at([200, 0]), at([240, 0]), [])]);
  begin(tool);
  tap(201, 0, 'touch');
  await new Promise(resolve => setTimeout(resolve, 400));
  tap(206, 0, 'touch');
  if (tool !== 'CenterCircle') tap(200, 20, 'touch');
  await until(() => expect(drawn()).toContainEqual(expected));
});

it('changes nothing when a size is confirmed as it was', async () => {
  const { server } = service;
  const [id] = await draw([[200, 0], [241.2345, 0]]); // biome-ignore format: one line
  const line = { id: id ?? 0, snap: 0, point: at([220, 0]) } as const;
  const created =
    (await changeSketch([SketchCommands.createDimension({ of: [line], position: at([220, 30]) })])) ?? [];
  const dimension = created.map(id => sketchManager.getElementById(id) ?? undefined).find(isDimension);
  const answer = async (text: string) => {
    if (dimension) editDimension(dimension);
    const { asked } = valueEntry.state;
    if (asked) valueEntry.answer(asked, text || textOf(asked));
    await unanswered.settled();
    return server.log.filter(line => line.startsWith('SEND /executeCommands')).length;
  };
  const before = await answer('');
  expect(await answer('')).toBe(before);
  expect(await answer('50')).toBe(before + 1);
});

it.each<[ToolName, one: Place, other: Place, left: readonly string[]]>([
  ['Trim2d', [70, 0], [70, 0], ['0,-40 0,40', '100,-40 100,40', '-60,0 0,0', '100,0 160,0']],
  ['DelElement', [70, 0], [70, 0], ['0,-40 0,40', '100,-40 100,40']],
  // The finger has slipped onto the line that crosses there.
  ['DelElement', [12, 0], [3, 8], ['0,-40 0,40', '100,-40 100,40']],
])('%s does once what two quick taps ask for, at %j and %j', async (tool, one, other, left) => {
  await draw([[-60, 0], [160, 0]], [[0, -40], [0, 40]], [[100, -40], [100, 40]]); // biome-ignore format: one line
  service.server.faults.push({ path: '/executeCommands', delay: 60 });
  begin(tool);
  tap(...one);
  tap(...other);
  await unanswered.settled();
  expect(drawn()).toEqual([...left].sort());
  begin('Undo');
  await unanswered.settled();
  expect(drawn()).toContain('-60,0 160,0');
});

it.each<[string, ToolName, taps: readonly [Place, Place], lines: number, points: number]>([
  ['one piece', 'Trim2d', [[70, 0], [40, 1]], 5, 5], // biome-ignore format: a row
  ['pieces of two lines', 'Trim2d', [[70, 0], [70, 10]], 6, 5], // biome-ignore format: a row
  ['one line', 'DelElement', [[70, -1], [40, 2]], 3, 5], // biome-ignore format: a row
  ['two lines', 'DelElement', [[70, 0], [70, 10]], 2, 5], // biome-ignore format: a row
  ['one point of a spline', 'DelElement', [[-200, 0], [-198, 3]], 4, 4], // biome-ignore format: a row
  ['one point of a spline, though the second touches the curve,', 'DelElement', [[-200, 0], [-194, 13]], 4, 4], // biome-ignore format: a row
  ['two points of a spline', 'DelElement', [[-200, 0], [-150, 80]], 4, 3], // biome-ignore format: a row
])('changes %s by two taps with %s before anything shows', async (_, tool, taps, lines, points) => {
  const places: readonly Place[] = [[-300, 0], [-250, 100], [-200, 0], [-150, 80], [-100, 0]]; // biome-ignore format: one line
  const { names, commands } = named(places.map(at));
  const create = SketchCommands.createIntpCurve({ points: names, closed: false });
  const [id = 0] = (await changeSketch([...commands, create])) ?? [];
  await draw([[-60, 0], [160, 0]], [[-60, 10], [160, 10]], [[0, -40], [0, 40]], [[100, -40], [100, 40]]); // biome-ignore format: one line
  service.server.faults.push({ path: '/executeCommands', delay: 600 });
  begin(tool);
  for (const place of taps) {
    // Right after each other they would be a double tap.
    await new Promise(resolve => setTimeout(resolve, 320));
    tap(...place, 'touch');
  }
  await unanswered.settled();
  expect([drawn().length - 1, pointsOf(sketchManager.getElementById(id) as Spline).length]).toEqual([
    lines,
    points,
  ]);
});

/** The finger comes back after a while, and rests until the kernel has answered and the user has seen it. */
async function tapAndPress([one, other]: readonly [Place, Place], pause = 0): Promise<void> {
  tap(...one, 'touch');
  await new Promise(resolve => setTimeout(resolve, pause));
  send('pointerdown', ...other, 'touch');
  await new Promise(resolve => setTimeout(resolve, 20));
  await unanswered.settled();
  await new Promise(resolve => setTimeout(resolve, 250));
  send('pointerup', ...other, 'touch');
  await unanswered.settled();
}

it.each([
  ['two signs by quick taps', 0, 150, 1, ['EQUAL']],
  ['two signs by quick taps, answered late', 600, 0, 1, ['EQUAL']],
  ['one sign by two taps, answered late', 600, 320, 0, ['PARALLEL', 'EQUAL']],
])('deletes %s', async (_, delay, pause, next, left) => {
  const [one = 0, other = 0] = await draw([[0, 0], [200, 0]], [[0, 100], [200, 100]]); // biome-ignore format: one line
  const whole = (id: number | string) => ({ id, snap: 0, point: at([0, 0]) }) as const;
  const kinds = {
    LEVEL: ConstraintType.CONSTRAINT_LOGICAL_HORIZONTALITY,
    PARALLEL: ConstraintType.CONSTRAINT_LOGICAL_PARALLELISM,
    EQUAL: ConstraintType.CONSTRAINT_LOGICAL_EQUAL_LENGTH,
  };
  await changeSketch([SketchCommands.addConstraint(kinds.LEVEL, whole(one))]);
  for (const kind of [kinds.PARALLEL, kinds.EQUAL])
    await changeSketch([SketchCommands.addConstraint(kind, whole(one), whole(other))]);
  const signs = () => sketchManager.elementList.filter(element => element instanceof ConstraintElement);
  const places = signs().map(({ place = new Vector3() }): Place => {
    const { x, y } = toXoy(place);
    return [x, y];
  });
  service.server.faults.push({ path: '/executeCommands', delay });
  begin('DelElement');
  await tapAndPress([places[0] ?? [0, 0], places[next] ?? [0, 0]], pause);
  expect(signs().map(({ subType }) => subType)).toEqual(left.map(name => kinds[name as keyof typeof kinds]));
});

it('turns a line into a reference once, though the finger that comes back to it lifts after the answer', async () => {
  const [id = 0] = await draw([[0, 0], [100, 0]]); // biome-ignore format: one line
  service.server.faults.push({ path: '/executeCommands', delay: 500 });
  begin('ToggleReference');
  await tapAndPress([[30, 0], [30, 0]], 320); // biome-ignore format: one line
  expect(sketchManager.getElementById(id)?.params).toHaveProperty('reference', true);
});

it('turns a selected line into a reference once, though the user taps it while nothing shows', async () => {
  const [id = 0] = await draw([[0, 0], [100, 0]]); // biome-ignore format: one line
  select([id]);
  service.server.faults.push({ path: '/executeCommands', delay: 60 });
  begin('ToggleReference');
  tap(30, 0);
  await unanswered.settled();
  expect(sketchManager.getElementById(id)?.params).toHaveProperty('reference', true);
});

it('turns a reference back only once the user can have seen it as one', async () => {
  const [id = 0] = await draw([[0, 0], [100, 0]]); // biome-ignore format: one line
  begin('ToggleReference');
  const tapped = async () => {
    tap(30, 0);
    await unanswered.settled();
    return sketchManager.getElementById(id)?.params.reference ?? false;
  };
  expect(await tapped()).toBe(true);
  await pause(350);
  // The phone is still drawing it.
  expect(await tapped()).toBe(true);
  eventBus.emit('afterFrame');
  await pause(350);
  expect(await tapped()).toBe(false);
});

it.each([
  [70, 140],
  // So near that it could be a double tap.
  [88, 112],
])(
  'cuts what runs where the user has tapped, though an earlier cut has taken the rest: %i, %i',
  async (...taps) => {
    await draw([[-60, 0], [160, 0]], [[0, -40], [0, 40]], [[100, -40], [100, 40]]); // biome-ignore format: one line
    service.server.faults.push({ path: '/executeCommands', delay: 60 });
    begin('Trim2d');
    for (const x of taps) tap(x, 0);
    await unanswered.settled();
    expect(drawn()).toEqual(['-60,0 0,0', '0,-40 0,40', '100,-40 100,40']);
  },
);

it('takes back what was pasted before it lets go of what is picked', async () => {
  await draw([[0, 0], [60, 0]]); // biome-ignore format: one line
  service.server.faults.push({ path: '/executeCommands', delay: 60 });
  begin('Copy2d');
  tap(20, 0);
  tap(30, 100);
  begin('Undo');
  await unanswered.settled();
  expect(drawn()).toEqual(['0,0 60,0']);
  tap(30, 200);
  await unanswered.settled();
  expect(drawn()).toEqual(['0,0 60,0', '0,200 60,200']);
});

it('cuts a corner by two sizes that are typed before the first one shows', async () => {
  select(await corner(40));
  begin('ChamferDD2d');
  const labels = () => scene?.css2DGroup.children.filter(child => child instanceof ValueLabel) ?? [];
  await until(() => expect(labels()).toHaveLength(2));
  service.server.faults.push({ path: '/executeCommands', delay: 60 });
  for (const [i, text] of ['9', '23'].entries()) {
    labels()[i]?.element.onclick?.({ detail: 0 } as PointerEvent);
    const { asked } = valueEntry.state;
    if (asked) valueEntry.answer(asked, text);
  }
  begin('Line');
  await until(() => expect(drawn()).toEqual(['200,23 200,40', '209,0 200,23', '209,0 250,0']));
});

it('says that a typed distance is too large beside the angle that was typed before it showed', async () => {
  const said: string[] = [];
  appToast.current = { show: text => said.push(text), hide() {} };
  onTestFinished(() => {
    appToast.current = null;
  });
  select(await corner(20));
  begin('ChamferDA2d');
  const labels = () => scene?.css2DGroup.children.filter(child => child instanceof ValueLabel) ?? [];
  await until(() => expect(labels()).toHaveLength(2));
  service.server.faults.push({ path: '/executeCommands', delay: 60 });
  for (const [i, text] of ['5*3', '60'].entries()) {
    labels()[i]?.element.onclick?.({ detail: 0 } as PointerEvent);
    const { asked } = valueEntry.state;
    if (asked) valueEntry.answer(asked, text);
  }
  await until(() => expect(said).toEqual(['请输入小于11.547的数值']));
  begin('Line');
  await until(() => expect(drawn()).toHaveLength(3));
});

it('leaves among the variables only the expression that a corner was cut by', async () => {
  select(await corner(40));
  begin('ChamferDD2d');
  const labels = () => scene?.css2DGroup.children.filter(child => child instanceof ValueLabel) ?? [];
  await until(() => expect(labels()).toHaveLength(2));
  for (const text of ['4+4', '3*3']) {
    labels()[0]?.element.onclick?.({ detail: 0 } as PointerEvent);
    const { asked } = valueEntry.state;
    if (asked) valueEntry.answer(asked, text);
    await unanswered.settled();
  }
  begin('Line');
  await until(() => expect(drawn()).toContain('209,0 250,0'));
  await unanswered.settled();
  expect(variableManager.variableList.map(({ expression }) => expression)).toEqual(['3*3']);
});

it('picks again what was let go of while the kernel was making it', async () => {
  service.server.faults.push({ path: '/executeCommands', delay: 60 });
  begin('CenterCircle');
  tap(0, 0);
  tap(40, 0);
  begin('Equal');
  tap(0, 40);
  begin('Undo');
  await unanswered.settled();
  begin('Redo');
  expect(runningTool().prompt).toBe('选择与其相等的曲线');
});
