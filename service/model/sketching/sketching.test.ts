import { expect, it } from 'vitest';
import { WORLD } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { line } from '../sketchShapes/shapes.ts';
import { type SketchData, Verdict } from '../state/sketch.ts';
import { upToDate } from './commands/following/followModel.ts';
import { Kind } from './solving/constraints.ts';
import { at, bond, command, measured, picks, SketchClient, typed } from './testClient.ts';

const rectangle = { StartPnt: at(0, 0), EndPnt: at(30, 20) };

it('keeps a dragged rectangle one, and takes the drag back in one step', () => {
  const client = new SketchClient();
  const sides = client.change('createRectangle', rectangle).slice(0, 4);
  const shown = () => sides.map(id => client.shown(id));
  expect(shown()).toEqual(['0,0 30,0', '30,0 30,20', '30,20 0,20', '0,20 0,0']);

  client.deed = 'drag';
  client.drag(sides[0], 2, [0, 0], [-3, -1]);
  // On its way it is where it began, where nothing is left of it.
  client.drag(sides[0], 2, [-3, -1], [0, 0]);
  client.drag(sides[0], 2, [0, 0], [-10, -5]);
  client.change('dragCurveEnd');
  client.deed = '';
  expect(shown()).toEqual(['-10,-5 30,-5', '30,-5 30,20', '30,20 -10,20', '-10,20 -10,-5']);
  client.drag(sides[1], 7, [30, 5], [40, 5]);
  expect(shown()[0]).toBe('-10,-5 40,-5');

  client.send(command('undo'));
  client.send(command('undo'));
  expect(shown()[0]).toBe('0,0 30,0');
});

it('makes no step of a drag that can move nothing', () => {
  const client = new SketchClient();
  const sides = client.change('createRectangle', rectangle).slice(0, 4);
  client.change('addConstraint', { Type: Kind.GROUND, ...picks([sides[0]]) });
  client.dimension(sides[1], 20);
  const { UndoStepNum } = client.document.history.steps;
  client.drag(sides[2], 2, [30, 20], [70, 50]);
  client.change('dragCurveEnd');
  expect(client.document.history.steps).toMatchObject({ UndoStepNum });
});

it('brings what is dragged to the same place, whatever way the finger takes', () => {
  const start = [80, 0] as const;
  const ways = [[start], [start, [60, 80]], [start, [-90, 5], [0, 90]]] as const;
  const ends = ways.map(way => {
    const client = new SketchClient();
    const [line] = client.change('createLine', { StartPnt: at(50, 0), EndPnt: at(...start) });
    client.dimension(line, 30);
    for (const [i, from] of way.entries()) client.drag(line, 3, from, way[i + 1] ?? [65, 45]);
    return client.shown(line);
  });
  expect(ends).toEqual(Array(3).fill('55.49,16.55 65,45'));
});

it('tells of dimensions that contradict each other until one of them goes', () => {
  const client = new SketchClient();
  const [bottom, , top] = client.change('createRectangle', rectangle);
  client.dimension(bottom, 50);
  expect([client.shown(top), client.status]).toEqual(['50,20 0,20', 'Normal']);

  const [second = 0] = client.dimension(top, 60);
  const element = (id: number | undefined) => client.elements.get(id ?? 0);
  expect([client.status, element(top)?.A?.Message?.Status, element(second)?.DimensionData]).toMatchObject([
    'Failed',
    2,
    { Status: 2, Value: 50 },
  ]);
  // What is marked follows the one that holds.
  client.dimension(bottom, 70);
  expect([client.shown(top), element(second)?.DimensionData?.Value]).toEqual(['70,20 0,20', 70]);
  // The sketch can be left and entered again like this.
  expect(client.send(command('exitSketch'))).toMatchObject({ Status: 0, SketchWorkState: false });
  const feature = client.document.state.features.at(-1)?.id;
  client.send(command('initSketch', undefined, feature));
  client.send(command('getSketchData', { Type: 0 }));
  expect(client.status).toBe('Failed');

  client.change('delElements', { ElementIds: [second] });
  expect([client.status, element(top)?.A?.Message?.Status]).toEqual(['Normal', 1]);
});

it.each<[string, object, string[]]>([
  [
    'createRectangleForCenter',
    { CentertPnt: at(0, 0), EndPnt: at(10, 5) },
    ['-10,-5 10,-5', '10,-5 10,5', '10,5 -10,5', '-10,5 -10,-5'],
  ],
  ['createCircle', { CenterPnt: at(3, 4), CirclePnt: at(3, 9) }, ['R5 3,4']],
  [
    'createCircleForThreePnts',
    { CirclePnt1: at(5, 0), CirclePnt2: at(0, 5), CirclePnt3: at(-5, 0) },
    ['R5 0,0'],
  ],
  ['createArc', { CenterPnt: at(0, 0), StartPnt: at(5, 0), EndPnt: at(0, 8) }, ['R5 0,0 5,0 0,5']],
  ['createArcForThreePnts', { StartPnt: at(-5, 0), EndPnt: at(5, 0), MidPnt: at(0, 5) }, ['R5 0,0 5,0 -5,0']],
  ['createEllipse', { CenterPnt: at(0, 0), MajorPnt: at(0, 9), MinorRadius: 4 }, ['R9 R4 0,0']],
  [
    'createRegularPolygon',
    { CenterPnt: at(0, 0), StartPnt: at(5, 0), EdgeNum: 4, Mode: 1 },
    ['R5 0,0', '5,-5 5,5', '5,5 -5,5', '-5,5 -5,-5', '-5,-5 5,-5'],
  ],
  [
    'createSlot',
    { PickPoint0: at(0, 0), PickPoint1: at(20, 0), PickPoint2: at(5, 3), PickPoint3: at(0, 0), SlotType: 1 },
    ['0,-3 20,-3', '0,3 20,3', '0,0 20,0', 'R3 0,0 0,3 0,-3', 'R3 20,0 20,-3 20,3'],
  ],
  [
    'createSlot',
    { PickPoint0: at(0, 0), PickPoint1: at(9, 0), PickPoint2: at(0, 9), PickPoint3: at(10, 0), SlotType: 3 },
    ['R10 0,0 10,0 0,10', 'R8 0,0 8,0 0,8', 'R9 0,0 9,0 0,9', 'R1 9,0 8,0 10,0', 'R1 0,9 0,10 0,8'],
  ],
])('draws what %s tells, in the order that the tools count on', (name, config, shapes) => {
  const client = new SketchClient();
  const ids = client.change(name, config);
  expect(ids.slice(0, shapes.length).map(id => client.shown(id))).toEqual(shapes);
});

