import { expect, it } from 'vitest';
import { at, bond, measured, picks, SketchClient, typed } from './testClient.ts';

type Place = readonly [x: number, y: number];

const [START, END, MIDDLE, CENTER, ORIGIN] = [2, 3, 4, 5, 20];
const held = bond(5, [0, ORIGIN], [-1, CENTER]);

class Hand extends SketchClient {
  /** Lines from point to point and back, as the app draws them: only the last one isn't held level or upright. */
  outline(...points: Place[]): number[] {
    const ids: number[] = [];
    for (const [i, from] of points.entries()) {
      const [to, isLast] = [points[(i + 1) % points.length] ?? from, i === points.length - 1];
      const way = from[1] === to[1] ? 10 : 11;
      const Constraints = [
        ...(ids.length > 0 ? [bond(5, [ids.at(-1), END], [-1, START])] : []),
        ...(isLast ? [bond(5, [ids[0], START], [-1, END])] : [bond(way, [-1])]),
      ];
      const line = { StartPnt: at(...from), EndPnt: at(...to), Constraints };
      ids.push(this.change('createLine', line)[0] ?? 0);
    }
    return ids;
  }

  plate(to: Place): number[] {
    return this.change('createRectangle', { StartPnt: at(0, 0), EndPnt: at(...to) }).slice(0, 4);
  }

  circle([x, y]: Place, radius: number, ...Constraints: object[]): number {
    const circle = { CenterPnt: at(x, y), CirclePnt: at(x + radius, y), Constraints };
    return this.change('createCircle', circle)[0] ?? 0;
  }

  /** A finger needs some moves, and lifts at the end. */
  pull(id: number | undefined, snap: number, from: Place, by: Place): void {
    const place = (share: number): Place => [from[0] + by[0] * share, from[1] + by[1] * share];
    for (const share of [0.25, 0.5, 0.75, 1]) this.drag(id, snap, place(share - 0.25), place(share));
    this.change('dragCurveEnd');
  }

  all(...ids: (number | undefined)[]): string[] {
    return ids.map(id => this.shown(id));
  }
}

type Case = readonly [what: string, play: (hand: Hand) => readonly string[], ought: readonly string[]];

