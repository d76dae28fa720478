import { expect, it } from 'vitest';
import { areaOf, type Mesh } from '../geometry/mesh.ts';
import { pointsOf } from '../geometry/vector.ts';
import { EntityKind } from '../messages/kinds.ts';
import type { Plain } from '../messages/records.ts';
import { runOnPart } from '../part/commands.ts';
import { PartDocument } from '../part/PartDocument.ts';
import { part } from '../sketchShapes/crossings.ts';
import { at as placeOn, type Shape } from '../sketchShapes/shapes.ts';
import { withTangents } from '../sketchShapes/splines.ts';
import { away, Snap } from '../sketchShapes/spots.ts';
import { circle } from '../sweeping/outline.ts';
import { slope } from '../sweeping/section.ts';
import { at, bond, command, measured, picks, SketchClient, splineBatch, typed } from './testClient.ts';

/** A rectangle that is 40 wide, a circle across its right side, and a line to the left of it. */
class Scene extends SketchClient {
  readonly ids: Record<'bottom' | 'right' | 'top' | 'left' | 'circle' | 'line', number>;

  constructor() {
    super();
    const [bottom = 0, right = 0, top = 0, left = 0] = this.change('createRectangle', {
      StartPnt: at(0, 0),
      EndPnt: at(30, 20),
    });
    this.dimension(bottom, 40);
    const [circle = 0] = this.change('createCircle', { CenterPnt: at(40, 10), CirclePnt: at(44, 10) });
    const [line = 0] = this.change('createLine', { StartPnt: at(-30, 5), EndPnt: at(-10, 5) });
    this.ids = { bottom, right, top, left, circle, line };
  }
}

const [EDGE, PLANE, CYLINDER] = [20, 50, 51];

type Ids = Scene['ids'];
const corner = ({ bottom, right }: Ids) => ({
  CurveId1: bottom,
  PickPnt1: at(30, 0),
  CurveId2: right,
  PickPnt2: at(40, 3),
});

it.each<[string, string, (ids: Ids) => object, (ids: Ids, added: number[]) => number[], string[]]>([
  [
    'createFilletCurve',
    'previewFilletCurve',
    ids => ({ ...corner(ids), Radius: typed(5) }),
    ({ bottom, right }, [, arc = 0]) => [bottom, right, arc],
    ['0,0 35,0', '40,5 40,20', 'R5 35,5 35,0 40,5'],
  ],
  // A finger that means the corner comes down on it, or a little beside it.
  [
    'createFilletCurve',
    'previewFilletCurve',
    ids => ({ ...corner(ids), PickPnt1: at(40, 0), PickPnt2: at(40, -1), Radius: typed(5) }),
    ({ bottom, right }, [, arc = 0]) => [bottom, right, arc],
    ['0,0 35,0', '40,5 40,20', 'R5 35,5 35,0 40,5'],
  ],
  [
    'createChamferCurve',
    'previewChamferCurve',
    ids => ({ ChamferType: 0, ...corner(ids), Distance1: typed(5), Distance2: typed(3), Angle: {} }),
    ({ bottom, right }, [, line = 0]) => [bottom, right, line],
    ['0,0 35,0', '40,3 40,20', '35,0 40,3'],
  ],
  [
    'createChamferCurve',
    'previewChamferCurve',
    ids => ({ ChamferType: 1, ...corner(ids), Distance1: typed(5), Distance2: {}, Angle: typed(45) }),
    ({ bottom, right }, [, line = 0]) => [bottom, right, line],
    ['0,0 35,0', '40,5 40,20', '35,0 40,5'],
  ],
  [
    'createOffsetCurve',
    'previewOffsetCurve',
    ({ bottom, right, top, left }) => ({
      OffsetOnPlane: 1,
      OffsetCurveIds: [bottom, right, top, left],
      OffsetDis: typed(2),
    }),
    (_, added) => added.slice(0, 4),
    ['-2,-2 42,-2', '42,-2 42,22', '42,22 -2,22', '-2,22 -2,-2'],
  ],
  [
    'createOffsetCurve',
    'previewOffsetCurve',
    ({ circle }) => ({ OffsetOnPlane: 1, OffsetCurveIds: [circle], OffsetDis: typed(-1) }),
    (_, added) => added.slice(0, 1),
    ['R3 40,10'],
  ],
  [
    'mirror2d',
    'previewMirror2d',
    ({ line, left }) => ({ EdgeIds: [line], AxisId: left, MirrorCopy: 1 }),
    (_, added) => added.slice(0, 1),
    ['30,5 10,5'],
  ],
  [
    'createAutoTrimCurve',
    'previewAutoTrimCurve',
    ({ right }) => ({ TrimCurveId: right, TrimCurvePnt: at(40, 11) }),
    ({ right }, [rest = 0]) => [right, rest],
    ['40,0 40,6', '40,14 40,20'],
  ],
  [
    'createAutoTrimCurve',
    'previewAutoTrimCurve',
    ({ circle }) => ({ TrimCurveId: circle, TrimCurvePnt: at(44, 10) }),
    ({ circle }) => [circle],
    ['R4 40,10 40,14 40,6'],
  ],
  [
    'createExtendCurve',
    'previewExtendCurve',
    ({ line, left }) => ({
      FirstCurveId: line,
      FirstPickPnt: at(-11, 5),
      SecondCurveId: left,
      SecondPickPnt: at(0, 9),
    }),
    ({ line }) => [line],
    ['-30,5 0,5'],
  ],
])('%s does what its preview shows', (create, preview, configOf, changed, shapes) => {
  const scene = new Scene();
  const before = scene.document.state;
  const config = configOf(scene.ids);
  const { Status = 0, Data } = scene.send(command(preview, config));
  expect([Status, scene.document.state === before]).toEqual([0, true]);
  expect((Data as Plain<'SketchPreviewData'>).PreviewData).not.toHaveLength(0);

  const added = scene.change(create, config);
  expect(changed(scene.ids, added).map(id => scene.shown(id))).toEqual(shapes);
  expect(scene.status).toBe('Normal');
  // What was typed before still holds: the right side is 40 from the left one.
  scene.drag(scene.ids.left, 7, [0, 10], [-5, 10]);
  expect(scene.shown(scene.ids.right)).toMatch(/^35,/);
});

it('closes a corner by extending two lines that both end short of it', () => {
  const client = new SketchClient();
  const line = (StartPnt: object, EndPnt: object) => client.change('createLine', { StartPnt, EndPnt })[0];
  const [level, upright] = [line(at(0, 0), at(30, 0)), line(at(50, 40), at(50, 10))];
  const extend = (FirstCurveId: number | undefined, SecondCurveId: number | undefined) =>
    client.change('createExtendCurve', { FirstCurveId, FirstPickPnt: at(50, 0), SecondCurveId });
  extend(level, upright);
  extend(upright, level);
  client.drag(upright, 7, [50, 20], [60, 20]);
  expect([level, upright].map(id => client.shown(id))).toEqual(['0,0 60,0', '60,40 60,0']);
});

it('keeps an outline closed whose circles were trimmed where lines touch them', () => {
  const client = new SketchClient();
  const circle = (y: number, radius: number) =>
    client.change('createCircle', { CenterPnt: at(0, y), CirclePnt: at(radius, y) })[0] ?? 0;
  const [big, small] = [circle(-52.8, 48), circle(62.4, 31)];
  const lines = [1, -1].map(side => {
    // Not quite where a tangent touches the circles: the constraints bring it there.
    const ends = [at(46.47 * side, -40.8), at(30.55 * side, 67.68)] as const;
    const Constraints = [
      bond(8, [-1, 2, ends[0]], [big, 7, ends[0]]),
      bond(8, [-1, 3, ends[1]], [small, 7, ends[1]]),
    ];
    const [line = 0] = client.change('createLine', { StartPnt: ends[0], EndPnt: ends[1], Constraints });
    for (const circle of [big, small]) client.change('addConstraint', { Type: 17, ...picks([line, circle]) });
    return line;
  });
  client.change('createAutoTrimCurve', { TrimCurveId: big, TrimCurvePnt: at(0, -5) });
  client.change('createAutoTrimCurve', { TrimCurveId: small, TrimCurvePnt: at(0, 31) });
  client.dimension(big, 55);
  client.dimension(small, 25);
  const ends = (id: number) => client.shown(id).split(' ').slice(-2);
  expect([big, small].map(id => client.shown(id).slice(0, 3))).toEqual(['R55', 'R25']);
  expect([big, small].flatMap(ends).sort()).toEqual(lines.flatMap(ends).sort());
  expect(client.status).toBe('Normal');
});