it.each([
  [[1], { 0: '10,-10 10,10', 2: '-10,10 -10,-10' }],
  [[0, 1], { 2: '-10,10 -10,-10', 3: '-10,-10 10,-10' }],
  [[3, 0, 1], { 2: '-10,10 -10,-10' }],
])('lets the other sides of a polygon grow with its circle without sides %j', (gone, left) => {
  const client = new SketchClient();
  const square = { CenterPnt: at(0, 0), StartPnt: at(5, 0), EdgeNum: 4, Mode: 1 };
  const [circle, ...sides] = client.change('createRegularPolygon', square);
  client.change('delElements', { ElementIds: gone.map(i => sides[i]) });
  client.dimension(circle, 10);
  for (const [i, side] of Object.entries(left)) expect(client.shown(sides[Number(i)])).toBe(side);
});

type Found = Record<'S' | 'E' | 'M' | 'C' | 'along', readonly number[]> & { R: number; L: number };

/** What the client knows of a curve: its start, end, middle and centre, its direction, radius and length. */
function found(client: SketchClient, id: number | undefined): Found {
  const { Geom, Curve } = client.elements.get(id ?? 0)?.A ?? {};
  const { CP, R = 0 } = (Curve ?? {}) as Plain<'AttributeArcData'>;
  const [S, E, M, C, along] = [Geom?.SP, Geom?.EP, Geom?.MP, CP, Geom?.SV].map(point =>
    Array.from(point ?? []),
  );
  return { S, E, M, C, along, R, L: Geom?.L ?? 0 } as Found;
}

const x = ([value = 0]: readonly number[]) => value;
const y = ([, value = 0]: readonly number[]) => value;
const apart = (a: readonly number[], b: readonly number[]) => Math.hypot(x(a) - x(b), y(a) - y(b));
const turn = (a: readonly number[], b: readonly number[]) => x(a) * y(b) - y(a) * x(b);
const away = (line: Found, point: readonly number[]) =>
  turn(line.along, [x(point) - x(line.S), y(point) - y(line.S)]);

const lines: [string, object][] = [
  ['createLine', { StartPnt: at(0, 0), EndPnt: at(20, 3) }],
  ['createLine', { StartPnt: at(4, 10), EndPnt: at(25, 18) }],
  ['createLine', { StartPnt: at(2, -9), EndPnt: at(22, -15) }],
];
const circles: [string, object][] = [
  ['createCircle', { CenterPnt: at(0, 0), CirclePnt: at(6, 0) }],
  ['createCircle', { CenterPnt: at(30, 5), CirclePnt: at(40, 5) }],
];
const mixed = [...lines.slice(0, 1), ...circles.slice(1)];

/** What is bound, and what has to be zero from then on. */
it.each<[string, number, [string, object][], number[], (a: Found, b: Found, c: Found) => number]>([
  ['ends on each other', 5, lines.slice(0, 2), [3, 2], (a, b) => apart(a.E, b.S)],
  ['points above each other', 6, lines.slice(0, 2), [2, 3], (a, b) => x(a.S) - x(b.E)],
  ['points side by side', 7, mixed, [3, 5], (a, b) => y(a.E) - y(b.C)],
  ['an end on a circle', 8, mixed, [3, 0], (a, b) => apart(a.E, b.C) - b.R],
  ['a level line', 10, lines.slice(0, 1), [], a => y(a.S) - y(a.E)],
  ['an upright line', 11, lines.slice(0, 1), [], a => x(a.S) - x(a.E)],
  ['parallel lines', 15, lines.slice(0, 2), [], (a, b) => turn(a.along, b.along)],
  ['square lines', 16, lines.slice(0, 2), [], (a, b) => x(a.along) * x(b.along) + y(a.along) * y(b.along)],
  ['a line along a circle', 17, mixed, [], (a, b) => Math.abs(away(a, b.C)) - b.R],
  ['circles that touch', 17, circles, [], (a, b) => apart(a.C, b.C) - a.R - b.R],
  ['lines in a row', 18, lines.slice(0, 2), [], (a, b) => Math.abs(away(a, b.S)) + Math.abs(away(a, b.E))],
  ['lines of one length', 20, lines.slice(0, 2), [], (a, b) => a.L - b.L],
  ['circles of one radius', 21, circles, [], (a, b) => a.R - b.R],
  ['mirrored lines', 24, lines, [], (a, b, c) => away(a, b.M) + away(a, c.M)],
])('keeps %s, whatever is dragged', (_, Type, shapes, snaps, error) => {
  const client = new SketchClient();
  const ids = shapes.map(shape => client.change(...shape)[0]);
  const left = () => {
    const [a, b, c] = ids.map(id => found(client, id)) as [Found, Found, Found];
    return error(a, b, c);
  };
  expect(Math.abs(left())).toBeGreaterThan(0.1);
  client.change('addConstraint', { Type, ...picks(ids, snaps) });
  expect([client.status, left()]).toEqual(['Normal', expect.closeTo(0, 5)]);
  for (const id of ids) {
    client.drag(id, 3, [0, 0], [13, 21]);
    expect(left()).toBeCloseTo(0, 5);
  }
});

