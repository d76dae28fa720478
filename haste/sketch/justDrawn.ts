// Something is drawn, touched at once, and that is taken back: each pair that users can make.
import type { ToolName } from '../../src/workspace/commands/toolTable.ts';
import type { Action, Touch } from './actions.ts';
import type { Place } from './stage.ts';

interface Drawn {
  tool: ToolName;
  points: readonly Place[];
  /** On one of its curves, and on an end of that. */
  at: Place;
  end?: Place;
  isRound?: boolean;
}

const shapes: Readonly<Record<string, Drawn>> = {
  line: {
    tool: 'Line',
    points: [
      [-125, -20],
      [-22, 42],
    ],
    at: [-94, -1],
    end: [-22, 42],
  },
  rectangle: {
    tool: 'CornerRect',
    points: [
      [-130, -22],
      [-32, 52],
    ],
    at: [-102, -22],
    end: [-32, 52],
  },
  circle: {
    tool: 'CenterCircle',
    points: [
      [-60, 17],
      [-22, 19],
    ],
    at: [-46, 52],
    isRound: true,
  },
  arc: {
    tool: 'ThreePntArc',
    points: [
      [-75, 10],
      [-30, 23],
      [-67, 62],
    ],
    at: [-75, 52],
    end: [-30, 23],
    isRound: true,
  },
  slot: {
    tool: 'StraightSlot',
    points: [
      [-117, -10],
      [-30, 22],
      [-82, 36],
    ],
    at: [-102, 29],
  },
  polygon: {
    tool: 'InscribedPolygon',
    points: [
      [-75, 15],
      [-35, 23],
      [-55, 72],
    ],
    at: [-44, 33],
  },
};

const onLine: Place = [147, 50];
const onMirror: Place = [55, 143];
const onRing: Place = [72, -67];
const free: Place = [68, 30];
const by = ([x, y]: Place, dx: number, dy: number): Place => [x + dx, y + dy];

const deeds = ({ at, end, isRound }: Drawn): Readonly<Record<string, readonly Touch[]>> => ({
  delete: [
    ['begin', 'DelElement'],
    ['tap', at],
  ],
  trim: [
    ['begin', 'Trim2d'],
    ['tap', at],
  ],
  drag: [['putToolDown'], ['drag', at, by(at, 43, -21)]],
  ...(end && { dragEnd: [['putToolDown'], ['drag', end, by(end, 33, 19)]] }),
  dimension: [
    ['begin', 'DimConstraint'],
    ['tap', at],
    ['tap', by(at, 13, -43)],
  ],
  reference: [
    ['begin', 'ToggleReference'],
    ['tap', at],
  ],
  copy: [
    ['begin', 'Copy2d'],
    ['tap', at],
    ['tap', free],
  ],
  offset: [
    ['begin', 'Offset2d'],
    ['tap', at],
    ['press', '完成'],
  ],
  mirror: [
    ['begin', 'Mirror2d'],
    ['tap', onMirror],
    ['tap', at],
    ['press', '完成'],
  ],
  relate: [
    ['begin', isRound ? 'Equal' : 'Parallel'],
    ['tap', at],
    ['tap', isRound ? onRing : onLine],
  ],
});

const undo: Action = { name: 'undo', touches: [['press', '撤销']] };
const redo: Action = { name: 'redo', touches: [['press', '重做']] };

export const justDrawn: readonly (readonly Action[])[] = Object.entries(shapes).flatMap(([name, drawn]) => {
  const { tool, points } = drawn;
  const draw: Action = { name, touches: [['begin', tool], ...points.map(point => ['tap', point] as const)] };
  return Object.entries(deeds(drawn)).flatMap(([name, touches]) => {
    const deed = { name, touches };
    return [[], [undo], [undo, redo]].map(after => [draw, deed, ...after]);
  });
});
