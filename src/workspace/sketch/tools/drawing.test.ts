// The user draws faster than the kernel answers.
import '../../../../service/testing.ts';
import { Box3, Vector3 } from 'three';
import { expect, it, onTestFinished, vi } from 'vitest';
import { writeMessage } from '../../../../service/model/messages/writer.ts';
import { until } from '../../../../service/until.ts';
import { appToast } from '../../../common/notice.ts';
import { ValueLabel } from '../../commands/panel/ValueLabel.ts';
import { valueEntry } from '../../commands/panel/valueEntry.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import type { ToolName } from '../../commands/toolTable.ts';
import { ConstraintElement } from '../../model/elements/ConstraintElement.ts';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { setLayout } from '../../scene/viewportLayout.ts';
import { unanswered } from '../../session/unanswered.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import { isDimension } from '../select/dimensions.ts';
import {
  begin,
  closeAndReturn,
  drawn,
  hover,
  leaveAndReturn,
  openSketch,
  runningTool,
  send,
  tap,
} from '../testSketch.ts';
import { toolGroups } from './toolset.ts';

const { Start, End, Center, Interpolation } = PointOnCurveType;

/** One second lies between them. */
function tapSlowly(pointer: 'mouse' | 'touch', ...places: readonly [number, number][]): void {
  for (const [i, [x, y]] of places.entries())
    for (const type of ['pointerdown', 'pointerup']) send(type, x, y, pointer, 1000 * i);
}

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
  [
    'comes back at once, but slides on',
    () => {
      const now = performance.now();
      send('pointerdown', -130, 285, 'touch', now);
      send('pointermove', -110, 313, 'touch', now + 100);
      send('pointerup', -110, 313, 'touch', now + 200);
    },
    [first, second, third, '-130,285 -110,313'],
  ],
  [
    'comes back at once, but rests there',
    () => {
      const now = performance.now();
      send('pointerdown', -130, 285, 'touch', now);
      send('pointerup', -130, 285, 'touch', now + 600);
      tap(-40, 300);
    },
    [first, second, third, '-130,285 -40,300'],
  ],
  ['takes another tool', () => begin('CenterCircle'), [first, second, third]],
  ['takes one piece back', () => begin('Undo'), [first, second]],
  [
    'takes a point back and sets it again',
    () => {
      begin('CenterCircle');
      tap(100, -100);
      begin('Undo');
      begin('Redo');
      tap(140, -100);
    },
    [first, second, third, 'R40 100,-100'],
  ],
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
      runningTool().toggleOption();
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
  await unanswered.settled();
  expect(drawn()).toHaveLength(expected.length);
});

it('draws on from where a refused piece was to end', async () => {
  const service = await slowSketch();
  const reply = writeMessage({ Status: 1, Error: { Description: '内核繁忙' } }, 1);
  service.server.faults.unshift({ path: '/executeCommands', reply, times: 1 });
  begin('Line');
  for (const place of way) tap(...place);
  await unanswered.settled();
  expect(drawn()).toEqual([second, third]);
});

it('draws a line again along one that he has just taken back', async () => {
  await slowSketch();
  begin('Line');
  tap(-200, 123);
  tap(100, 323);
  await unanswered.settled();
  begin('Undo');
  begin('CenterCircle');
  begin('Line');
  tap(-230, 143);
  // Parallel to what still shows.
  tap(70, 343);
  await unanswered.settled();
  expect(drawn()).toEqual(['-230,143 70,343']);
});

it('goes on from where a piece began that is taken back', async () => {
  await openSketch();
  begin('Line');
  for (const place of way) tap(...place);
  await unanswered.settled();
  begin('Undo');
  tap(-40, 300);
  await until(() => expect(drawn()).toEqual([second, first, '-90,205 -40,300']));
});

it.each([
  [1, 'made'],
  [2, 'made'],
  [1, 'on its way'],
  [3, 'on its way'],
])('goes on from the end of a chain after %i steps back and forth, when that is %s', async (steps, state) => {
  await slowSketch();
  begin('Line');
  for (const place of way) tap(...place);
  if (state === 'made') await unanswered.settled();
  for (const change of ['Undo', 'Redo'] as const) for (let i = 0; i < steps; i += 1) begin(change);
  tap(-40, 380);
  await unanswered.settled();
  expect(drawn()).toEqual([second, '-130,285 -40,380', first, third]);
});