it('brings the end of a line onto an ellipse from far away', () => {
  const client = new SketchClient();
  const [ellipse] = client.change('createEllipse', {
    CenterPnt: at(0, 0),
    MajorPnt: at(9, 0),
    MinorRadius: 4,
  });
  const [line] = client.change('createLine', { StartPnt: at(60, 30), EndPnt: at(20, 35) });
  client.change('addConstraint', { Type: Kind.GROUND, ...picks([ellipse]) });
  client.change('addConstraint', { Type: Kind.POINT_ON_CURVE, ...picks([ellipse, line], [0, 3]) });
  const { E } = found(client, line);
  expect([client.status, Math.hypot(x(E) / 9, y(E) / 4)]).toEqual(['Normal', expect.closeTo(1, 5)]);
});

/** Lines from corner to corner, each joined to the one before. */
function chain(client: SketchClient): number[] {
  const ids: number[] = [];
  const corners = [at(0, 0), at(30, 0), at(30, 20), at(0, 20)];
  for (const [i, EndPnt] of corners.slice(1).entries()) {
    const Constraints = i > 0 ? [bond(5, [ids.at(-1), 3], [-1, 2])] : [];
    const [line = 0] = client.change('createLine', { StartPnt: corners[i], EndPnt, Constraints });
    ids.push(line);
  }
  return ids;
}

it.each<[string, (client: SketchClient) => number[], number, number, string[]]>([
  [
    'the far corner of a rectangle',
    client => client.change('createRectangle', rectangle).slice(0, 4),
    3,
    25,
    ['0,0 30,0', '30,0 30,25', '30,25 0,25', '0,25 0,0'],
  ],
  [
    'both sides of a rectangle about its centre',
    client =>
      client.change('createRectangleForCenter', { CentertPnt: at(1, 1), EndPnt: at(11, 6) }).slice(0, 2),
    0,
    30,
    ['-14,-4 16,-4', '16,-4 16,6'],
  ],
  [
    'both ends of a slot about its centre',
    client => {
      const ends = {
        PickPoint0: at(0, 0),
        PickPoint1: at(10, 0),
        PickPoint2: at(5, 3),
        PickPoint3: at(0, 0),
      };
      return client.change('createSlot', { ...ends, SlotType: 2 }).slice(0, 3);
    },
    0,
    40,
    ['-20,-3 20,-3', '-20,3 20,3', '-20,0 20,0'],
  ],
  ['the end of a chain', chain, 2, 70, ['0,0 30,0', '30,0 30,20', '30,20 -40,20']],
  ['what follows in a chain', chain, 1, 25, ['0,0 30,0', '30,0 30,25', '30,25 0,25']],
])('moves %s when a size is typed, not what was set before', (_, draw, measured, value, shapes) => {
  const client = new SketchClient();
  const ids = draw(client);
  client.dimension(ids[measured], value);
  expect(ids.map(id => client.shown(id))).toEqual(shapes);
});

it.each<[string, number[], number, string[]]>([
  ['two sides', [0, 1], 100, ['0,0 0,50', '70,10 100,10', '100,10 100,30']],
  ['two corners', [2, 3], 45, ['0,0 0,50', '10.25,0.12 40.25,0.12', '40.25,0.12 40.25,20.12']],
])('moves a shape as a whole for its distance from another, between %s', (_, snaps, value, shapes) => {
  const client = new SketchClient();
  const [edge] = client.change('createLine', { StartPnt: at(0, 0), EndPnt: at(0, 50) });
  const [bottom, right] = client.change('createRectangle', { StartPnt: at(30, 10), EndPnt: at(60, 30) });
  client.dimension(measured([edge, right], snaps), value);
  expect([edge, bottom, right].map(id => client.shown(id))).toEqual(shapes);
});

it.each<[string, (client: SketchClient, ids: { sides: number[]; holes: number[] }) => void, string[]]>([
  [
    'holes are brought into line',
    (client, { sides: [bottom, , , left], holes: [first, second] }) => {
      client.dimension(measured([bottom, first], [0, 5]), 10);
      client.dimension(measured([left, second], [0, 5]), 50);
      client.change('addConstraint', { Type: Kind.SAME_Y, ...picks([first, second], [5, 5]) });
    },
    ['R3 20,30', 'R4 60,30', 'R5 40,60'],
  ],
  [
    'an earlier hole has to follow a later one',
    (client, { sides: [bottom], holes: [, second, third] }) => {
      client.change('addConstraint', { Type: Kind.SAME_Y, ...picks([second, third], [5, 5]) });
      client.dimension(measured([bottom, third], [0, 5]), 35);
    },
    ['R3 20,32', 'R4 70,55', 'R5 40,55'],
  ],
  [
    'a hole is put on the middle of a side',
    (client, { sides: [bottom], holes: [first] }) =>
      client.change('addConstraint', { Type: Kind.COINCIDENCE, ...picks([first, bottom], [5, 4]) }),
    ['R3 50,20', 'R4 70,33', 'R5 40,60'],
  ],
])('leaves a plate where it was put when %s', (_, change, places) => {
  const client = new SketchClient();
  const sides = client.change('createRectangle', { StartPnt: at(10, 20), EndPnt: at(90, 70) }).slice(0, 4);
  const holes = [at(20, 32), at(70, 33), at(40, 60)].flatMap((CenterPnt, i) =>
    client.change('createCircle', { CenterPnt, CirclePnt: { ...CenterPnt, x: CenterPnt.x + 3 + i } }),
  );
  const before = sides.map(id => client.shown(id));
  change(client, { sides, holes });
  expect(sides.map(id => client.shown(id))).toEqual(before);
  expect(holes.map(id => client.shown(id))).toEqual(places);
});