/** A rectangle from corner to corner. */
const rectangle = (client: SketchClient, from: [number, number], to: [number, number]) =>
  client.change('createRectangle', { StartPnt: at(...from), EndPnt: at(...to) });
const disc = (client: SketchClient, x: number, y: number, radius: number, ...Constraints: object[]) =>
  client.change('createCircle', { CenterPnt: at(x, y), CirclePnt: at(x + radius, y), Constraints })[0] ?? 0;
/** Each tap trims the piece of a curve about a place. */
const trim = (client: SketchClient, ...taps: [id: number | undefined, x: number, y: number][]) => {
  for (const [TrimCurveId, x, y] of taps)
    client.change('createAutoTrimCurve', { TrimCurveId, TrimCurvePnt: at(x, y) });
};
/** A plate with a notch in its top side, which has a typed width or none. */
function notched(client: SketchClient, width?: number) {
  const [bottom, right, top, left] = rectangle(client, [0, 0], [60, 40]);
  const [floor, end, lid, start] = rectangle(client, [20, 30], [40, 50]);
  const [DimId] = width ? client.dimension(top, width) : [];
  trim(client, [top, 30, 40], [lid, 30, 50], [end, 40, 45], [start, 20, 45]);
  return { bottom, right, top, left, floor, start, DimId };
}

it.each<[string, (client: SketchClient) => (number | undefined)[], string[]]>([
  [
    'a notch that is moved along its side',
    client => {
      const { right, top, left, floor, start } = notched(client);
      client.dimension(measured([left, start]), 25);
      return [floor, top, right, left];
    },
    ['25,30 45,30', '60,40 45,40', '60,0 60,40', '0,40 0,0'],
  ],
  [
    'a notch that is moved by the size of a piece beside it',
    client => {
      const { right, top, floor } = notched(client);
      client.dimension(top, 25);
      return [floor, top, right];
    },
    ['15,30 35,30', '60,40 35,40', '60,0 60,40'],
  ],
  [
    'a step that gets other sizes',
    client => {
      const [bottom, right, top, left] = rectangle(client, [0, 0], [60, 40]);
      const [tread, outer, above, riser] = rectangle(client, [40, 25], [70, 50]);
      trim(client, [right, 60, 35], [top, 50, 40], [tread, 65, 25], [riser, 40, 45]);
      client.change('delElements', { ElementIds: [outer, above] });
      client.dimension(tread, 25);
      client.dimension(riser, 10);
      return [tread, riser, bottom, left];
    },
    ['35,30 60,30', '35,40 35,30', '0,0 60,0', '0,40 0,0'],
  ],
  [
    'a typed width of a side with a notch',
    client => {
      const { right, top, DimId } = notched(client, 60);
      client.change('editDimensionValueInSketch', { DimId, DimVal: typed(80) });
      return [right, top];
    },
    ['80,0 80,40', '80,40 40,40'],
  ],
  [
    'a round notch about a corner that is gone',
    client => {
      const [bottom, right, top, left] = rectangle(client, [0, 0], [60, 40]);
      const notch = disc(client, 60, 40, 10, bond(5, [right, 3], [-1, 5]));
      trim(client, [right, 60, 35], [top, 55, 40], [notch, 70, 45]);
      client.dimension(notch, 15);
      client.dimension(bottom, 80);
      return [notch, left];
    },
    ['R15 80,40 65,40 80,25', '0,40 0,0'],
  ],
  [
    'a half of a disc whose other half is deleted',
    client => {
      rectangle(client, [-40, -18], [40, 18]);
      const whole = disc(client, 0, 0, 30);
      client.change('addConstraint', { Type: 5, ...picks([whole], [5, 20]) });
      const [DimId] = client.dimension(whole, 30);
      trim(client, [whole, 30, 0]);
      const added = client.change('createAutoTrimCurve', { TrimCurveId: whole, TrimCurvePnt: at(-30, 0) });
      client.change('delElements', { ElementIds: [whole] });
      client.change('editDimensionValueInSketch', { DimId, DimVal: typed(22.5) });
      return added.filter(id => client.shown(id));
    },
    ['R22.5 0,0 -13.5,-18 13.5,-18'],
  ],
  [
    'half of a hexagon',
    client => {
      const Constraints = [bond(5, [-1, 5], [0, 20])];
      const config = { CenterPnt: at(0, 0), StartPnt: at(10, 0), EdgeNum: 6, Mode: 1, Constraints };
      const [circle, right, , , left, low, lower] = client.change('createRegularPolygon', config);
      const [cut] = client.change('createLine', {
        StartPnt: at(-20, 0),
        EndPnt: at(20, 0),
        Constraints: [bond(10, [-1])],
      });
      // One tap for each side: the circle of the polygon cuts nothing.
      trim(
        client,
        [low, -5, -9],
        [lower, 5, -9],
        [right, 10, -3],
        [left, -10, -3],
        [cut, -15, 0],
        [cut, 15, 0],
      );
      client.dimension(circle, 12);
      return [left, right, cut, low, lower];
    },
    ['-12,6.93 -12,0', '12,0 12,6.93', '-12,0 12,0', '', ''],
  ],
])('keeps what held it: %s', (_, draw, shapes) => {
  const client = new SketchClient();
  expect(draw(client).map(id => client.shown(id))).toEqual(shapes);
  expect(client.status).toBe('Normal');
});

it('takes one tap for each side of a cross between two rectangles', () => {
  const client = new SketchClient();
  const [a, b] = [at(30, 10), at(10, 30)].map(EndPnt =>
    client.change('createRectangleForCenter', { CentertPnt: at(0, 0), EndPnt }),
  ) as [number[], number[]];
  trim(client, [a[0], 0, -10], [a[2], 0, 10], [b[1], 10, 0], [b[3], -10, 0]);
  const areas = [...client.elements.values()].flatMap(({ T, D = [] }) =>
    T === 7 ? (D as Mesh[]).map(areaOf) : [],
  );
  expect(areas).toEqual([expect.closeTo(2000)]);
});

it('cuts a circle where others touch it', () => {
  const client = new SketchClient();
  const circle = (x: number, y: number) =>
    client.change('createCircle', { CenterPnt: at(x, y), CirclePnt: at(x + 25, y) })[0];
  const [cut] = [circle(0, 0), circle(30, 40), circle(-14, -48)];
  client.change('createAutoTrimCurve', { TrimCurveId: cut, TrimCurvePnt: at(25, 0) });
  expect(client.shown(cut)).toBe('R25 0,0 15,20 -7,-24');
});

it.each([false, true])('leaves what is left of a spline where it was (closed: %s)', closed => {
  const drawn = [
    [0, 0],
    [40, 35],
    [80, -30],
    [120, 20],
  ] as const;
  const spline: Shape = { kind: 'spline', points: withTangents(drawn, closed), closed };
  const rest = part(spline, 0.45, closed ? 1.2 : 1);
  const ways = Array.from({ length: 50 }, (_, i) => Math.abs(away(spline, placeOn(rest, i / 49))));
  expect(Math.max(...ways)).toBeLessThan(0.3);
});

it('keeps the tip of a sharp bend when a spline is cut', () => {
  const drawn = [
    [-55, -3],
    [97, 46],
    [62, 36],
    [-148, 108],
  ] as const;
  const spline: Shape = { kind: 'spline', points: withTangents(drawn) };
  const rest = part(spline, 0, 0.52);
  const ways = Array.from({ length: 50 }, (_, i) => Math.abs(away(rest, placeOn(spline, (0.52 * i) / 49))));
  expect(Math.max(...ways)).toBeLessThan(0.3);
});

it('cuts the loop off a spline that crosses itself', () => {
  const client = new SketchClient();
  const drawn = [
    [0, 0],
    [60, 20],
    [45, 60],
    [30, 20],
    [90, 0],
  ] as const;
  client.send(...splineBatch('createIntpCurve', drawn, { IsClosed: 0, Directions: [], Magnitude: [] }));
  const [spline] = client.elements.keys();
  const [rest] = client.change('createAutoTrimCurve', { TrimCurveId: spline, TrimCurvePnt: at(45, 60) });
  const ends = [spline, rest].map(id => client.shown(id).split(' '));
  expect(ends.map(points => [points[0], points.at(-1)])).toEqual([
    ['0,0', expect.stringMatching(/^45,/)],
    [ends[0]?.at(-1), '90,0'],
  ]);
});