const sizes = () => scene?.css2DGroup.children.filter(label => label instanceof ValueLabel) ?? [];

/** Types the first size of what was drawn last. */
async function type(text: string, count = 1): Promise<void> {
  const [label] = await until(() => {
    expect(sizes()).toHaveLength(count);
    return sizes();
  });
  label?.element.onclick?.({ detail: 0 } as PointerEvent);
  const { asked } = valueEntry.state;
  if (asked) valueEntry.answer(asked, text);
}

it.each([
  ['InscribedPolygon', 5],
  ['CircumscribedPolygon', 8],
] as const)('keeps the size that is typed for a new %s with %i sides', async (tool, sides) => {
  await openSketch();
  begin(tool);
  runningTool().recount(sides);
  tap(0, 0);
  tap(43, 31);
  tap(133, 201);
  await type('62');
  await unanswered.settled();
  expect(sketchManager.elementList.filter(isDimension)).toHaveLength(1);
});

it('leaves a hole where it was set, beside a diagonal, when it was drawn up to a side and gets another radius', async () => {
  await openSketch();
  begin('CenterRect');
  tap(0, 0);
  tap(200, 120);
  begin('CenterCircle');
  tap(156, 90);
  tap(156, 118);
  await type('20');
  await unanswered.settled();
  expect(drawn()).toContain('R20 156,90');
});

it('finds the centre of a slanting shape by dashed diagonals that the user has drawn', async () => {
  await openSketch();
  const [a, b, c, d] = [
    new Vector3(100, 107),
    new Vector3(213, 131),
    new Vector3(241, 222),
    new Vector3(128, 198),
  ] as const;
  const draw = (from: Vector3, to: Vector3) => SketchCommands.createLine(from, to, []);
  await changeSketch([draw(a, b), draw(b, c), draw(c, d), draw(d, a)]);
  const diagonals = await changeSketch([draw(a, c), draw(b, d)]);
  await changeSketch(diagonals?.map(SketchCommands.toggleReference) ?? []);
  begin('CenterCircle');
  tap(172, 166);
  tap(172, 190);
  await unanswered.settled();
  expect(drawn()).toContain('R25.5 170.5,164.5');
});

it('keeps an arc tangent to the line before it when it gets another radius', async () => {
  await openSketch();
  begin('Line');
  tap(-200, 0);
  tap(0, 0);
  runningTool().toggleOption();
  hover(20, 2);
  tap(80, 32);
  await type('60');
  await unanswered.settled();
  expect(drawn()).toContain('R60 0,60 0,0 41.4,16.6');
  const bonds = sketchManager.elementList.filter(element => element instanceof ConstraintElement);
  expect(bonds.map(({ subType }) => subType)).toContain(ConstraintType.CONSTRAINT_LOGICAL_TANGENCY);
});

it('offers a size again that the kernel has refused', async () => {
  const { server } = await openSketch();
  begin('CenterCircle');
  tap(100, -100);
  tap(140, -100);
  await unanswered.settled();
  const reply = writeMessage({ Status: 1, Error: { Description: '内核繁忙' } }, 1);
  server.faults.unshift({ path: '/executeCommands', reply, times: 1 });
  await type('30');
  await type('30');
  await until(() => expect(drawn()).toEqual(['R30 100,-100']));
});

it('offers a size again that the user takes back', async () => {
  await slowSketch();
  begin('CornerRect');
  tap(100, 200);
  tap(180, 260);
  await type('70', 2);
  await type('50');
  begin('Undo');
  await type('40');
  await unanswered.settled();
  expect(sketchManager.elementList.filter(isDimension).map(({ params }) => params.systemValue)).toEqual([
    70, 40,
  ]);
});

it('offers the other size while the first one is on its way', async () => {
  await slowSketch();
  begin('CornerRect');
  tap(100, 200);
  tap(180, 260);
  await type('70', 2);
  expect(sizes()).toHaveLength(1);
});