it('moves an older shape, too, before one slides far along another for a size', () => {
  const client = new SketchClient();
  const [rail] = client.change('createLine', { StartPnt: at(0, 0), EndPnt: at(200, 0) });
  const [edge] = client.change('createLine', { StartPnt: at(0, 90), EndPnt: at(200, 110) });
  const [circle] = client.change('createCircle', { CenterPnt: at(100, 30), CirclePnt: at(100, 0) });
  client.change('addConstraint', { Type: Kind.TANGENT, ...picks([rail, circle]) });
  client.dimension(measured([edge, circle], [0, 5]), 90);
  const [line, round] = [edge, circle].map(id => found(client, id)) as [Found, Found];
  expect(Math.abs(away(line, round.C))).toBeCloseTo(90, 4);
  expect(apart(round.C, [100, 30])).toBeLessThan(25);
  expect([round.R, line.L]).toEqual([30, Math.hypot(200, 20)].map(size => expect.closeTo(size, 4)));
});

it('turns an older line, too, before one swings far round its end for an angle', () => {
  const client = new SketchClient();
  const [older] = client.change('createLine', { StartPnt: at(0, 0), EndPnt: at(100, 50) });
  const [newer] = client.change('createLine', { StartPnt: at(900, 0), EndPnt: at(1000, 0) });
  client.change('addConstraint', { Type: Kind.POINT_ON_CURVE, ...picks([newer, older], [0, 2]) });
  client.dimension(measured([older, newer]), 90, at(50, 10));
  const [a, b] = [older, newer].map(id => found(client, id)) as [Found, Found];
  expect(Math.abs(turn(a.along, b.along))).toBeCloseTo(1, 5);
  expect(apart(b.S, [900, 0])).toBeLessThan(200);
});

it('brings a loose hole to the rounded corner of a plate, which keeps its size', () => {
  const client = new SketchClient();
  const sides = client.change('createRectangle', { StartPnt: at(0, 0), EndPnt: at(100, 60) }).slice(0, 4);
  const arms = { CurveId1: sides[1], PickPnt1: at(100, 40), CurveId2: sides[2], PickPnt2: at(60, 60) };
  const [fillet] = client.change('createFilletCurve', { ...arms, Radius: typed(10) });
  const [hole] = client.change('createCircle', { CenterPnt: at(50, 30), CirclePnt: at(54, 30) });
  client.dimension(hole, 5);
  client.change('addConstraint', { Type: Kind.COINCIDENCE, ...picks([fillet, hole], [5, 5]) });
  expect([...sides, hole].map(id => client.shown(id))).toEqual([
    '0,0 100,0',
    '100,0 100,50',
    '90,60 0,60',
    '0,60 0,0',
    'R5 90,50',
  ]);
});

it('levels a steep line that touches a circle, which keeps its size', () => {
  const client = new SketchClient();
  const [circle] = client.change('createCircle', { CenterPnt: at(0, 70), CirclePnt: at(45, 70) });
  const [line] = client.change('createLine', { StartPnt: at(230, -200), EndPnt: at(260, 100) });
  client.change('addConstraint', { Type: Kind.TANGENT, ...picks([line, circle]) });
  client.change('addConstraint', { Type: Kind.HORIZONTAL, ...picks([line]) });
  const [a, b] = [line, circle].map(id => found(client, id)) as [Found, Found];
  expect([client.status, Math.abs(away(a, b.C)), b.R]).toEqual([
    'Normal',
    ...[45, 45].map(radius => expect.closeTo(radius, 2)),
  ]);
  expect([a.L, y(a.along)]).toEqual([expect.closeTo(Math.hypot(30, 300), 5), expect.closeTo(0, 5)]);
});

it.each([
  ['createCircle', Kind.EQUAL_RADIUS, { CenterPnt: at(0, 0), CirclePnt: at(5, 0) }, ['R8 0,0', 'R8 0,0']],
  ['createLine', Kind.EQUAL_LENGTH, { StartPnt: at(0, 0), EndPnt: at(5, 0) }, ['0,0 8,0', '-1.5,0 6.5,0']],
])(
  'keeps what %s has made equal when those go that the others were made equal to',
  (type, Type, shape, made) => {
    const client = new SketchClient();
    const [first, second, ...others] = [0, 1, 2, 3].flatMap(() => client.change(type, shape).slice(0, 1));
    const ties = [second, ...others].map((other, i) => [i < 2 ? first : second, other]);
    // The last one says what the others have said.
    for (const pair of [...ties, [second, others[0]]])
      client.change('addConstraint', { Type, ...picks(pair) });
    client.change('delElements', { ElementIds: [first, second] });
    expect(client.document.state.open?.sketch.constraints.filter(({ type }) => type === Type).length).toBe(1);
    client.dimension(others[0], 8);
    expect(others.map(id => client.shown(id))).toEqual(made);
  },
);

it('keeps the sides of a slot parallel that has lost a cap', () => {
  const client = new SketchClient();
  const ends = { PickPoint0: at(0, 0), PickPoint1: at(20, 0), PickPoint2: at(5, 3), PickPoint3: at(0, 0) };
  const [low, high, , cap, other] = client.change('createSlot', { ...ends, SlotType: 1 });
  client.change('delElements', { ElementIds: [other] });
  client.dimension(cap, 5);
  expect([low, high].map(id => client.shown(id))).toEqual(['0,-5 20,-5', '0,5 20,5']);
});

it('refuses a bent slot that is wider than its bend, and leaves no dimension behind', () => {
  const client = new SketchClient();
  const ends = { PickPoint0: at(0, 0), PickPoint1: at(9, 0), PickPoint2: at(0, 9), PickPoint3: at(10, 0) };
  const [, , , cap] = client.change('createSlot', { ...ends, SlotType: 3 });
  client.dimension(cap, 12);
  expect([client.reply.Status, client.shown(cap), client.status]).toEqual([1, 'R1 9,0 8,0 10,0', 'Normal']);
});