it('leaves no scrap of a spline that ends where it has crossed itself', () => {
  const client = new SketchClient();
  const drawn = [
    [0, 0],
    [70, 25],
    [45, 70],
    [35, 20],
    [75, -5],
  ] as const;
  client.send(...splineBatch('createIntpCurve', drawn, { IsClosed: 0, Directions: [], Magnitude: [] }));
  const [spline] = client.elements.keys();
  const cut = (...place: [number, number]) =>
    client.change('createAutoTrimCurve', { TrimCurveId: spline, TrimCurvePnt: at(...place) });
  // First its tail, then the loop.
  expect([cut(70, -3), cut(45, 70)]).toEqual([[], []]);
});

it('keeps apart what ends on different inner points of a spline, also when one of it is cut and the spline goes', () => {
  const client = new SketchClient();
  const drawn = [
    [0, 0],
    [20, 10],
    [40, -10],
    [60, 0],
  ] as const;
  client.send(...splineBatch('createIntpCurve', drawn, { IsClosed: 0, Directions: [], Magnitude: [] }));
  const [spline] = client.elements.keys();
  const [first, second] = drawn.slice(1, 3).flatMap(([x, y]) => {
    const Constraints = [bond(5, [spline, Snap.KNOT, at(x, y)], [-1, Snap.START])];
    return client.change('createLine', { StartPnt: at(x, y), EndPnt: at(x, 50), Constraints }).slice(0, 1);
  });
  const [edge] = client.change('createLine', { StartPnt: at(0, 100), EndPnt: at(70, 100) });
  client.dimension(measured([edge, first], [0, Snap.START]));
  client.change('createLine', { StartPnt: at(10, 30), EndPnt: at(30, 30) });
  client.change('createAutoTrimCurve', { TrimCurveId: first, TrimCurvePnt: at(20, 15) });
  expect(client.shown(spline)).toBe('0,0 20,10 40,-10 60,0');
  client.change('delElements', { ElementIds: [spline] });
  expect([first, second].map(id => client.shown(id))).toEqual(['20,30 20,50', '40,-10 40,50']);
});

it('leaves in their places what lies on a spline and beside it when it is cut', () => {
  const client = new SketchClient();
  const drawn = [
    [0, 0],
    [40, 30],
    [80, -10],
    [120, 20],
  ] as const;
  client.send(...splineBatch('createIntpCurve', drawn, { IsClosed: 0, Directions: [], Magnitude: [] }));
  const [spline = 0] = client.elements.keys();
  for (const x of [30, 60]) client.change('createLine', { StartPnt: at(x, -40), EndPnt: at(x, 40) });
  const [hanging] = client.change('createLine', {
    StartPnt: at(120, 20),
    EndPnt: at(120, -30),
    Constraints: [bond(8, [-1, 2], [spline])],
  });
  const [copy] = client.change('createOffsetCurve', { OffsetCurveIds: [spline], OffsetDis: typed(3) });
  const before = [hanging, copy].map(id => client.shown(id));
  const [rest] = client.change('createAutoTrimCurve', { TrimCurveId: spline, TrimCurvePnt: at(40, 30) });
  expect([client.status, ...[hanging, copy].map(id => client.shown(id))]).toEqual(['Normal', ...before]);
  client.drag(rest, 7, [80, -10], [80, 0]);
  expect(client.shown(hanging)).not.toBe(before[0]);
});

it.each<[string, (spline: number, joint?: number) => object]>([
  ['createAutoTrimCurve', spline => ({ TrimCurveId: spline, TrimCurvePnt: at(100, 5) })],
  ['delElements', (_, joint) => ({ ElementIds: [joint] })],
])('lets go of a circle that a spline touches when its end does: %s', (name, config) => {
  const client = new SketchClient();
  const drawn = [
    [0, 0],
    [40, 30],
    [120, 20],
  ] as const;
  client.send(...splineBatch('createIntpCurve', drawn, { IsClosed: 0, Directions: [], Magnitude: [] }));
  const [spline = 0] = client.elements.keys();
  const [circle] = client.change('createCircle', { CenterPnt: at(140, 20), CirclePnt: at(160, 20) });
  client.change('createLine', { StartPnt: at(60, -60), EndPnt: at(60, 60) });
  const [joint] = client.change('addConstraint', { Type: 8, ...picks([spline, circle], [3]) });
  const [touch = 0] = client.change('addConstraint', { Type: 17, ...picks([spline, circle]) });
  client.change(name, config(spline, joint));
  expect([client.reply.Status, client.elements.has(touch)]).toEqual([0, false]);
});

it('leaves out of an offset what has no room there, and refuses one without any room', () => {
  const scene = new Scene();
  const { bottom, right, top, left } = scene.ids;
  const [, chamfer] = scene.change('createChamferCurve', {
    ...{ ChamferType: 0, ...corner(scene.ids) },
    ...{ Distance1: typed(2), Distance2: typed(2), Angle: {} },
  });
  const offset = (distance: number) =>
    scene
      .change('createOffsetCurve', {
        OffsetCurveIds: [bottom, chamfer, right, top, left],
        OffsetDis: typed(distance),
      })
      .map(id => scene.shown(id))
      .filter(shown => shown);
  expect(offset(-5)).toEqual(['5,5 35,5', '35,5 35,15', '35,15 5,15', '5,15 5,5']);
  expect(offset(-15)).toEqual([]);
});

it.each<[string, [number, number][], number, string[]]>([
  [
    'closes a notch',
    [
      [0, 0],
      [100, 0],
      [100, 50],
      [55, 50],
      [55, 30],
      [45, 30],
      [45, 50],
      [0, 50],
    ],
    7,
    ['-7,-7 107,-7', '107,-7 107,57', '107,57 -7,57', '-7,57 -7,-7'],
  ],
  [
    'parts at a neck',
    [
      [0, 0],
      [40, 0],
      [40, 15],
      [60, 15],
      [60, 0],
      [100, 0],
      [100, 40],
      [0, 40],
    ],
    -13,
    [
      ...['13,13 27,13', '27,13 27,27', '73,27 73,13', '73,13 87,13'],
      ...['87,13 87,27', '87,27 73,27', '27,27 13,27', '13,27 13,13'],
    ],
  ],
])('%s of an outline that is offset', (_, corners, distance, outline) => {
  const client = new SketchClient();
  const OffsetCurveIds = corners.map(
    (from, i) =>
      client.change('createLine', {
        StartPnt: at(...from),
        EndPnt: at(...(corners[(i + 1) % corners.length] ?? from)),
      })[0],
  );
  const added = client.change('createOffsetCurve', { OffsetCurveIds, OffsetDis: typed(distance) });
  expect(added.map(id => client.shown(id)).filter(shown => shown)).toEqual(outline);
});

it.each<[string, [number, number][], number[], number, string[]]>([
  [
    'keeps both arcs of a disc with two flats',
    [
      [15, 20],
      [-15, 20],
      [-15, -20],
      [15, -20],
    ],
    [0, 2],
    -5,
    [
      'R20 0,0 10,17.32 -10,17.32',
      '-10,17.32 -10,-17.32',
      'R20 0,0 -10,-17.32 10,-17.32',
      '10,-17.32 10,17.32',
    ],
  ],
  [
    'makes a whole circle of a disc whose slits close',
    [
      [7, 24],
      [7, 10],
      [-7, 10],
      [-7, 24],
      [-7, -24],
      [-7, -10],
      [7, -10],
      [7, -24],
    ],
    [3, 7],
    10,
    ['R35 0,0'],
  ],
])('%s when it is offset', (_, corners, arcs, distance, outline) => {
  const client = new SketchClient();
  const OffsetCurveIds = corners.map((from, i) => {
    const ends = { StartPnt: at(...from), EndPnt: at(...(corners[(i + 1) % corners.length] ?? from)) };
    const [id] = arcs.includes(i)
      ? client.change('createArc', { CenterPnt: at(0, 0), ...ends })
      : client.change('createLine', ends);
    return id;
  });
  const added = client.change('createOffsetCurve', { OffsetCurveIds, OffsetDis: typed(distance) });
  expect(added.map(id => client.shown(id)).filter(shown => shown)).toEqual(outline);
});