it.each([
  ['piece', ['R40 300,-300']],
  ['typed size', ['-200,123 -40,300', 'R40 300,-300']],
])('steps back to where a chain began after a refused %s in it', async (refused, expected) => {
  const { server } = await slowSketch();
  const reply = writeMessage({ Status: 1, Error: { Description: '内核繁忙' } }, 1);
  const refuse = () => server.faults.unshift({ path: '/executeCommands', reply, times: 1 });
  begin('CenterCircle');
  tap(300, -300);
  tap(340, -300);
  await unanswered.settled();
  begin('Line');
  const [start = [0, 0], end = [0, 0], next = [0, 0]] = way;
  if (refused === 'piece') refuse();
  tap(...start);
  tap(...end);
  if (refused === 'typed size') {
    await unanswered.settled();
    refuse();
    const [label] = scene?.css2DGroup.children.filter(child => child instanceof ValueLabel) ?? [];
    label?.element.onclick?.({ detail: 0 } as PointerEvent);
    const { asked } = valueEntry.state;
    if (asked) valueEntry.answer(asked, '30');
  }
  tap(...next);
  await unanswered.settled();
  begin('Undo');
  begin('Undo');
  tap(-40, 300);
  await unanswered.settled();
  expect(drawn()).toEqual(expected);
});

it.each([0, 150])('offers no size of a shape that is taken back, answered after %i ms', async delay => {
  const service = await openSketch();
  begin('CenterCircle');
  service.server.faults.push({ path: '/executeCommands', delay });
  tap(100, -100);
  tap(140, -100);
  if (!delay) await until(() => expect(sizes()).toHaveLength(1));
  begin('Undo');
  await unanswered.settled();
  await until(() => expect(drawn()).toEqual([]));
  expect(sizes()).toEqual([]);
});

it('keeps what was tapped just before the document is left', async () => {
  const service = await slowSketch();
  begin('Line');
  for (const place of way) tap(...place);
  await closeAndReturn(service);
  expect(drawn()).toEqual([second, first, third]);
});

// biome-ignore format: one line each
const quickTaps: [ToolName, [number, number][], string[]][] = [
  ['CenterCircle', [[0, 50], [5, 57], [40, 50]], ['R40 0,50']],
  ['Line', [[0, 50], [5, 57], [40, 90], [75, 20], [80, 27]], ['0,50 40,90', '40,90 75,20']],
  ['Line', [[0, 50], [12, 70], [40, 70]], ['0,50 12,70', '12,70 40,70']],
  ['CenterCircle', [[0, 50], [40, 50], [60, 70], [60, 100]], ['R30 60,70', 'R40 0,50']],
];

it.each(quickTaps)(
  'sets one point with %s where a finger taps twice, and two side by side: %j',
  async (tool, places, expected) => {
    await openSketch();
    begin(tool);
    for (const [x, y] of places) tap(x, y, 'touch');
    await unanswered.settled();
    expect(drawn()).toEqual(expected);
  },
);

it('draws a polygon that is confirmed by a click on its last point', async () => {
  await openSketch();
  begin('InscribedPolygon');
  tapSlowly('mouse', [0, 0], [40, 0], [40, 0]);
  await unanswered.settled();
  expect(drawn()).toHaveLength(7);
});

it('fixes a polygon by the circle that it stands on', async () => {
  await openSketch();
  begin('InscribedPolygon');
  runningTool().toggleOption();
  for (const place of way.slice(0, 3)) tap(...place);
  const isFixed = (element: Element) =>
    element instanceof ConstraintElement && element.subType === ConstraintType.CONSTRAINT_LOGICAL_GROUND;
  await until(() => expect(sketchManager.elementList.some(isFixed)).toBe(true));
});

function deleteAt(x: number, y: number): void {
  begin('DelElement');
  tap(x, y);
}

function cutAt(x: number, y: number): void {
  begin('Copy2d');
  tap(x, y);
  runningTool().toggleOption();
  tap(x, -300);
}