it('gives a size to the half-axis of an ellipse that was picked, whichever is longer', () => {
  const client = new SketchClient();
  const [id] = client.change('createEllipse', { CenterPnt: at(0, 0), MajorPnt: at(50, 0), MinorRadius: 30 });
  client.dimension({ ...measured([id]), FirstPickPnt: at(50, 0) }, 20);
  client.dimension({ ...measured([id]), FirstPickPnt: at(0, 30) }, 10);
  expect(client.shown(id)).toBe('R20 R10 0,0');
});

it('changes a sketch of many curves without looking at all of them', () => {
  const client = new SketchClient();
  const squares = Array.from({ length: 200 }, (_, i) =>
    command('createRectangle', { StartPnt: at(12 * i, 0), EndPnt: at(12 * i + 10, 10) }),
  );
  client.send(...squares, command('getSketchData', { Type: 2 }));
  const [side = 0] = client.elements.keys();
  for (let step = 0; step < 10; step += 1) client.drag(side, 3, [10 + step, 0], [11 + step, 0]);
  expect(client.shown(side)).toBe('0,0 20,0');
});

it.each([0, 0.01, 5])('turns lines until they are square, however little they differ: by %d', rise => {
  const client = new SketchClient();
  const ids = [0, 80].flatMap((height, i) =>
    client.change('createLine', { StartPnt: at(0, height), EndPnt: at(200, height + i * rise) }),
  );
  client.change('addConstraint', { Type: Kind.PERPENDICULAR, ...picks(ids) });
  const [a, b] = ids.map(id => found(client, id)) as [Found, Found];
  expect(Math.abs(turn(a.along, b.along))).toBeCloseTo(1, 5);
  expect(Math.max(a.L, b.L)).toBeLessThan(300);
});

it('leaves fixed geometry where it is', () => {
  const client = new SketchClient();
  const [line] = client.change('createLine', { StartPnt: at(0, 0), EndPnt: at(20, 0) });
  client.change('addConstraints', { Constraints: [[12, line, 0, 0, 0, 0, 0, 0, 0, 0, 0]] });
  client.drag(line, 3, [20, 0], [30, 5]);
  expect([client.shown(line), client.elements.get(line ?? 0)?.A?.Message?.Status]).toEqual(['0,0 20,0', 0]);
});

function triangleIn(client: SketchClient, ...[a, b, c]: readonly [object, object, object]) {
  const draw = (StartPnt: object, EndPnt: object, ...Constraints: object[]) =>
    client.change('createLine', { StartPnt, EndPnt, Constraints })[0];
  const first = draw(a, b);
  const second = draw(b, c, bond(Kind.COINCIDENCE, [first, 3], [-1, 2]));
  const ends = [bond(Kind.COINCIDENCE, [second, 3], [-1, 2]), bond(Kind.COINCIDENCE, [first, 2], [-1, 3])];
  return [first, second, draw(c, a, ...ends)] as const;
}

it('makes an angle of a triangle as it is typed, though its sides have to grow for it', () => {
  const client = new SketchClient();
  const [base, ...sides] = triangleIn(client, at(0, 0), at(50, 3), at(20, 45));
  client.dimension(base, 60);
  client.dimension(measured(sides), 40, at(21, 40));
  const [a, b] = sides.map(id => found(client, id)) as [Found, Found];
  expect(Math.abs(turn(a.along, b.along))).toBeCloseTo(Math.sin((40 * Math.PI) / 180), 5);
});

it('makes a side of a triangle as it is typed, where only a right angle allows it', () => {
  const client = new SketchClient();
  const [base, side, other] = triangleIn(client, at(0, 0), at(95, 0), at(60, 30));
  client.dimension(base, 100);
  client.dimension(measured([other, base]), 30, at(8, 2));
  const [DimId] = client.dimension(side);
  client.change('editDimensionValueInSketch', { DimId, DimVal: typed(50) });
  expect(found(client, side).L).toBeCloseTo(50, 5);
  // It says something, although hardly anything follows from another value near by.
  expect(client.status).toBe('Normal');
});

/** Lines from place to place. Some are level or upright. */
function stairsIn(client: SketchClient, ...places: readonly (readonly [number, number])[]): number[] {
  const ids: number[] = [];
  for (const [i, place] of places.slice(1).entries()) {
    const from = places[i] ?? place;
    const Constraints = [
      ...(from[1] === place[1] ? [bond(Kind.HORIZONTAL, [-1])] : []),
      ...(from[0] === place[0] ? [bond(Kind.VERTICAL, [-1])] : []),
      ...(i > 0 ? [bond(Kind.COINCIDENCE, [ids[i - 1], 3], [-1, 2])] : []),
    ];
    ids.push(
      client.change('createLine', { StartPnt: at(...from), EndPnt: at(...place), Constraints })[0] ?? 0,
    );
  }
  return ids;
}

type Corners = readonly (readonly [number, number])[];

/** Joined to one outline. */
function outlineIn(client: SketchClient, ...corners: Corners): number[] {
  const ids = stairsIn(client, ...corners, corners[0] ?? [0, 0]);
  client.change('addConstraint', { Type: Kind.COINCIDENCE, ...picks([ids[0], ids.at(-1)], [2, 3]) });
  return ids;
}