it('leads around a corner whose sides no longer meet, and follows it', () => {
  const client = new SketchClient();
  const [line] = client.change('createLine', { StartPnt: at(100, 50), EndPnt: at(70, 50) });
  const ends = { StartPnt: at(30, 50), EndPnt: at(70, 50) };
  const [bite] = client.change('createArc', { CenterPnt: at(50, 50), ...ends });
  client.change('addConstraint', { Type: 5, ...picks([line, bite], [3, 3]) });
  const added = client.change('createOffsetCurve', { OffsetCurveIds: [line, bite], OffsetDis: typed(-15) });
  const outline = () => added.slice(0, 3).map(id => client.shown(id));
  expect(outline()).toEqual(['100,65 70,65', 'R15 70,50 70,65 55,50', 'R5 50,50 45,50 55,50']);
  client.drag(line, 3, [70, 50], [72, 50]);
  expect(outline()).toEqual(['100,65 72,65', 'R15 72,50 72,65 57,50', 'R5 52,50 47,50 57,50']);
});

it('keeps the distance all along the offset of an ellipse', () => {
  const client = new SketchClient();
  const [id] = client.change('createEllipse', {
    CenterPnt: at(0, 0),
    MajorPnt: at(100, 0),
    MinorRadius: 30,
  });
  const [copy = 0] = client.change('createOffsetCurve', { OffsetCurveIds: [id], OffsetDis: typed(2) });
  const ellipse: Shape = {
    kind: 'ellipse',
    points: [
      [0, 0],
      [100, 0],
    ],
    size: 30,
  };
  const drawn = pointsOf(client.elements.get(copy)?.D?.[0]?.V ?? []);
  const misses = drawn.map(([x, y]) => Math.abs(Math.abs(away(ellipse, [x, y])) - 2));
  expect(Math.max(...misses)).toBeLessThan(0.2);
});

it('lets the offset of a spline follow it', () => {
  const client = new SketchClient();
  const drawn = [
    [0, 0],
    [20, 10],
    [40, 0],
  ] as const;
  client.send(...splineBatch('createIntpCurve', drawn, { IsClosed: 0, Directions: [], Magnitude: [] }));
  const [id] = client.elements.keys();
  const [copy] = client.change('createOffsetCurve', {
    OffsetOnPlane: 1,
    OffsetCurveIds: [id],
    OffsetDis: typed(3),
  });
  const before = client.shown(copy);
  client.drag(id, 7, [20, 10], [25, 30]);
  const places = (text: string) => text.split(' ').map(place => place.split(',').map(Number));
  const moved = places(before).map(([x = 0, y = 0]) => [expect.closeTo(x + 5, 1), expect.closeTo(y + 20, 1)]);
  expect(places(client.shown(copy))).toEqual(moved);
});

it('leaves in its place what hangs on a piece that a rounded crossing cuts off', () => {
  const client = new SketchClient();
  const draw = (from: [number, number], to: [number, number], ...Constraints: object[]) =>
    client.change('createLine', { StartPnt: at(...from), EndPnt: at(...to), Constraints })[0];
  const [level, upright] = [draw([0, 0], [40, 0]), draw([20, -30], [20, 30])];
  client.dimension(upright, 60);
  const hanging = draw([20, 30], [50, 40], bond(5, [upright, 3], [-1, 2]));
  const arms = { CurveId1: level, PickPnt1: at(5, 0), CurveId2: upright, PickPnt2: at(20, -20) };
  client.change('createFilletCurve', { ...arms, Radius: typed(5) });
  expect([level, upright, hanging].map(id => client.shown(id))).toEqual([
    '0,0 15,0',
    '20,-30 20,-5',
    '20,30 50,40',
  ]);
});

it.each([
  [at(20, 0), at(22, 0)],
  // Both are touched nearer to where the circle would meet the line again.
  [at(-40, 0), at(-30, 0)],
])(
  'rounds the corner that two curves have, not one that they would have if they were longer',
  (far, touched) => {
    const client = new SketchClient();
    const [line] = client.change('createLine', { StartPnt: far, EndPnt: at(50, 0) });
    const ends = { StartPnt: at(50, 0), EndPnt: at(-40, 30) };
    const [arc] = client.change('createArc', { CenterPnt: at(0, 0), ...ends });
    const arms = { CurveId1: line, PickPnt1: touched, CurveId2: arc, PickPnt2: at(-40, 30) };
    client.change('createFilletCurve', { ...arms, Radius: typed(5) });
    expect(client.shown(line)).toMatch(new RegExp(`^${far.x},0 `));
  },
);

it('asks for no more than a corner can bear', () => {
  const scene = new Scene();
  const config = (radius: number) => ({ ...corner(scene.ids), Radius: typed(radius) });
  const { Data } = scene.send(command('previewFilletCurve', config(50)));
  expect(Data).toMatchObject({
    HandleData: [{ DefineData: { Length: expect.closeTo(10, 2) } }],
    ParamData: { MaxRadius: expect.closeTo(20, 2) },
  });
  expect(scene.send(command('createFilletCurve', config(50)))).toMatchObject({ Status: 1 });
  const parallel = { ...config(5), CurveId1: scene.ids.left };
  expect(scene.send(command('previewFilletCurve', parallel))).toMatchObject({ Status: -1 });
});

it('offers the large radii that fit into a wide corner', () => {
  const client = new SketchClient();
  const [CurveId1, CurveId2] = [at(-100, 0), at(96, 28)].map(
    EndPnt => client.change('createLine', { StartPnt: at(0, 0), EndPnt })[0],
  );
  const arms = { CurveId1, PickPnt1: at(-50, 0), CurveId2, PickPnt2: at(48, 14) };
  const { Data } = client.send(command('previewFilletCurve', { ...arms, Radius: typed(300) }));
  expect(Data).toMatchObject({ ParamData: { MaxRadius: expect.closeTo(700, 0) } });
});

const chamfer = (ChamferType: number, arms: object, Distance2: object, Angle: object) => ({
  ...{ ChamferType, ...arms, Distance1: typed(20) },
  ...{ Distance2, Angle },
});

it.each<[string, number, (arms: object) => object, number, number, string[]]>([
  ['createFilletCurve', 2, arms => ({ ...arms, Radius: typed(10) }), 5, 100, ['10,0 50,0', '6,8 30,40']],
  ['createChamferCurve', 0, arms => chamfer(0, arms, typed(10), {}), 15, 51, ['15,0 50,0', '6,8 30,40']],
  [
    'createChamferCurve',
    4,
    arms => chamfer(1, arms, {}, typed(45)),
    63.43495,
    120,
    ['20,0 50,0', '12,16 30,40'],
  ],
])('turns no side of a corner for another size, and refuses one without room: %s, %i', (...given) => {
  const [name, kind, config, size, tooLarge, sides] = given;
  const client = new SketchClient();
  const [level, steep] = [at(50, 0), at(30, 40)].map(
    EndPnt => client.change('createLine', { StartPnt: at(0, 0), EndPnt })[0],
  );
  const arms = { CurveId1: level, PickPnt1: at(40, 0), CurveId2: steep, PickPnt2: at(24, 32) };
  client.change(name, config(arms));
  const dimension = client.document.state.open?.sketch.constraints.find(({ type }) => type === kind);
  const resize = (to: number) =>
    client.change('editDimensionValueInSketch', { DimId: dimension?.id, DimVal: typed(to) });
  resize(size);
  resize(tooLarge);
  expect(client.reply).toMatchObject({ Status: 1 });
  expect([level, steep].map(id => client.shown(id))).toEqual(sides);
});

it('keeps the angle of two lines when their other ends are cut off', () => {
  const client = new SketchClient();
  const draw = (StartPnt: object, EndPnt: object, ...Constraints: object[]) =>
    client.change('createLine', { StartPnt, EndPnt, Constraints })[0];
  const level = draw(at(0, 0), at(60, 0));
  const upright = draw(at(60, 0), at(60, 40), bond(5, [level, 3], [-1, 2]));
  const steep = draw(at(60, 40), at(0, 0), bond(5, [upright, 3], [-1, 2]), bond(5, [level, 2], [-1, 3]));
  const [angle = 0] = client.dimension(measured([level, steep]), 30, at(20, 5));
  const arms = { CurveId1: level, PickPnt1: at(50, 0), CurveId2: upright, PickPnt2: at(60, 20) };
  expect(client.change('createChamferCurve', chamfer(0, arms, typed(10), {}))).not.toEqual([]);
  // This side leads from the first to the second, too, and is no chamfer.
  expect(client.dimension(steep, 80)).not.toEqual([]);
  draw(at(30, -10), at(30, 10));
  client.change('createAutoTrimCurve', { TrimCurveId: level, TrimCurvePnt: at(35, 0) });
  expect(client.elements.has(angle)).toBe(true);
});