it.each<[string, change: (x: number, y: number) => void, expected: string[]]>([
  ['deleted', deleteAt, ['303,203 343,263']],
  ['cut', cutAt, ['303,203 343,263', '90,-315 150,-285']],
  [
    'deleted and taken back',
    (...at) => [deleteAt(...at), begin('Undo')],
    ['100,200 160,230', '303,200 343,263'],
  ],
  ['taken back', () => [begin('Point'), begin('Undo')], ['303,203 343,263']],
])('draws in line with what is there after all: a line is %s', async (_, change, expected) => {
  await slowSketch();
  begin('Line');
  tap(100, 200);
  tap(160, 230);
  await unanswered.settled();
  change(120, 210);
  begin('Line');
  tap(303, 203);
  tap(343, 263);
  await unanswered.settled();
  expect(drawn()).toEqual(expected);
});

it('draws in line with nothing that has been deleted since the sketch was finished', async () => {
  await openSketch();
  begin('Line');
  tap(-100, 100);
  tap(100, 160);
  await unanswered.settled();
  await leaveAndReturn();
  begin('Line');
  tap(0, 130);
  deleteAt(50, 145);
  await unanswered.settled();
  begin('Line');
  tap(-200, -150);
  tap(0, -89);
  await unanswered.settled();
  expect(drawn()).toEqual(['-200,-150 0,-89']);
});

it('draws the last line of a chain anew right beside where it was, though that still shows', async () => {
  await slowSketch();
  begin('Line');
  for (const [x, y] of [[0, 0], [100, 0], [160, 90]] as const) tap(x, y); // biome-ignore format: one line
  await unanswered.settled();
  begin('Undo');
  tap(163, 94);
  await unanswered.settled();
  expect(drawn()).toEqual(['0,0 100,0', '100,0 163,94']);
});

it.each([
  ['is there', () => unanswered.settled()],
  ['is on its way', () => {}],
])('draws in line with the centre of a polygon that %s, however many edges it has', async (_, wait) => {
  await slowSketch();
  begin('InscribedPolygon');
  runningTool().recount(40);
  // None of its corners is level with the centre.
  for (const [x, y] of [
    [-100, 120],
    [200, 132],
    [0, 300],
  ] as const)
    tap(x, y);
  await wait();
  begin('CenterCircle');
  tap(57, 122);
  tap(97, 120);
  await until(() => expect(drawn()).toContain('R40 57,120'));
});

it.each<[string, ToolName, [number, number][], [number, number], number[]]>([
  [
    'a point within a spline',
    'InterpolationSpline',
    [
      [-200, 100],
      [-110, 190],
      [20, 115],
      [130, 235],
    ],
    [-110, 190],
    [Interpolation, Start],
  ],
  [
    'the rim of a circle',
    'ThreePntCircle',
    [
      [-150, 100],
      [-50, 200],
      [50, 100],
    ],
    [-50, 200],
    [Start, 0],
  ],
  [
    'the centre of an ellipse',
    'Ellipse',
    [
      [-110, 190],
      [10, 190],
      [-110, 250],
    ],
    [-110, 190],
    [Center, Start],
  ],
])('draws on from %s that is on its way', async (_, tool, points, from, held) => {
  await slowSketch();
  begin(tool);
  for (const place of points) tap(...place);
  begin('Line');
  tap(...from);
  tap(-85, 320);
  await unanswered.settled();
  expect(drawn()).toContain(`${from} -85,320`);
  const joints = sketchManager.elementList.filter(element => element instanceof ConstraintElement);
  expect(joints.map(({ geometries }) => geometries.map(({ snapType }) => snapType))).toEqual([held]);
});

it.each<[string, ToolName, [number, number][], string, [number, number]?]>([
  [
    'a line',
    'Line',
    [
      [-200, 100],
      [-100, 100],
    ],
    'R50 -100,150 -100,100 -100,200',
  ],
  [
    'an arc',
    'CenterArc',
    [
      [-100, 0],
      [0, 0],
      [-100, 100],
    ],
    'R50 -100,150 -100,200 -100,100',
  ],
  [
    'a corner',
    'CornerRect',
    [
      [-200, 0],
      [-100, 100],
    ],
    'R100 0,100 0,200 -100,100',
    [0, 200],
  ],
])('draws a tangent arc from %s that is on its way', async (_, tool, points, arc, end = [-100, 200]) => {
  await slowSketch();
  begin(tool);
  for (const place of points) tap(...place);
  begin('TangentArc');
  tap(-101, 101);
  hover(tool === 'CenterArc' ? -120 : -80, 104);
  tap(...end);
  await unanswered.settled();
  expect(drawn()).toContain(arc);
});