it.each<Case>([
  [
    'a hole below a side that comes down past it',
    hand => {
      const [, , top] = hand.plate([100, 80]);
      const hole = hand.circle([50, 70], 4);
      hand.dimension(measured([top, hole], [0, CENTER]), 10);
      hand.pull(top, 0, [50, 80], [0, -30]);
      return hand.all(hole);
    },
    ['R4 50,40'],
  ],
  [
    'a hole beside a corner that goes straight up',
    hand => {
      const [, , top] = hand.plate([100, 42]);
      const hole = hand.circle([50, 30], 4);
      hand.dimension(measured([top, hole], [0, CENTER]), 12);
      hand.pull(top, END, [0, 42], [0, 18]);
      return hand.all(top, hole);
    },
    ['100,60 0,60', 'R4 50,48'],
  ],
  [
    'the closing side of an outline, which nothing holds upright',
    hand => {
      const [bottom, , , last] = hand.outline([10, 0], [60, 0], [60, 40], [10, 40]);
      hand.pull(bottom, 0, [30, 0], [-10, 0]);
      return hand.all(last);
    },
    ['0,40 0,0'],
  ],
  [
    'the holes on a bolt circle that moves',
    hand => {
      const circle = hand.circle([0, 0], 20);
      const rim = { niType: 8 };
      const holes = [hand.circle([20, 0], 3), hand.circle([0, 20], 3)];
      for (const hole of holes)
        hand.change('addConstraint', { Type: rim.niType, ...picks([hole, circle], [CENTER, 0]) });
      hand.pull(circle, CENTER, [0, 0], [8, 5]);
      return hand.all(circle, ...holes);
    },
    ['R20 8,5', 'R3 28,5', 'R3 8,25'],
  ],
  [
    'a sized bar that is pulled past its other side',
    hand => {
      const [bottom, , , left] = hand.plate([10, 40]);
      hand.dimension(bottom, 10);
      hand.pull(left, 0, [0, 20], [25, 0]);
      return hand.all(bottom);
    },
    ['25,0 35,0'],
  ],
  [
    'a sized plate that is held on the origin, not at all',
    hand => {
      const [bottom, right] = hand.plate([60, 40]);
      hand.change('addConstraint', { Type: 5, ...picks([bottom, 0], [START, ORIGIN]) });
      hand.dimension(bottom, 60);
      hand.pull(right, 0, [60, 20], [-70, 0]);
      return hand.all(bottom, right);
    },
    ['0,0 60,0', '60,0 60,40'],
  ],
  [
    'the far side of a plate with a hole in its middle, not at all',
    hand => {
      const [, right, top, left] = hand.plate([60, 40]);
      const hole = hand.circle([30, 40], 6, bond(5, [top, MIDDLE], [-1, CENTER]));
      hand.pull(right, 0, [60, 20], [10, 0]);
      return hand.all(left, hole);
    },
    ['0,40 0,0', 'R6 35,40'],
  ],
  [
    'an ellipse about the middle of a side, in its form',
    hand => {
      const [, right, top] = hand.plate([60, 40]);
      const form = { CenterPnt: at(30, 40), MajorPnt: at(40, 40), MinorRadius: 5 };
      const Constraints = [bond(5, [top, MIDDLE], [-1, CENTER])];
      const [ellipse] = hand.change('createEllipse', { ...form, Constraints });
      hand.pull(right, 0, [60, 20], [10, 0]);
      return hand.all(ellipse);
    },
    ['R10 R5 35,40'],
  ],
  [
    'all equal holes up to a finger at one rim',
    hand => {
      const holes = [0, 30, 60, 90].map(x => hand.circle([x, 0], 5));
      for (const hole of holes.slice(1))
        hand.change('addConstraint', { Type: 21, ...picks([holes[0], hole]) });
      hand.pull(holes[0], 0, [0, 5], [0, 5]);
      return hand.all(...holes.slice(0, 2));
    },
    ['R10 0,0', 'R10 30,0'],
  ],
  [
    'a rim that is pulled onto its own centre, not at all',
    hand => {
      const circle = hand.circle([0, 0], 20, held);
      hand.pull(circle, 0, [20, 0], [-20, 0]);
      return hand.all(circle);
    },
    ['R5 0,0'],
  ],
  [
    'the end of an arc around the centre that is held',
    hand => {
      const quarter = { CenterPnt: at(0, 0), StartPnt: at(50, 0), EndPnt: at(0, 50), Constraints: [held] };
      const [arc] = hand.change('createArc', quarter);
      hand.pull(arc, END, [0, 50], [-30, -10]);
      return hand.all(arc);
    },
    ['R50 0,0 50,0 -30,40'],
  ],
  [
    'the end of a slanting slot that is pulled along it by a corner',
    hand => {
      const [PickPoint0, PickPoint1, PickPoint2] = [at(0, 0), at(40, 30), at(17, 19)];
      const slot = { PickPoint0, PickPoint1, PickPoint2, PickPoint3: at(0, 0), SlotType: 1 };
      const [side, , , cap] = hand.change('createSlot', slot);
      hand.pull(cap, START, [-3, 4], [8, 6]);
      return hand.all(side, cap);
    },
    ['11,2 43,26', 'R5 8,6 5,10 11,2'],
  ],
  [
    'the crown of an arch between walls that stay',
    hand => {
      const [, right, top, left] = hand.plate([50, 40]);
      hand.change('delElements', { ElementIds: [top] });
      const Constraints = [bond(5, [right, END], [-1, START]), bond(5, [left, START], [-1, END])];
      const arch = { StartPnt: at(50, 40), EndPnt: at(0, 40), MidPnt: at(25, 55), Constraints };
      const [arc] = hand.change('createArcForThreePnts', arch);
      hand.pull(arc, 0, [25, 55], [0, 10]);
      return hand.all(arc, left, right);
    },
    ['R25 25,40 50,40 0,40', '0,40 0,0', '50,0 50,40'],
  ],
])('takes along under a finger: %s', (_, play, ought) => {
  expect(play(new Hand())).toEqual(ought);
});