const channel: Corners = [
  ...([
    [20, 15],
    [120, 15],
    [120, 55],
    [117, 55],
  ] as const),
  ...([
    [117, 18],
    [23, 18],
    [23, 55],
    [20, 55],
  ] as const),
];
const cut: Corners = [
  [0, 0],
  [60, 0],
  [60, 30],
  [50, 40],
  [0, 40],
];
it.each<[string, Corners, [side: number, value: number], string]>([
  ['the thin walls of a channel', channel, [0, 80], '20,15 100,15 100,55 97,55 97,18 23,18 23,55 20,55'],
  ['the floor of a channel', channel, [1, 24], '20,15 120,15 120,39 117,39 117,18 23,18 23,55 20,55'],
  ['a cut corner', cut, [0, 48], '0,0 48,0 48,30 38,40 0,40'],
  ['a cut corner of a flatter plate', cut, [4, 28], '0,0 60,0 60,18 50,28 0,28'],
])('keeps %s as they are beside a new size', (_, corners, [side, value], expected) => {
  const client = new SketchClient();
  const ids = outlineIn(client, ...corners);
  client.dimension(ids[side], value);
  expect(ids.map(id => client.shown(id).split(' ')[0]).join(' ')).toBe(expected);
});

it('makes a side end where a wall stands that has no size yet', () => {
  const client = new SketchClient();
  const ids = outlineIn(client, [0, 0], [100, 0], [100, 20], [60, 20], [60, 60], [0, 60]);
  const [DimId] = client.dimension(ids[0]);
  client.change('editDimensionValueInSketch', { DimId, DimVal: typed(60) });
  expect(found(client, ids[0]).L).toBeCloseTo(60, 5);
  expect(found(client, ids[4]).L).toBeGreaterThan(1);
});

it('brings a channel into form that was drawn ten times too large', () => {
  const client = new SketchClient();
  const ids = outlineIn(client, ...channel.map(([x, y]) => [10 * x, 10 * y] as const));
  for (const [side, value] of [50, 40, 3].entries()) client.dimension(ids[side], value);
  client.dimension(ids[6], 3);
  client.dimension(ids[7], 40);
  client.dimension(measured([ids[0], ids[4]]), 3);
  const places = ids.map(id => client.shown(id).split(/[ ,]/).map(Number));
  const [left = 0, low = 0] = places[0] ?? [];
  expect(places.map(([x = 0, y = 0]) => [x - left, y - low].map(Math.round).join()).join(' ')).toBe(
    '0,0 50,0 50,40 47,40 47,3 3,3 3,40 0,40',
  );
});

it('keeps the sides of a parallelogram as they lean when its base grows', () => {
  const client = new SketchClient();
  const ids = outlineIn(client, [0, 0], [60, 0], [80, 30], [20, 30]);
  for (const i of [0, 1])
    client.change('addConstraint', { Type: Kind.PARALLEL, ...picks([ids[i], ids[i + 2]]) });
  client.dimension(ids[0], 100);
  expect(ids.map(id => client.shown(id).split(' ')[0]).join(' ')).toBe('0,0 100,0 120,30 20,30');
});

it('squeezes a notch between new sides no more than what is beside it, and never turns it over', () => {
  const client = new SketchClient();
  const top = [100, 70, 70, 40, 40, 0].map((x, i) => [x, [50, 50, 30, 30, 50, 50][i] ?? 0] as const);
  const ids = outlineIn(client, [0, 0], [100, 0], ...top);
  client.dimension(ids[0], 60);
  const along = [2, 4, 6].map(i => client.shown(ids[i]).split(/[ ,]/).map(Number));
  for (const [from = 0, , to = 0] of along) expect(from - to).toBeGreaterThan(8);
});

it('keeps the radii of a lever whose circles were trimmed, wherever their centres go', () => {
  const client = new SketchClient();
  const [big, small] = [
    [at(0, 0), at(20, 0)],
    [at(80, 0), at(90, 0)],
  ].map(([CenterPnt, CirclePnt]) => client.change('createCircle', { CenterPnt, CirclePnt })[0]);
  for (const y of [1, -1]) {
    const Constraints = [
      bond(Kind.POINT_ON_CURVE, [-1, 2], [big]),
      bond(Kind.POINT_ON_CURVE, [-1, 3], [small]),
    ];
    const [line] = client.change('createLine', {
      StartPnt: at(0, 20 * y),
      EndPnt: at(80, 10 * y),
      Constraints,
    });
    for (const circle of [big, small])
      client.change('addConstraint', { Type: Kind.TANGENT, ...picks([line, circle]) });
  }
  client.change('createAutoTrimCurve', { TrimCurveId: big, TrimCurvePnt: at(20, 0) });
  client.change('createAutoTrimCurve', { TrimCurveId: small, TrimCurvePnt: at(70, 0) });
  client.dimension(measured([big, small], [5, 5]), 100);
  expect([big, small].map(id => client.shown(id).split(' ').slice(0, 2).join(' '))).toEqual([
    'R20 0,0',
    'R10 100,0',
  ]);
});

it('gives the upper part of a mirrored half another height without touching its foot', () => {
  for (const half of [0, 1]) {
    const client = new SketchClient();
    const sides = stairsIn(client, [0, 0], [40, 0], [40, 20], [20, 20], [20, 50], [0, 50]);
    const ends = [
      bond(Kind.COINCIDENCE, [sides[0], 2], [-1, 2]),
      bond(Kind.COINCIDENCE, [sides[4], 3], [-1, 3]),
    ];
    const [AxisId] = client.change('createLine', {
      StartPnt: at(0, 0),
      EndPnt: at(0, 50),
      Constraints: ends,
    });
    const images = client.change('mirror2d', { EdgeIds: sides, AxisId, MirrorCopy: 1 });
    client.dimension([sides, images][half]?.[3], 40);
    expect([1, 3].map(i => client.shown(sides[i]))).toEqual(['40,0 40,20', '20,20 20,60']);
  }
});

