// What users do in a sketch, as touches that can be played again.
import type { ToolName } from '../../src/workspace/commands/toolTable.ts';
import { outside, type Paper, type Place } from './stage.ts';

export type Touch =
  | readonly [verb: 'begin', tool: ToolName]
  | readonly [verb: 'tap' | 'doubleTap' | 'tapNervously' | 'sees', place: Place]
  | readonly [verb: 'drag', from: Place, to: Place]
  | readonly [verb: 'press', button: '完成' | '剪切' | '撤销' | '重做' | '完成草图']
  /** Types another number for one of those that stand beside what was drawn last. */
  | readonly [verb: 'resize', text: string, which: number]
  /** Answers the entry that has opened. */
  | readonly [verb: 'type', text: string]
  | readonly [verb: 'tapDimension' | 'putToolDown' | 'openAgain']
  | readonly [verb: 'dragDimension', by: Place];

export interface Action {
  readonly name: string;
  readonly touches: readonly Touch[];
}

type Make = (paper: Paper) => readonly Touch[];

const taps = (...places: readonly Place[]) => places.map(place => ['tap', place] as const);
const begin = (tool: ToolName) => ['begin', tool] as const;

/** Shapes of so many points. What was drawn has to show at once, at one of its points. */
const shape =
  (
    tool: ToolName,
    count: number,
    seen?: number,
    add?: (paper: Paper, points: readonly Place[]) => void,
  ): Make =>
  paper => {
    const points = chain(paper, count);
    add?.(paper, points);
    const last = seen === undefined ? undefined : points.at(seen);
    return [begin(tool), ...taps(...points), ...(last ? [['sees', last] as const] : [])];
  };

/** A chain ends with its button, with a second tap, or with whatever the user does next. */
const drawnOn =
  (tool: ToolName, counts: readonly number[], add: (paper: Paper, points: readonly Place[]) => void): Make =>
  paper => {
    const points = chain(paper, paper.dice.oneOf(counts));
    add(paper, points);
    const [last = [0, 0]] = points.slice(-1);
    const end = paper.dice.oneOf<readonly Touch[]>([
      [['tap', last]],
      [
        ['tap', last],
        ['press', '完成'],
      ],
      [['doubleTap', last]],
    ]);
    return [begin(tool), ...taps(...points.slice(0, -1)), ...end];
  };

function chain(paper: Paper, count: number): Place[] {
  const points = [paper.free()];
  while (points.length < count) points.push(paper.free(points.at(-1)));
  return points;
}

/** Takes elements, one after the other. */
const on =
  (tool: ToolName, places: (paper: Paper) => readonly Place[]): Make =>
  paper => [begin(tool), ...taps(...places(paper))];

const nervously =
  (tool: ToolName, place: (paper: Paper) => Place, ...before: readonly ((paper: Paper) => Place)[]): Make =>
  paper => [begin(tool), ...taps(...before.map(place => place(paper))), ['tapNervously', place(paper)]];

/** Shows what it would make. The user may give it a size, and ends it or goes on to something else. */
const proposed =
  (tool: ToolName, places: (paper: Paper) => readonly Place[]): Make =>
  paper => {
    const { dice } = paper;
    const size = ['resize', dice.oneOf(['10', '15', '6*2', '22']), 0] as const;
    const end = dice.oneOf<readonly Touch[]>([[size], [['press', '完成']], []]);
    return [begin(tool), ...taps(...places(paper)), ...end];
  };

const once =
  (...touches: readonly Touch[]): Make =>
  () =>
    touches;
const times =
  (counts: readonly number[], touch: Touch): Make =>
  ({ dice }) =>
    Array.from({ length: dice.oneOf(counts) }, () => touch);

const anything = (paper: Paper) => paper.onAnything();
const oneOrTwo = (paper: Paper) =>
  Array.from({ length: paper.dice.oneOf([1, 1, 2]) }, () => paper.onAnything());