it.each<Case>([
  [
    'the last side of an outline upright',
    hand => {
      const [bottom, , , last] = hand.outline([0, 0], [55, 0], [55, 28], [0, 28]);
      hand.dimension(bottom, 60);
      return hand.all(bottom, last);
    },
    ['0,0 60,0', '0,28 0,0'],
  ],
  [
    'a round end smooth where only one joint is held so',
    hand => {
      const [bottom = 0] = hand.change('createLine', {
        StartPnt: at(0, 0),
        EndPnt: at(40, 0),
        Constraints: [bond(10, [-1])],
      });
      const around = { CenterPnt: at(40, 15), StartPnt: at(40, 0), EndPnt: at(40, 30) };
      const joint = [bond(5, [bottom, END], [-1, START]), bond(17, [-1, 0], [bottom, 0])];
      const [end = 0] = hand.change('createArc', { ...around, Constraints: joint });
      const back = [bond(5, [end, END], [-1, START]), bond(10, [-1])];
      const [top] = hand.change('createLine', { StartPnt: at(40, 30), EndPnt: at(0, 30), Constraints: back });
      hand.dimension(bottom, 45);
      return hand.all(end, top);
    },
    ['R15 45,15 45,0 45,30', '45,30 0,30'],
  ],
  [
    'nothing that the user has let go',
    hand => {
      const [bottom, right, top, left] = hand.plate([40, 30]);
      const [upright] = [...hand.elements.values()].filter(
        ({ ConstraintData }) =>
          ConstraintData?.Type === 11 && ConstraintData.Geometries?.[0]?.GeomId === left,
      );
      hand.change('delElements', { ElementIds: [upright?.ID] });
      hand.change('addConstraint', { Type: 12, ...picks([bottom]) });
      hand.dimension(top, 50);
      return hand.all(right, left);
    },
    ['40,0 40,30', '-10,30 0,0'],
  ],
  [
    'the walls under an arch that gets another radius',
    hand => {
      const [, right, top, left] = hand.plate([40, 30]);
      hand.change('delElements', { ElementIds: [top] });
      const Constraints = [bond(5, [right, END], [-1, START]), bond(5, [left, START], [-1, END])];
      const arch = { StartPnt: at(40, 30), EndPnt: at(0, 30), MidPnt: at(20, 40), Constraints };
      const [arc] = hand.change('createArcForThreePnts', arch);
      hand.dimension(arc, 52);
      return hand.all(arc, left);
    },
    ['R52 20,-18 40,30 0,30', '0,30 0,0'],
  ],
  [
    'a slot in a disc of another radius',
    hand => {
      const disc = hand.circle([0, 0], 40, held);
      const slot = { StartPnt: at(-8, 4), EndPnt: at(8, 60) };
      const [floor, right, top, left] = hand.change('createRectangle', slot);
      const cuts = [
        [disc, 0, 40],
        [top, 0, 60],
        [right, 8, 50],
        [left, -8, 50],
      ] as const;
      for (const [TrimCurveId, x, y] of cuts)
        hand.change('createAutoTrimCurve', { TrimCurveId, TrimCurvePnt: at(x, y) });
      hand.dimension(floor, 12);
      hand.dimension(disc, 30);
      return hand.all(floor);
    },
    ['-8,4 4,4'],
  ],
])('keeps %s beside another size', (_, play, ought) => {
  expect(play(new Hand())).toEqual(ought);
});

it.each<Case>([
  [
    'the middle of a side',
    hand => {
      const [bottom, right, , left] = hand.plate([80, 50]);
      const hole = hand.circle([38, 27], 8);
      hand.change('addConstraint', { Type: 6, ...picks([hole, bottom], [CENTER, MIDDLE]) });
      hand.change('addConstraint', { Type: 7, ...picks([hole, left], [CENTER, MIDDLE]) });
      const [width] = hand.dimension(bottom, 80);
      const arms = { CurveId1: bottom, PickPnt1: at(76, 0), CurveId2: right, PickPnt2: at(80, 4) };
      hand.change('createFilletCurve', { ...arms, Radius: typed(8) });
      hand.change('editDimensionValueInSketch', { DimId: width, DimVal: typed(100) });
      return hand.all(hole);
    },
    ['R8 50,25'],
  ],
  [
    'the same length as another side',
    hand => {
      const [bottom, right, top, left] = hand.plate([40, 38]);
      hand.change('addConstraint', { Type: 20, ...picks([bottom, right]) });
      const [size] = hand.dimension(bottom, 50);
      const arms = { CurveId1: right, PickPnt1: at(50, 46), CurveId2: top, PickPnt2: at(46, 50) };
      hand.change('createFilletCurve', { ...arms, Radius: typed(6) });
      hand.change('editDimensionValueInSketch', { DimId: size, DimVal: typed(60) });
      return hand.all(left);
    },
    ['0,60 0,0'],
  ],
  [
    'a typed length up to a corner that a circle has bitten off',
    hand => {
      const [bottom, right, top] = hand.plate([80, 50]);
      hand.dimension(bottom, 80);
      hand.dimension(right, 50);
      hand.circle([80, 50], 10);
      for (const [TrimCurveId, x, y] of [
        [top, 78, 50],
        [right, 80, 48],
      ] as const)
        hand.change('createAutoTrimCurve', { TrimCurveId, TrimCurvePnt: at(x, y) });
      const sizes = [...hand.elements.values()].flatMap(({ DimensionData }) => DimensionData?.Value ?? []);
      return sizes.map(size => size.toFixed());
    },
    ['80', '50'],
  ],
])('keeps %s when a corner is cut', (_, play, ought) => {
  expect(play(new Hand())).toEqual(ought);
});