it('leaves the end of a rib beside the finger, however far that leads aside', () => {
  const client = new SketchClient();
  const [base] = client.change('createLine', { StartPnt: at(0, 0), EndPnt: at(100, 0) });
  client.change('addConstraint', { Type: Kind.GROUND, ...picks([base]) });
  const Constraints = [bond(Kind.COINCIDENCE, [base, 4], [-1, 2]), bond(Kind.PERPENDICULAR, [base], [-1])];
  const [rib] = client.change('createLine', { StartPnt: at(50, 0), EndPnt: at(50, 30), Constraints });
  client.drag(rib, 3, [50, 30], [80, 50]);
  const [, , x = 0, y = 0] = client.shown(rib).split(/[ ,]/).map(Number);
  expect([x, y]).toEqual([expect.closeTo(50, 1), expect.closeTo(50, 0)]);
});

it('moves a short side on when the one before it grows beyond its end', () => {
  const client = new SketchClient();
  const [first, ...others] = stairsIn(client, [0, 0], [40, 0], [40, 10], [45, 10], [45, 20]);
  client.dimension(first, 60);
  expect(others.map(id => client.shown(id))).toEqual(['60,0 60,10', '60,10 65,10', '65,10 65,20']);
});

it('shortens the bottom of a T-slot without folding the sides beside it', () => {
  const client = new SketchClient();
  const [x, y] = [
    [0, 80, 80, 52, 52, 60, 60, 20, 20, 28, 28, 0, 0],
    [0, 0, 50, 50, 38, 38, 28, 28, 38, 38, 50, 50, 0],
  ];
  const ids = stairsIn(client, ...x.map((across, i) => [across, y[i] ?? 0] as const));
  client.change('addConstraint', { Type: Kind.COINCIDENCE, ...picks([ids[0], ids[11]], [2, 3]) });
  client.dimension(ids[0], 80);
  for (const [one = 0, other = 0] of [
    [2, 10],
    [1, 11],
    [3, 9],
  ])
    client.change('addConstraint', { Type: Kind.EQUAL_LENGTH, ...picks([ids[one], ids[other]]) });
  client.dimension(ids[6], 30);
  const shoulders = [4, 8].map(i => client.shown(ids[i]).split(/[ ,]/).map(Number));
  for (const [from = 0, , to = 0] of shoulders) expect(to - from).toBeGreaterThan(1);
});

it('gives a T another arm without moving its stem or its other arm', () => {
  const client = new SketchClient();
  const corners = [
    ...([
      [5, 5],
      [45, 5],
      [45, 35],
      [75, 35],
      [75, 57],
    ] as const),
    ...([
      [-25, 57],
      [-25, 35],
      [5, 35],
      [5, 5],
    ] as const),
  ];
  const ids = stairsIn(client, ...corners);
  client.change('addConstraint', { Type: Kind.COINCIDENCE, ...picks([ids[0], ids[7]], [2, 3]) });
  client.dimension(measured([ids[1], ids[3]]), 24);
  expect([0, 3, 5].map(i => client.shown(ids[i]))).toEqual(['5,5 45,5', '69,35 69,57', '-25,57 -25,35']);
});

it('gives a side the same other length whether or not its corner is rounded', () => {
  const client = new SketchClient();
  const [bottom, end, side = 0, far] = stairsIn(
    client,
    [5, 5],
    [65, 5],
    [65, 25],
    [25, 25],
    [25, 55],
    [5, 55],
  );
  const [DimId] = client.dimension(side, 40);
  const arms = { CurveId1: end, PickPnt1: at(65, 10), CurveId2: side, PickPnt2: at(40, 25) };
  client.change('createFilletCurve', { ...arms, Radius: typed(4) });
  client.change('editDimensionValueInSketch', { DimId, DimVal: typed(35) });
  expect([bottom, far].map(id => client.shown(id))).toEqual(['5,5 65,5', '30,25 30,55']);
});

it('makes two sides equal although one of them points back a little', () => {
  const client = new SketchClient();
  const [one, long, other] = stairsIn(client, [50.2, 0], [50.1, 0], [20.1, 0], [36.2, 0]);
  client.dimension(long, 30);
  client.dimension(measured([one, other], [2, 3]), 14);
  client.change('addConstraint', { Type: Kind.EQUAL_LENGTH, ...picks([one, other]) });
  expect([one, other].map(id => found(client, id).L)).toEqual(
    [8, 8].map(length => expect.closeTo(length, 5)),
  );
});

it('gives a circle the size that fits between three lines, which stay where they are', () => {
  const client = new SketchClient();
  const sides = triangleIn(client, at(0, 0), at(60, 0), at(20, 50));
  const [circle] = client.change('createCircle', { CenterPnt: at(25, 16), CirclePnt: at(37, 16) });
  for (const side of sides) client.change('addConstraint', { Type: Kind.TANGENT, ...picks([circle, side]) });
  expect(found(client, sides[0]).L).toBeGreaterThan(50);
});

/** The sides of a plate, and behind them its rounded corners. */
function plateIn(client: SketchClient): number[] {
  const sides = client.change('createRectangle', { StartPnt: at(0, 0), EndPnt: at(80, 50) }).slice(0, 4);
  const places = [at(40, 0), at(80, 25), at(40, 50), at(0, 25)];
  const fillets = sides.flatMap((CurveId1, i) => {
    const next = (i + 1) % 4;
    const arms = { CurveId1, PickPnt1: places[i], CurveId2: sides[next], PickPnt2: places[next] };
    return client.change('createFilletCurve', { ...arms, Radius: typed(8) })[0] ?? [];
  });
  return [...sides, ...fillets];
}

it("turns no corner inside out when a rounded plate is dragged to where it can't go", () => {
  const client = new SketchClient();
  const ids = plateIn(client);
  const shown = () => ids.map(id => client.shown(id));
  const before = shown();
  client.drag(ids[0], 2, [8, 0], [8, 36]);
  expect(shown()).toEqual(before);
});

it('lets a rounded plate grow with the end of a fillet, and flings no side away', () => {
  const client = new SketchClient();
  const [bottom, right, top, , corner] = plateIn(client);
  client.drag(corner, 3, [80, 8], [80, -12]);
  expect([bottom, right, top].map(id => client.shown(id))).toEqual([
    '8,-20 72,-20',
    '80,-12 80,42',
    '72,50 8,50',
  ]);
});