function twoLines(paper: Paper): Place[] {
  const one = paper.dice.oneOf(paper.lines);
  const other = paper.dice.oneOf(paper.lines.filter(line => line !== one));
  return [paper.on(one), paper.on(other)];
}
function besideCorner(paper: Paper): Place[] {
  const { corners, dice } = paper;
  const first = Math.floor(dice.next() * corners.length);
  return [first, (first + 1) % corners.length].flatMap(i => {
    const side = corners[i];
    return side ? [paper.on(side, dice.oneOf([0.35, 0.65]))] : [];
  });
}
const onOutside = (paper: Paper) => paper.on(outside, 0.3);

/** Types a size for what was just drawn. */
const sized =
  (make: Make): Make =>
  paper => [...make(paper), resize(paper)];
const resize = ({ dice }: Paper): Touch => [
  'resize',
  dice.oneOf(['50', '62', '20*2+7', '77']),
  dice.oneOf([0, 0, 1]),
];

function addLines(paper: Paper, points: readonly Place[]): void {
  for (const [i, to] of points.entries()) {
    const from = points[i - 1];
    if (from) paper.lines.push([from, to]);
  }
}
function addSides(paper: Paper, [from = [0, 0], to = [0, 0]]: readonly Place[]): void {
  const [[a, b], [c, d]] = [from, to];
  addLines(paper, [from, [c, b], to, [a, d], from]);
}
function addCircle(paper: Paper, [center = [0, 0], rim = [0, 0]]: readonly Place[]): void {
  paper.circles.push([center, Math.hypot(center[0] - rim[0], center[1] - rim[1])]);
}