it('rolls a fillet along a spline, and leaves the line beside it on its course', () => {
  const client = new SketchClient();
  const drawn = [
    [0, 0],
    [20, 40],
    [60, 40],
  ] as const;
  client.send(...splineBatch('createIntpCurve', drawn, { IsClosed: 0, Directions: [], Magnitude: [] }));
  const [spline] = client.elements.keys();
  const [line] = client.change('createLine', { StartPnt: at(0, 0), EndPnt: at(50, 0) });
  const arms = { CurveId1: spline, PickPnt1: at(20, 40), CurveId2: line, PickPnt2: at(40, 0) };
  const [arc] = client.change('createFilletCurve', { ...arms, Radius: typed(8) });
  const radius = client.document.state.open?.sketch.constraints.find(({ value }) => value === 8);
  client.change('editDimensionValueInSketch', { DimId: radius?.id, DimVal: typed(4) });
  expect(client.shown(arc)).toMatch(/^R4 /);
  expect(client.shown(line)).toMatch(/,0 50,0$/);
  expect(client.shown(spline)).toMatch(/ 20,40 .*60,40$/);
});

it('rolls a fillet along a side of which a piece is gone', () => {
  const client = new SketchClient();
  const [bottom, right] = client.change('createRectangle', { StartPnt: at(0, 0), EndPnt: at(100, 60) });
  const arms = { CurveId1: bottom, PickPnt1: at(50, 0), CurveId2: right, PickPnt2: at(100, 30) };
  client.change('createFilletCurve', { ...arms, Radius: typed(10) });
  for (const x of [30, 50]) client.change('createLine', { StartPnt: at(x, -5), EndPnt: at(x, 5) });
  client.change('createAutoTrimCurve', { TrimCurveId: bottom, TrimCurvePnt: at(40, 0) });
  const radius = client.document.state.open?.sketch.constraints.find(({ value }) => value === 10);
  client.change('editDimensionValueInSketch', { DimId: radius?.id, DimVal: typed(20) });
  expect(client.shown(right)).toBe('100,20 100,60');
});

it.each([
  ['nearly parallel', 26],
  ['a little apart at their far ends', 34],
  ['closer to each other at their far ends', 12],
])('leaves an arc between sides that are %s where it is when it gets another radius', (_, x) => {
  const client = new SketchClient();
  const draw = (StartPnt: object, EndPnt: object) => client.change('createLine', { StartPnt, EndPnt })[0];
  const sides = [draw(at(-x, 40), at(-25, 0)), draw(at(25, 0), at(x, 40))];
  const Constraints = [bond(5, [sides[0], 3], [-1, 2]), bond(5, [sides[1], 2], [-1, 3])];
  const ends = { StartPnt: at(-25, 0), EndPnt: at(25, 0) };
  const [arc] = client.change('createArc', { CenterPnt: at(0, 0), ...ends, Constraints });
  for (const side of sides) client.change('addConstraint', { Type: 17, ...picks([side, arc]) });
  client.dimension(arc, 20);
  expect(client.shown(arc)).toMatch(/^R20 /);
  for (const side of sides) expect(client.elements.get(side ?? 0)?.A?.Geom?.L).toBeCloseTo(40, -1);
});

it('refuses a width that would turn a rounded plate over', () => {
  const scene = new Scene();
  const { bottom, right, top, left } = scene.ids;
  const corners: [number, number, number, number][] = [
    [bottom, right, 40, 0],
    [right, top, 40, 20],
    [top, left, 0, 20],
    [left, bottom, 0, 0],
  ];
  for (const [CurveId1, CurveId2, x, y] of corners)
    scene.change('createFilletCurve', {
      CurveId1,
      PickPnt1: at(x, y),
      CurveId2,
      PickPnt2: at(x, y),
      Radius: typed(5),
    });
  const width = scene.document.state.open?.sketch.constraints.find(({ value }) => value === 40);
  const before = scene.shown(bottom);
  scene.change('editDimensionValueInSketch', { DimId: width?.id, DimVal: typed(8) });
  expect(scene.reply).toMatchObject({ Status: 1 });
  expect(scene.shown(bottom)).toBe(before);
});

it('gives a plate with a fully rounded end another width and another radius', () => {
  const scene = new Scene();
  const { bottom, right, top } = scene.ids;
  const half = (side: number, y: number) => ({
    ...{ CurveId1: side, PickPnt1: at(20, y), CurveId2: right, PickPnt2: at(40, y) },
    Radius: typed(10),
  });
  scene.change('createFilletCurve', half(bottom, 0));
  const { Data } = scene.send(command('previewFilletCurve', half(top, 20)));
  const { MaxRadius } = (Data as { ParamData: { MaxRadius: number } }).ParamData;
  scene.change('createFilletCurve', { ...half(top, 20), Radius: typed(MaxRadius) });
  const resize = (from: number, to: number) => {
    const size = scene.document.state.open?.sketch.constraints.find(({ value }) => value === from);
    scene.change('editDimensionValueInSketch', { DimId: size?.id, DimVal: typed(to) });
    return [bottom, right, top].map(id => scene.shown(id));
  };
  expect(resize(40, 60)).toEqual(['0,0 50,0', '60,10 60,10', '50,20 0,20']);
  expect(resize(10, 8)).toEqual(['0,0 52,0', '60,8 60,10', '50,20 0,20']);
});

it('rounds an end fully by sizes that are typed later, and refuses larger ones', () => {
  const client = new SketchClient();
  const [bottom, right, top] = client.change('createRectangle', { StartPnt: at(0, 0), EndPnt: at(60, 30) });
  const [height = 0] = client.dimension(measured([bottom, top]), 30);
  const radii = [
    { CurveId1: bottom, PickPnt1: at(50, 0), CurveId2: right, PickPnt2: at(60, 5) },
    { CurveId1: right, PickPnt1: at(60, 25), CurveId2: top, PickPnt2: at(50, 30) },
  ].map(arms => {
    client.change('createFilletCurve', { ...arms, Radius: typed(5) });
    return client.document.state.open?.sketch.constraints.findLast(({ value }) => value === 5)?.id;
  });
  const resize = (DimId: number | undefined, to: number) => {
    client.change('editDimensionValueInSketch', { DimId, DimVal: typed(to) });
    return client.reply.Status ? 'refused' : [bottom, right, top].map(id => client.shown(id)).join(' | ');
  };
  resize(radii[0], 15);
  expect(resize(radii[1], 16)).toBe('refused');
  expect(resize(radii[1], 15)).toBe('0,0 45,0 | 60,15 60,15 | 45,30 0,30');
  expect(resize(height, 50)).toBe('0,0 45,0 | 60,15 60,35 | 45,50 0,50');
  expect(resize(height, 29)).toBe('refused');
  expect(resize(height, 30)).toBe('0,0 45,0 | 60,15 60,15 | 45,30 0,30');
});

it('keeps mirrored sides symmetric when the corner between them is rounded', () => {
  const client = new SketchClient();
  const half = { StartPnt: at(0, 0), EndPnt: at(30, 50) };
  const [, right, top, axis] = client.change('createRectangle', half);
  const mirrored = client.change('mirror2d', { EdgeIds: [right, top], AxisId: axis, MirrorCopy: 1 });
  const arms = { CurveId1: right, PickPnt1: at(30, 25), CurveId2: top, PickPnt2: at(15, 50) };
  client.change('createFilletCurve', { ...arms, Radius: typed(5) });
  client.dimension(measured([axis, right]), 40, at(15, 70));
  expect(mirrored.slice(0, 2).map(id => client.shown(id))).toEqual(['-40,0 -40,50', '-40,50 0,50']);
});

it('gives mirrored corners another radius without moving the sides beside them', () => {
  const client = new SketchClient();
  const draw = (StartPnt: object, EndPnt: object) => client.change('createLine', { StartPnt, EndPnt })[0];
  const [axis, base, side] = [
    draw(at(0, 0), at(0, 60)),
    draw(at(0, 0), at(40, 0)),
    draw(at(40, 0), at(40, 50)),
  ];
  const arms = { CurveId1: base, PickPnt1: at(10, 0), CurveId2: side, PickPnt2: at(40, 40) };
  const fillet = client.change('createFilletCurve', { ...arms, Radius: typed(10) });
  const arc = fillet.find(id => client.shown(id).startsWith('R'));
  const twins = client.change('mirror2d', { EdgeIds: [base, arc, side], AxisId: axis, MirrorCopy: 1 });
  client.dimension(arc, 6);
  expect([side, ...twins.slice(0, 3)].map(id => client.shown(id))).toEqual([
    '40,6 40,50',
    '0,0 -34,0',
    'R6 -34,6 -40,6 -34,0',
    '-40,6 -40,50',
  ]);
});