it('takes a hole along the side that it is sized to, however the finger sways', () => {
  const client = new SketchClient();
  const corners = { StartPnt: at(0, 0), EndPnt: at(100, 60) };
  const sides = client.change('createRectangle', corners).slice(0, 4);
  client.change('addConstraint', { Type: Kind.COINCIDENCE, ...picks([sides[0], 0], [2, 20]) });
  const [hole] = client.change('createCircle', { CenterPnt: at(20, 20), CirclePnt: at(25, 20) });
  client.dimension(measured([sides[3], hole], [0, 5]), 20);
  for (let step = 1; step <= 10; step += 1)
    client.drag(hole, 5, [20 + (step - 1) / 5, 19 + step], [20 + step / 5, 20 + step]);
  expect([...sides, hole].map(id => client.shown(id))).toEqual([
    '0,0 100,0',
    '100,0 100,60',
    '100,60 0,60',
    '0,60 0,0',
    'R5 20,30',
  ]);
});

it('cuts no corner to a size that another one rules out', () => {
  const client = new SketchClient();
  const ids = plateIn(client);
  const before = ids.map(id => client.shown(id));
  const own = client.document.state.open?.sketch.constraints.find(
    ({ type, on }) => type === Kind.RADIUS && on[0]?.id === ids[5],
  );
  client.change('delElements', { ElementIds: [own?.id] });
  client.change('addConstraint', { Type: Kind.EQUAL_RADIUS, ...picks(ids.slice(4, 6)) });
  client.dimension(ids[5], 12);
  expect([client.status, ...ids.map(id => client.shown(id))]).toEqual(['Failed', ...before]);
});

it('makes four sides parallel in pairs without laying them flat', () => {
  const client = new SketchClient();
  const corners = [at(0, 0), at(76, -2), at(103, 38), at(17, 34)];
  const sides: number[] = [];
  for (const [i, StartPnt] of corners.entries()) {
    const Constraints = [
      bond(Kind.COINCIDENCE, i > 0 ? [sides[i - 1], 3] : [0, 20], [-1, 2]),
      ...(i === 3 ? [bond(Kind.COINCIDENCE, [sides[0], 2], [-1, 3])] : []),
    ];
    const EndPnt = corners[(i + 1) % 4];
    sides.push(client.change('createLine', { StartPnt, EndPnt, Constraints })[0] ?? 0);
  }
  const [bottom, right, top, left] = sides;
  for (const pair of [picks([bottom, top]), picks([right, left])])
    client.change('addConstraint', { Type: Kind.PARALLEL, ...pair });
  client.change('addConstraint', { Type: Kind.HORIZONTAL, ...picks([bottom]) });
  expect(found(client, left).S[1]).toBeGreaterThan(25);
});

it('turns a line by the angle that is typed, and keeps its length', () => {
  const client = new SketchClient();
  const ends = [at(200, 0), at(190, 60)];
  const ids = ends.flatMap(EndPnt => client.change('createLine', { StartPnt: at(0, 0), EndPnt }));
  client.dimension(measured(ids), 150, at(100, 10));
  const [first, second] = ids.map(id => found(client, id)) as [Found, Found];
  expect(turn(first.along, second.along)).toBeCloseTo(0.5, 5);
  expect([first.L, second.L]).toEqual([200, expect.closeTo(Math.hypot(190, 60), 5)]);
});

it('asks for the value of a dimension that is measured again, and has no second one', () => {
  const client = new SketchClient();
  const [line] = client.change('createLine', { StartPnt: at(0, 0), EndPnt: at(20, 0) });
  const [first = 0] = client.dimension(line, 30);
  const [again = 0, ...others] = client.dimension(line);
  expect([client.elements.has(first), others, client.status]).toEqual([false, [], 'Normal']);
  expect(client.elements.get(again)?.DimensionData?.Value).toBe(30);
});

it('leaves the text of an angle where it stands, however far the corner of the lines goes', () => {
  const client = new SketchClient();
  const heights = [0, 80].map((height, i) => [at(0, height), at(200, height + 20 * i)]);
  const ids = heights.flatMap(([StartPnt, EndPnt]) => client.change('createLine', { StartPnt, EndPnt }));
  const [DimId = 0] = client.dimension(measured(ids), undefined, at(150, 40));
  client.change('editDimensionValueInSketch', { DimId, DimVal: typed(60) });
  const { Value, Position = [] } = client.elements.get(DimId)?.DimensionData ?? {};
  expect([Value, ...Array.from(Position, Math.round)]).toEqual([60, 150, 40, 0]);
});

it('turns a steep line until it is horizontal, and keeps its length', () => {
  const client = new SketchClient();
  const [line] = client.change('createLine', { StartPnt: at(0, 0), EndPnt: at(60, 190) });
  client.change('addConstraint', { Type: Kind.HORIZONTAL, ...picks([line]) });
  const { L, along } = found(client, line);
  expect([L, along[1]]).toEqual([expect.closeTo(Math.hypot(60, 190), 5), expect.closeTo(0, 5)]);
});

it('opens a sketch as it was closed, though what failed then could be met now', () => {
  const { document } = new SketchClient();
  const lines = [line([0, 0], [20, 0]), line([0, 10], [20, 15])];
  const sketch: SketchData = {
    frame: WORLD,
    curves: lines.map((shape, i) => ({ ...shape, id: i + 1, states: [Verdict.FAILED] })),
    constraints: [
      { id: 3, type: Kind.PARALLEL, on: [1, 2].map(id => ({ id, snap: 0 })), status: Verdict.FAILED },
    ],
  };
  expect(upToDate(document.state, document.content, sketch)).toEqual(sketch);
});