it('goes on as a tangent after the user has paused on the way round', async () => {
  await openSketch();
  begin('Line');
  tap(-200, 100);
  tap(-100, 100);
  begin('TangentArc');
  await unanswered.settled();
  tap(-100, 100);
  hover(-70, 107);
  await new Promise(done => setTimeout(done));
  hover(-62, 190);
  await new Promise(done => setTimeout(done, 600));
  tap(-62, 190);
  await unanswered.settled();
  expect(drawn()).toContain('R53 -100,153 -100,100 -62,190');
});

it('draws an arc beside the way straight on, and says where none fits', async () => {
  await openSketch();
  const said = vi.fn();
  appToast.current = { show: said, hide() {} };
  onTestFinished(() => {
    appToast.current = null;
  });
  begin('Line');
  tap(-200, 100);
  tap(-160, 130);
  await unanswered.settled();
  runningTool().toggleOption();
  tap(-80, 190);
  expect(said).toHaveBeenCalledOnce();
  // A mouse as near as this to the line's extension would mean the extension.
  tap(-38.2, 217.6);
  await unanswered.settled();
  expect(drawn()).toEqual(['-200,100 -160,130', expect.stringMatching(/^R375\d.* -38.2,217.6 -160,130$/)]);
});

it('binds nothing to an edge of the model that only crosses the sketch', async () => {
  await openSketch();
  begin('CenterCircle');
  // The edge is a circle about 0,22 that stands upright.
  tapSlowly('mouse', [-42, 22], [-52, 22]);
  begin('Line');
  // That would be its tangent if it lay in the sketch.
  tap(-47, 278);
  tap(146, -220);
  await unanswered.settled();
  expect(drawn()).toEqual(['-47,278 146,-220', 'R10 -42,22']);
});

it.each<[string, ('mouse' | 'touch')?, string?]>([
  ['taps'],
  ['comes from the button with a mouse', 'mouse', 'pointermove'],
  ['has turned the view with two fingers', 'touch', 'pointerdown'],
])('turns back beside the end of a line where the user %s', async (_, pointer, before) => {
  await openSketch();
  begin('Line');
  tap(-200, 100);
  tap(-100, 100);
  runningTool().toggleOption();
  if (before) {
    send(before, -300, 80, pointer);
    await new Promise(done => setTimeout(done));
    send('pointercancel', -300, 80, pointer);
  }
  tap(-100, 160, pointer);
  await unanswered.settled();
  expect(drawn()).toEqual(['-200,100 -100,100', 'R30 -100,130 -100,100 -100,160']);
});

it.each<[string, [number, number], [number, number], string]>([
  ['centre', [60, 0], [2, 7], 'R7 60,0 60,-7 60,7'],
  ['slanted end', [60, 45], [61, 52], 'R5 60,45 63,41 57,49'],
])('gives a slot the width that a finger shows beside its %s', async (_, end, finger, cap) => {
  await openSketch();
  begin('CenterStraightSlot');
  tapSlowly('touch', [0, 0], end, finger);
  await unanswered.settled();
  expect(drawn()).toContain(cap);
});

it('closes a spline where a finger comes back to its first point', async () => {
  await openSketch();
  begin('InterpolationSpline');
  for (const [x, y] of [
    [-200, 100],
    [-110, 190],
    [20, 115],
    [-195, 96],
  ] as const)
    tap(x, y, 'touch');
  await unanswered.settled();
  expect(drawn()).toEqual(['-200,100 -200,100']);
});