it('keeps mirrored halves together when the line between them is deleted', () => {
  const client = new SketchClient();
  const half = { StartPnt: at(0, 0), EndPnt: at(30, 50) };
  const [bottom, right, top, axis] = client.change('createRectangle', half);
  const [twin] = client.change('mirror2d', { EdgeIds: [bottom, right, top], AxisId: axis, MirrorCopy: 1 });
  client.change('delElements', { ElementIds: [axis] });
  client.drag(bottom, 2, [0, 0], [5, -10]);
  const [start] = client.shown(bottom).split(' ');
  expect([start, client.shown(twin).split(' ')[0]]).toEqual(['5,-10', '5,-10']);
});

/** A plate with an axis beside it, and what is made from them. */
class Copies extends SketchClient {
  readonly axis = this.change('createLine', { StartPnt: at(0, -5), EndPnt: at(0, 25) })[0];
  readonly plate = this.change('createRectangle', { StartPnt: at(10, 0), EndPnt: at(40, 20) }).slice(0, 4);

  mirrored = () => this.change('mirror2d', { EdgeIds: this.plate, AxisId: this.axis, MirrorCopy: 1 });
  offset = () => this.change('createOffsetCurve', { OffsetCurveIds: this.plate, OffsetDis: typed(5) });
  remove = (...ElementIds: (number | undefined)[]) => this.change('delElements', { ElementIds });
  trim = (TrimCurveId: number | undefined, x: number, y: number) =>
    this.change('createAutoTrimCurve', { TrimCurveId, TrimCurvePnt: at(x, y) });

  /** Deletes the signs of all constraints of a kind. */
  letGo(kind: number): void {
    const { constraints = [] } = this.document.state.open?.sketch ?? {};
    for (const { id, type } of constraints) if (type === kind) this.remove(id);
  }

  carried(EntityIds: readonly number[]): number[] {
    const before = new Set(this.elements.keys());
    this.send(
      command('pointCoords', { ...at(0, 0), varRef: 'from' }),
      command('pointCoords', { ...at(0, 50), varRef: 'to' }),
      command('createTransformEntity2d', { EntityIds, CopyFlag: 1, StartPnt: 'from', EndPnt: 'to' }),
      command('getSketchData', { Type: 2 }),
    );
    return [...this.elements.keys()].filter(id => !before.has(id));
  }

  /** The next sketch takes the plate from this one. */
  taken(): number[] {
    this.send(command('exitSketch'));
    const WPSketchId = this.document.idOf(this.document.state.features.at(-1)?.key ?? '');
    const plane = command('setWorkPlane', { PlaneType: 'Sketch', WPSketchId });
    this.send(plane, command('newSketch'), command('getSketchData', { Type: 0 }));
    return this.change('convertEdge', { PickPnt: at(0, 0), EdgeIds: this.plate });
  }
}

it.each<[string, number, (client: Copies) => number[]]>([
  [
    'an image whose original is deleted',
    20,
    client => {
      const image = client.mirrored();
      client.remove(...client.plate);
      return image;
    },
  ],
  [
    'an image whose axis is deleted',
    20,
    client => {
      const image = client.mirrored();
      client.remove(client.axis);
      return image;
    },
  ],
  [
    'an image whose original is cut',
    20,
    client => {
      const image = client.mirrored();
      client.change('createLine', { StartPnt: at(25, -5), EndPnt: at(25, 25) });
      client.trim(client.plate[0], 15, 0);
      client.trim(client.plate[2], 15, 20);
      return image;
    },
  ],
  ['the copy of an image', 20, client => client.carried(client.mirrored().slice(0, 4))],
  [
    'an offset whose source is deleted',
    30,
    client => {
      const frame = client.offset();
      client.remove(...client.plate);
      return frame;
    },
  ],
  ['the copy of what was taken from the model', 20, client => client.carried(client.taken().slice(0, 4))],
  [
    'what was taken from the model and follows it no longer',
    20,
    client => {
      const plate = client.taken();
      client.letGo(38);
      return plate;
    },
  ],
])('holds together %s', (_, height, made) => {
  const client = new Copies();
  const sides = made(client).slice(0, 4);
  client.dimension(sides[0], 50);
  // However it lies, it begins at its first corner.
  const corners = sides.map(id =>
    client
      .shown(id)
      .split(' ')
      .map(end => end.split(',').map(Number)),
  );
  const [x = 0, y = 0] = corners[0]?.[0] ?? [];
  const fromFirst = corners.map(side =>
    side.map(([endX = 0, endY = 0]) => `${Math.abs(endX - x)},${Math.abs(endY - y)}`).join(' '),
  );
  expect(fromFirst).toEqual(['0,0 50,0', `50,0 50,${height}`, `50,${height} 0,${height}`, `0,${height} 0,0`]);
});

it('holds nothing that the user has let go', () => {
  const client = new Copies();
  const [frame] = client.offset();
  client.letGo(10);
  client.drag(client.plate[0], 3, [40, 0], [40, 5]);
  client.change('addConstraint', { Type: 12, ...picks([client.axis]) });
  client.letGo(12);
  client.drag(client.axis, 3, [0, 25], [5, 25]);
  const isLevel = (id?: number) => {
    const [from, to] = client.shown(id).split(' ');
    return from?.split(',')[1] === to?.split(',')[1];
  };
  expect([client.plate[0], frame].map(isLevel)).toEqual([false, false]);
  expect(client.shown(client.axis)).toBe('0,-5 5,25');
});

it('keeps mirrored circles symmetric when one of them is cut', () => {
  const client = new SketchClient();
  const draw = (StartPnt: object, EndPnt: object) => client.change('createLine', { StartPnt, EndPnt })[0];
  const [axis] = [draw(at(0, -30), at(0, 30)), draw(at(-60, 0), at(-20, 0))];
  const [circle] = client.change('createCircle', { CenterPnt: at(40, 0), CirclePnt: at(50, 0) });
  const [twin] = client.change('mirror2d', { EdgeIds: [circle], AxisId: axis, MirrorCopy: 1 });
  client.change('createAutoTrimCurve', { TrimCurveId: twin, TrimCurvePnt: at(-40, 10) });
  client.dimension(circle, 15);
  expect([circle, twin].map(id => client.shown(id))).toEqual(['R15 40,0', 'R15 -40,0 -55,0 -25,0']);
});

it('leaves in its place what hangs on the middle of a side that is rounded', () => {
  const client = new SketchClient();
  const draw = (from: [number, number], to: [number, number], ...Constraints: object[]) =>
    client.change('createLine', { StartPnt: at(...from), EndPnt: at(...to), Constraints })[0];
  const [level, upright] = [draw([0, 0], [40, 0]), draw([40, 0], [40, 30])];
  const hanging = draw([20, 0], [20, -30], bond(5, [level, 4], [-1, 2]));
  const arms = { CurveId1: level, PickPnt1: at(5, 0), CurveId2: upright, PickPnt2: at(40, 20) };
  client.change('createFilletCurve', { ...arms, Radius: typed(10) });
  expect([level, hanging].map(id => client.shown(id))).toEqual(['0,0 30,0', '20,0 20,-30']);
});

it.each([
  [0, 'Distance1'],
  [0, 'Distance2'],
  [1, 'Distance1'],
  [1, 'Angle'],
  [1, 'Angle', -35],
])('tells how large a chamfer of kind %i can be by its %s', (ChamferType, name, x = 15) => {
  const cut = (share: number) => {
    const client = new SketchClient();
    const [CurveId1, CurveId2] = [at(40, 0), at(x, 20)].map(
      EndPnt => client.change('createLine', { StartPnt: at(0, 0), EndPnt })[0],
    );
    const arms = { CurveId1, PickPnt1: at(20, 0), CurveId2, PickPnt2: at(x / 2, 10) };
    const config = { ChamferType, ...arms, Distance1: typed(20), Distance2: typed(5), Angle: typed(45) };
    const { ParamData } = client.send(command('previewChamferCurve', config))
      .Data as Plain<'SerializePreviewData'>;
    const limit = (ParamData as Record<string, number>)[`Max${name}`] ?? 0;
    return client.send(command('createChamferCurve', { ...config, [name]: typed(limit * share) })).Status;
  };
  expect([0.99, 1.01].map(cut)).toEqual([0, 1]);
});