/** How often each is done, and how. */
export const actions: Readonly<Record<string, readonly [weight: number, make: Make]>> = {
  line: [4, drawnOn('Line', [2, 2, 3, 4], addLines)],
  /** Goes on from the end of something. */
  lineOn: [
    3,
    paper => {
      const from = paper.dice.oneOf(paper.dice.oneOf(paper.lines));
      const to = paper.free(from);
      paper.lines.push([from, to]);
      return [begin('Line'), ...taps(from, to), ['press', '完成']];
    },
  ],
  rectangle: [2, shape('CornerRect', 2, 1, addSides)],
  circle: [2, shape('CenterCircle', 2, 1, addCircle)],
  arc: [2, shape('ThreePntArc', 3, 0)],
  slot: [2, shape('StraightSlot', 3)],
  /** The third tap confirms. */
  polygon: [2, shape('InscribedPolygon', 3, 1)],
  spline: [2, drawnOn('InterpolationSpline', [3], () => {})],
  resize: [4, paper => [resize(paper)]],
  sizedLine: [2, sized(drawnOn('Line', [2], addLines))],
  sizedRectangle: [2, sized(shape('CornerRect', 2, 1, addSides))],
  sizedCircle: [2, sized(shape('CenterCircle', 2, 1, addCircle))],
  sizedArc: [1, sized(shape('ThreePntArc', 3, 0))],
  sizedSlot: [1, sized(shape('StraightSlot', 3))],
  sizedPolygon: [1, sized(shape('InscribedPolygon', 3, 1))],

  trim: [4, on('Trim2d', oneOrTwo)],
  /** Each cut in the crossed line decides what the next one finds. */
  trimAcross: [
    2,
    on('Trim2d', paper => {
      const all = [0.53, 0.13, 0.93];
      const first = paper.dice.oneOf(all);
      return [first, paper.dice.oneOf(all.filter(share => share !== first))].map(share =>
        paper.on(paper.across, share),
      );
    }),
  ],
  trimNervously: [2, nervously('Trim2d', anything)],
  delete: [3, on('DelElement', oneOrTwo)],
  deleteNervously: [1, nervously('DelElement', anything)],
  extend: [1, on('Extend2d', paper => [paper.on(paper.short, 0.2), paper.on(paper.across, 0.93)])],
  extendAny: [1, on('Extend2d', twoLines)],
  splinePoint: [
    2,
    on('AddSplinePnt', ({ knots, dice }) =>
      [1, 2].slice(0, dice.oneOf([1, 2])).flatMap(i => {
        const [from, to] = [knots[i - 1], knots[i]];
        return from && to ? [[(from[0] + to[0]) / 2, (from[1] + to[1]) / 2] as const] : [];
      }),
    ),
  ],
  reference: [2, on('ToggleReference', paper => [paper.onAnything()])],
  referenceNervously: [1, nervously('ToggleReference', anything)],
  convert: [1, on('ConvertEdge', paper => [onOutside(paper)])],
  convertNervously: [1, nervously('ConvertEdge', onOutside)],
  fillet: [3, proposed('Fillet2d', besideCorner)],
  chamfer: [2, proposed('ChamferDD2d', besideCorner)],
  offset: [2, proposed('Offset2d', paper => [paper.onAnything()])],
  mirror: [2, proposed('Mirror2d', paper => [paper.on(paper.upright), paper.onAnything()])],
  copy: [2, paper => [begin('Copy2d'), ...taps(paper.onAnything(), paper.free(), paper.free())]],
  cut: [1, paper => [begin('Copy2d'), ...taps(paper.onAnything()), ['press', '剪切'], ...taps(paper.free())]],
  copyNervously: [1, nervously('Copy2d', paper => paper.free(), anything)],

  dimension: [
    3,
    paper => {
      const { dice } = paper;
      const at = paper.onAnything();
      const value = dice.chance(0.6) ? [['type', dice.oneOf(['55', '75', '12*7'])] as const] : [];
      return [begin('DimConstraint'), ...taps(at, paper.free(at, 75, 25)), ...value];
    },
  ],
  changeDimension: [
    2,
    ({ dice }) => [['putToolDown'], ['tapDimension'], ['type', dice.oneOf(['45', '67', '10*6'])]],
  ],
  dragDimension: [
    1,
    ({ dice }) => [['putToolDown'], ['dragDimension', [dice.oneOf([-70, 60]), dice.oneOf([-45, 80])]]],
  ],
  horizontal: [2, on('Horizontal', paper => [paper.on(paper.dice.oneOf(paper.lines))])],
  vertical: [1, on('Vertical', paper => [paper.on(paper.dice.oneOf(paper.lines))])],
  fix: [1, on('Fix', paper => [paper.onAnything()])],
  parallel: [1, on('Parallel', twoLines)],
  perpendicular: [1, on('Perpendicular', twoLines)],
  equal: [2, on('Equal', twoLines)],
  coincident: [
    1,
    on('Coincident', ({ dice, lines }) => [dice.oneOf(dice.oneOf(lines)), dice.oneOf(dice.oneOf(lines))]),
  ],

  dragCurve: [
    3,
    paper => {
      const from = paper.onAnything();
      return [['putToolDown'], ['drag', from, paper.free(from, 60, 20)]];
    },
  ],
  dragEnd: [
    3,
    paper => {
      const from = paper.dice.oneOf(paper.dice.oneOf(paper.lines));
      return [['putToolDown'], ['drag', from, paper.free(from, 60, 20)]];
    },
  ],
  dragKnot: [
    4,
    paper => {
      const from = paper.dice.oneOf(paper.knots);
      return [['putToolDown'], ['drag', from, paper.free(from, 60, 20)]];
    },
  ],
  undo: [7, times([1, 1, 1, 2, 3], ['press', '撤销'])],
  redo: [4, times([1, 1, 2], ['press', '重做'])],
  finish: [2, once(['press', '完成草图'], ['openAgain'])],
};

const bag = Object.entries(actions).flatMap(([name, [weight]]) => Array<string>(weight).fill(name));
const back = ['undo', 'redo', 'finish'];

/** Undo would lead out of the sketch before something has been done. */
export function randomActions(paper: Paper): Action[] {
  const { dice } = paper;
  const forth = bag.filter(name => !back.includes(name));
  return Array.from({ length: 3 + Math.floor(dice.next() * 6) }, (_, i) =>
    action(dice.oneOf(i < 2 ? forth : bag), paper),
  );
}

export const action = (name: string, paper: Paper): Action => ({
  name,
  touches: actions[name]?.[1](paper) ?? [],
});