it.each<[string, () => void]>([
  ['that is finished', () => runningTool().finish()],
  ['that a tap on its first point ends', () => tap(-100, 0)],
])('binds the ends of a control spline %s to what they are set on', async (_, end) => {
  await slowSketch();
  begin('Line');
  for (const x of [-200, -100]) tap(x, 0);
  begin('CenterCircle');
  for (const x of [100, 60]) tap(x, 0);
  begin('ControlSpline');
  for (const x of [-100, -20, 60]) tap(x, x === -20 ? 90 : 0);
  end();
  await unanswered.settled();
  const joints = sketchManager.elementList.filter(element => element instanceof ConstraintElement);
  expect(joints.map(({ geometries }) => geometries.map(({ snapType }) => snapType)).slice(-2)).toEqual([
    [End, Start],
    [End, 0],
  ]);
});

it('begins nothing with the second tap on the point where a chain begins and closes', async () => {
  await openSketch();
  begin('Line');
  const ends = way.slice(0, 1);
  for (const place of [...ends, ...way, ...ends, ...ends]) tap(...place);
  tap(140, -200);
  await unanswered.settled();
  expect(drawn()).toHaveLength(4);
});

it('draws nothing where a finger touches the last point once more, a little beside it', async () => {
  await openSketch();
  begin('Line');
  tapSlowly('touch', [-200, 0], [-198, 1], [-100, 40]);
  await unanswered.settled();
  expect(drawn()).toEqual(['-200,0 -100,40']);
});

it('sets no point where a finger lifts beyond the view, and shows no size up to there', async () => {
  await openSketch();
  setLayout({ width: 1000, height: 1000 });
  begin('CenterCircle');
  tap(100, -100);
  hover(140, -100);
  await until(() => expect(scene?.css2DGroup.children).toHaveLength(1));
  tap(140, -510);
  expect(scene?.css2DGroup.children).toEqual([]);
  tap(140, -100);
  await until(() => expect(drawn()).toEqual(['R40 100,-100']));
});

it.each(Object.keys(toolGroups.绘制 ?? {}) as ToolName[])(
  'has what %s draws in the sketch at once, as the kernel will make it',
  async tool => {
    await slowSketch();
    begin('CenterArc');
    for (const [x, y] of [[-200, 0], [-110, 20], [-200, 90]] as const) tap(x, y); // biome-ignore format: one line
    await unanswered.settled();
    runningCommand.end();
    begin(tool);
    for (const [x, y] of [[-110, 20], [94, 55], [47, 111], [81, 163]] as const) tap(x, y); // biome-ignore format: one line
    if (runningTool().canFinish) runningTool().finish();
    const shown = drawn();
    await unanswered.settled();
    expect(drawn()).toEqual(shown);
  },
);

/** The curves in the open sketch by their kinds and points, in pixels. */
const onScreen = (zoom: number) =>
  sketchManager.elementList.flatMap(({ type, params }) => {
    const points = [params.centerPoint, params.startPoint, params.endPoint];
    const places = points.map(point => point?.map(way => Math.round(way * zoom) + 0));
    return type === ElementType.CURVE ? [[params.type, ...places]] : [];
  });

it.each(Object.keys(toolGroups.绘制 ?? {}) as ToolName[])(
  'draws the same with %s in a part of a fifth of a millimetre',
  async tool => {
    await openSketch();
    const shown = [];
    for (const zoom of [1, 500]) {
      const { camera } = scene ?? {};
      if (camera) camera.zoom = zoom;
      camera?.updateProjectionMatrix();
      SceneBoundingBox.bbox = new Box3(new Vector3(), new Vector3(100 / zoom));
      begin('CenterArc');
      for (const [x, y] of [[-200, 0], [-110, 20], [-200, 90]] as const) tap(x, y, 'touch'); // biome-ignore format: one line
      await unanswered.settled();
      runningCommand.end();
      begin(tool);
      for (const [x, y] of [[-110, 20], [94, 55], [47, 111], [81, 163]] as const) tap(x, y, 'touch'); // biome-ignore format: one line
      if (runningTool().canFinish) runningTool().finish();
      await unanswered.settled();
      shown.push(onScreen(zoom));
      runningCommand.end();
      while (drawn().length > 0) {
        begin('Undo');
        await unanswered.settled();
      }
    }
    expect(shown[1]).toEqual(shown[0]);
  },
);