it('binds two lines once, in whatever order they are picked', () => {
  const scene = new Scene();
  const { line, left } = scene.ids;
  const bound = [
    [line, left],
    [left, line],
  ].map(pair => scene.change('addConstraint', { Type: 16, ...picks(pair) }).length);
  expect(bound).toEqual([1, 0]);
});

it('fills what is enclosed, except for holes', () => {
  const client = new SketchClient();
  const square = (half: number) =>
    client.change('createRectangle', { StartPnt: at(-half, -half), EndPnt: at(half, half) });
  const filled = () =>
    [...client.elements.values()].flatMap(({ T, D = [] }) => (T === 7 ? (D as Mesh[]).map(areaOf) : []));
  square(10);
  // Neither a line that leads away nor one that cuts an area in two opens it.
  const outward = client.change('createLine', { StartPnt: at(10, 10), EndPnt: at(30, 10) });
  const across = client.change('createLine', { StartPnt: at(10, 10), EndPnt: at(-10, -10) });
  expect(filled()).toEqual([expect.closeTo(400)]);
  client.change('delElements', { ElementIds: [...outward, ...across] });
  // Two outlines may share a side.
  const beside = client.change('createRectangle', { StartPnt: at(10, -10), EndPnt: at(30, 10) });
  expect(filled()).toEqual([expect.closeTo(800)]);
  client.change('delElements', { ElementIds: beside });
  const [side] = square(5);
  square(2);
  expect(filled()).toEqual([expect.closeTo(400 - 100 + 16)]);
  client.change('toggleReference', { CurveId: side });
  expect(filled()).toEqual([expect.closeTo(400 - 16)]);
  // Holes that cross each other are one.
  client.change('createRectangle', { StartPnt: at(1, 1), EndPnt: at(4, 4) });
  expect(filled()).toEqual([expect.closeTo(400 - (16 + 9 - 1))]);
});

it('copies curves with what binds them to each other', () => {
  const scene = new Scene();
  const { bottom, right, top, left } = scene.ids;
  const place = (varRef: string, x: number, y: number) => command('pointCoords', { ...at(x, y), varRef });
  const copied = (EntityIds: number[]) => {
    const copy = { EntityIds, CopyFlag: 1, StartPnt: 'StartPnt', EndPnt: 'EndPnt' };
    const end = command('getSketchData', { Type: 2 });
    scene.send(
      place('StartPnt', 20, 0),
      place('EndPnt', 120, 50),
      command('createTransformEntity2d', copy),
      end,
    );
    const { AddElements = [] } = scene.reply.Data as Plain<'IncrementalData'>;
    return AddElements.slice(0, EntityIds.length).map(({ ID }) => ID);
  };
  const copies = copied([bottom, right, top, left]);
  const shown = () => copies.map(id => scene.shown(id));
  expect(shown()).toEqual(['100,50 140,50', '140,50 140,70', '140,70 100,70', '100,70 100,50']);
  scene.drag(copies[2], 3, [100, 70], [90, 80]);
  expect(shown()).toEqual(['90,50 130,50', '130,50 130,80', '130,80 90,80', '90,80 90,50']);

  const ends = { PickPoint0: at(0, 0), PickPoint1: at(40, 0), PickPoint2: at(0, 10), PickPoint3: at(0, 0) };
  const slot = copied(scene.change('createSlot', { ...ends, SlotType: 1 }).slice(0, 5));
  scene.dimension(slot[3], 20);
  expect(slot.slice(0, 3).map(id => scene.shown(id))).toEqual([
    '100,30 140,30',
    '100,70 140,70',
    '100,50 140,50',
  ]);
});

it('bends a spline by its points and tangents', () => {
  const client = new SketchClient();
  const drawn = [
    [0, 0],
    [10, 10],
    [20, 0],
  ] as const;
  const free = { IsClosed: 0, Directions: [], Magnitude: [] };
  expect(client.send(...splineBatch('previewIntpCurve', drawn, free).slice(0, -1))).toMatchObject({
    Mode: 'previewCurve',
  });
  client.send(...splineBatch('createIntpCurve', drawn, free));
  const [CurveId] = client.elements.keys();
  expect(client.shown(CurveId)).toBe('0,0 10,10 20,0');

  const tangents = [
    command('pointCoords', { ...at(0, 0), varRef: 'StartPnt1' }),
    command('pointCoords', { ...at(0, 3), varRef: 'StartPnt2' }),
    command('direcitonTwoPnts', { pnt1Ref: 'StartPnt1', pnt2Ref: 'StartPnt2', varRef: 'StartDir' }),
    command('direcitonTwoPnts', { pnt1Ref: 'StartPnt2', pnt2Ref: 'StartPnt1', varRef: 'EndDir' }),
  ];
  const held = { CurveId, IsClosed: 0, Directions: ['StartDir', 'EndDir'], Magnitude: [4, 5] };
  for (const [deed, y] of [
    ['one drag', 11],
    ['one drag', 12],
    ['another', 13],
    ['another', 14],
  ] as const) {
    client.deed = deed;
    client.send(
      ...tangents,
      ...splineBatch(
        'editIntpCurve',
        [
          [0, 0],
          [10, y],
          [20, 0],
        ],
        held,
      ),
    );
  }
  client.deed = '';
  expect(client.shown(CurveId)).toBe('0,0 10,14 20,0');
  expect(client.elements.get(CurveId ?? 0)?.A?.Curve).toMatchObject({
    HD: { ST: [0, 1, 0], SL: 4, ET: [0, -1, 0], EL: 5 },
  });
  for (const y of [12, 10]) {
    client.send(command('undo'));
    expect(client.shown(CurveId)).toBe(`0,0 10,${y} 20,0`);
  }

  client.send(
    command('pointCoords', { ...at(15, 8), varRef: 'pnt4' }),
    ...tangents,
    ...splineBatch('insertIntpCurve', drawn, { ...held, InsertPnt: 'pnt4' }),
  );
  expect(client.shown(CurveId)).toBe('0,0 10,10 15,8 20,0');
});

it.each<[string, (keyof Ids)[], number[], string, number]>([
  ['a length', ['right'], [], 'Diagonal', 20],
  ['a radius', ['circle'], [], 'Radius', 4],
  ['the way between parallel lines', ['bottom', 'top'], [], 'PAR2LINES', 20],
  ['the way between points', ['left', 'circle'], [2, 5], 'Diagonal', Math.hypot(40, 10)],
  ['the way from a line to a point', ['left', 'circle'], [0, 5], 'Diagonal', 40],
  ['an angle', ['bottom', 'left'], [], 'ANGLE', 90],
])('measures %s, before it is made and then', (_, names, snaps, Type, value) => {
  const scene = new Scene();
  const ids = names.map(name => scene.ids[name]);
  const config = { ...measured(ids, snaps), DimPosition: at(5, 5), Direction: 3, Type: 0 };
  const expected = {
    DimensionData: {
      Type,
      Value: expect.closeTo(value, 5),
      Position: [expect.closeTo(5, 5), expect.closeTo(5, 5), 0],
    },
  };
  expect(scene.send(command('previewDimension', config)).Data).toMatchObject({ PreviewData: [expected] });
  const [id = 0] = scene.change('createDimension', { ...config, ChangeDimVal: 0 });
  expect(scene.elements.get(id)).toMatchObject({ T: 26, ...expected });
});

it('cuts the tip of a flat cone along straight lines', () => {
  const document = new PartDocument({
    features: [{ key: 'tip', type: 'Extrude', name: '钻尖' }],
    build: part => part.solid('tip', { name: '钻尖' }, solid => solid.band(circle(0, 0, 5), slope(0, 3, -5))),
  });
  const [FaceId] = [...document.content.elements].flatMap(([id, { T }]) => (T === EntityKind.FACE ? id : []));
  const plane = command('setWorkPlane', { PlaneType: 'Plane', WPFaceId: document.idOf('XY') });
  runOnPart(document, [plane, command('newSketch'), command('intersect2d', { FaceId })]);
  expect(document.state.open?.sketch.curves.map(({ kind }) => kind)).toEqual(['line', 'line']);
});

it('draws nothing where no model can be', () => {
  const client = new SketchClient();
  for (const [x, Status] of [
    [9e5, 0],
    [1e17, 1],
  ] as const)
    expect(client.send(command('createLine', { StartPnt: at(0, 0), EndPnt: at(x, 0) }))).toMatchObject({
      Status,
    });
});

it('takes its curves from the model, and holds on to it', () => {
  const client = new SketchClient('XZ');
  const { entities, elements } = client.document.content;
  const face = (body: string, kind: number) =>
    entities
      .get(client.document.idOf(body))
      ?.TopoData?.Faces?.find(({ ID = 0 }) => elements.get(ID)?.G === kind);

  // Seen from above, both arcs of a rounded corner are one, and its upright sides are points.
  const arcs = client.change('convertEdge', { EdgeIds: [face('plate', CYLINDER)?.ID] });
  expect(arcs.map(id => client.shown(id))).toEqual(['R10 50,-30 50,-40 60,-30', '']);
  const [section] = client.change('intersect2d', { FaceId: face('stud', CYLINDER)?.ID });
  expect(client.shown(section)).toBe('R8 0,0');
  // The plate stands on the plane.
  const [foot] = client.change('intersect2d', { FaceId: face('plate', PLANE)?.ID });
  expect(client.shown(foot)).toBe('-50,-40 50,-40');
  const side = [...elements.values()].find(
    ({ T, A: { Geom: { SP, EP } = {} } = {} }) =>
      T === EDGE && SP?.[1] === 0 && EP?.[1] === 0 && SP[0] === 60,
  );
  expect(client.change('intersect2d', { FaceId: side?.ID }).map(id => client.shown(id))).toEqual([
    '60,-30 60,30',
    '',
  ]);
  // What is taken once more would lie on itself.
  expect(client.change('convertEdge', { EdgeIds: [face('plate', CYLINDER)?.ID] })).toEqual([]);
  expect(client.change('intersect2d', { FaceId: face('stud', CYLINDER)?.ID })).toEqual([]);
  expect(client.send(command('intersect2d', { FaceId: face('cover', PLANE)?.ID }))).toMatchObject({
    Status: 1,
  });

  const upright = [...elements.values()].find(
    ({ T, A }) => T === EDGE && Math.abs(A?.Geom?.SV?.[1] ?? 0) === 1,
  );
  const [line] = client.change('createLine', { StartPnt: at(0, 0), EndPnt: at(1, 0) });
  client.change('addConstraint', { Type: 36, ...picks([upright?.ID, line], [7, 3]) });
  const [x = 0, , z = 0] = Array.from(upright?.A?.Geom?.SP ?? []);
  expect(client.shown(line)).toBe(`0,0 ${x},${-z}`);
});

it('takes a point to where an edge passes through the plane next to the finger', () => {
  const client = new SketchClient();
  const { content } = client.document;
  const rim = content.entities.get(client.document.idOf('stud'))?.TopoData?.Edges?.at(-1)?.ID;
  const [circle] = client.change('createCircle', { CenterPnt: at(-40, 30), CirclePnt: at(-35, 30) });
  client.change('addConstraint', { Type: 36, ...picks([rim, circle], [7, 5]), FirstPickPnt: at(-6, 62) });
  expect(client.shown(circle)).toMatch(/^R5 -\d/);
});

it('brings what is bound to the model to where that is now, as a whole', () => {
  const client = new SketchClient();
  const { document } = client;
  const last = () => document.state.features.at(-1) ?? { id: 0, key: '' };
  const [bottom, right] = client.change('createRectangle', { StartPnt: at(0, 0), EndPnt: at(100, 50) });
  const [DimId = 0] = client.dimension(bottom, 100);
  client.send(command('exitSketch'));
  const { id: below, key } = last();
  const plane = { PlaneType: 'Sketch', WPSketchId: document.idOf(key) };
  client.send(command('setWorkPlane', plane), command('newSketch'), command('getSketchData', { Type: 0 }));
  const [hole] = client.change('createCircle', { CenterPnt: at(95, 5), CirclePnt: at(99, 5) });
  client.change('addConstraint', { Type: 5, ...picks([right, hole], [2, 5]) });
  const [window] = client.change('createRectangle', { StartPnt: at(50, 20), EndPnt: at(70, 30) });
  client.dimension(measured([right, window], [0, 2]), 40);
  // What is left of a side that was taken from the model still follows that.
  const [side] = client.change('convertEdge', { PickPnt: at(0, 0), EdgeIds: [bottom] });
  client.change('createLine', { StartPnt: at(30, -10), EndPnt: at(30, 10) });
  client.change('createAutoTrimCurve', { TrimCurveId: side, TrimCurvePnt: at(10, 0) });
  client.send(command('exitSketch'));
  const { id: above } = last();
  const shownAt = (width: number) => {
    client.send(command('initSketch', undefined, below));
    client.change('editDimensionValueInSketch', { DimId, DimVal: typed(width) });
    client.send(command('initSketch', undefined, above));
    client.send(command('getSketchData', { Type: 0 }));
    return [hole, window, side].map(id => client.shown(id));
  };
  expect(shownAt(140)).toEqual(['R4 140,0', '100,20 120,20', '30,0 140,0']);
  expect(shownAt(90)).toEqual(['R4 90,0', '50,20 70,20', '30,0 90,0']);
});

it('holds pieces of the model to what they are, and refuses the rest', () => {
  const client = new SketchClient();
  const along = (axis: 0 | 1) =>
    [...client.document.content.elements.values()]
      .filter(({ T, A }) => T === EDGE && Math.abs(A?.Geom?.SV?.[axis] ?? 0) === 1)
      .map(({ ID }) => ID);
  const [[level], [upright]] = [along(0), along(1)];
  const bind = (Type: number, id?: number) => {
    client.change('addConstraint', { Type, ...picks([id]) });
    return client.reply.Status;
  };
  expect([bind(10, upright), bind(10, level), bind(11, level), bind(11, upright)]).toEqual([1, 0, 1, 0]);

  const heights = along(0).map(id => [id, client.document.content.elements.get(id ?? 0)?.A?.Geom?.SP?.[1]]);
  const higher = heights.find(([, height]) => height !== heights[0]?.[1])?.[0];
  const config = { ...measured([level, higher]), DimPosition: at(5, 5), Direction: 3, Type: 0 };
  const size = (ChangeDimVal: number) => ({ ...config, ChangeDimVal, DimVal: typed(42) });
  client.change('createDimension', size(1));
  expect(client.reply.Status).toBe(1);
  const [DimId = 0] = client.change('createDimension', size(0));
  const before = client.elements.get(DimId)?.DimensionData?.Value;
  client.change('editDimensionValueInSketch', { DimId, DimVal: typed(42) });
  expect([client.reply.Status, client.elements.get(DimId)?.DimensionData?.Value]).toEqual([1, before]);
  expect(before).toBeGreaterThan(0);
});

it('lets document variables and typed values drive a dimension', () => {
  const scene = new Scene();
  const { bottom, right, top } = scene.ids;
  const config = { ...measured([right]), DimPosition: at(50, 10), Direction: 3, Type: 0, ChangeDimVal: 1 };
  const driven = (variableName: string) => ({ ...config, DimVal: { variableValue: 0, variableName } });
  const [DimId = 0] = scene.change('createDimension', driven('height'));
  expect(scene.shown(right)).toBe('40,0 40,14');
  expect(scene.elements.get(DimId)?.DimensionData?.DimVariable).toMatchObject({ VariableName: 'height' });
  expect(scene.send(command('createDimension', driven('width')))).toMatchObject({ Status: 1 });

  scene.send(command('exitSketch'));
  const feature = scene.document.state.features.at(-1)?.id;
  scene.send(command('assignVariable', { VariableName: 'height', Expression: 18 }));
  scene.send(command('initSketch', undefined, feature));
  scene.send(command('getSketchData', { Type: 0 }));
  expect(scene.shown(right)).toBe('40,0 40,18');

  scene.change('editDimensionValueInSketch', { DimId, DimVal: typed(25) });
  expect(scene.shown(right)).toBe('40,0 40,25');
  // What is fixed can't be driven.
  const fixed = [bottom, top].map(side => [12, side, ...Array(9).fill(0)]);
  scene.change('addConstraints', { Constraints: fixed });
  scene.change('editDimensionValueInSketch', { DimId, DimVal: typed(30) });
  expect([scene.reply.Status, scene.shown(right)]).toEqual([1, '40,0 40,25']);
});
