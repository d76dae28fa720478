import { expect, it } from 'vitest';
import type { Vec2 } from '../geometry/flat.ts';
import { type Mesh, triangles } from '../geometry/mesh.ts';
import { dot, frameOf, minus, pointAt, pointsOf, print, type Vec3 } from '../geometry/vector.ts';
import { massesOf } from '../measuring/mass.ts';
import type { Plain } from '../messages/records.ts';
import { runOnPart } from '../part/commands.ts';
import type { PartModel } from '../part/models.ts';
import { PartDocument } from '../part/PartDocument.ts';
import { bolt } from '../samples/bolt.ts';
import { fixture } from '../samples/fixture.ts';
import { flange } from '../samples/flange.ts';
import { housing } from '../samples/housing.ts';
import { legend } from '../samples/legend.ts';
import { circle, type Outline, polygon, rectangle } from '../sweeping/outline.ts';
import { wall } from '../sweeping/section.ts';

it('moves the top of a bolt, moves it anew from where it was, and refuses what turns walls inside out', () => {
  const document = new PartDocument(bolt);
  const run = (Type: string, config?: object, Hid = 0) =>
    runOnPart(document, [{ Type, Hid, Config: config ? JSON.stringify(config) : null, FeatureUUID: '' }]);
  const volume = () => {
    const { Data } = run('QueryMassProperties', { EntityIds: [], InstanceIds: [] });
    return (Data as Plain<'MassPropertyData'>).Volume ?? 0;
  };
  const highest = (pieces: readonly { readonly V?: ArrayLike<number> | undefined }[] = []) =>
    Math.max(...pieces.flatMap(({ V = [] }) => pointsOf(V).map(([, y]) => y)));
  const top = [...document.content.elements.values()].find(
    ({ A }) => A?.Geometry?.Box?.MinCorner?.[1] === 8,
  )?.ID;
  const up = (way: number) => ({ MoveFaces: [top], TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, way, 0] });

  const before = volume();
  const hexagon = (Math.sqrt(3) / 2) * 19 ** 2;
  expect(run('createMoveFace', up(2)).CurrentFeature?.[0]).toMatchObject({
    Type: 'MoveFace',
    Name: '移动面1',
  });
  expect(volume() - before).toBeCloseTo(2 * hexagon, 3);

  const feature = document.state.features.at(-1)?.id ?? 0;
  const opened = run('initMoveFace', undefined, feature).Data as Plain<'InitCmdData'>;
  expect(opened.ParamData).toEqual(up(2));
  expect(highest(opened.InitData?.RedoData?.AddElements?.flatMap(({ D = [] }) => D))).toBe(8);
  const preview = run('previewMoveFace', up(5), feature).Data as Plain<'SerializePreviewData'>;
  expect(highest(preview.PreviewData?.[0]?.D)).toBe(13);
  expect(run('previewMoveFace', up(-9), feature)).toMatchObject({
    Status: 1,
    Error: { Description: /相交/ },
  });

  run('editMoveFace', up(5), feature);
  expect(volume() - before).toBeCloseTo(5 * hexagon, 3);
  // Whoever edits the feature has to hear that it is another one, and in the end that it has gone.
  expect(run('undo').CurrentFeature).toMatchObject([{ ID: feature }]);
  expect(volume() - before).toBeCloseTo(2 * hexagon, 3);
  expect(run('undo').CurrentFeature).toMatchObject([{ ID: feature }]);
  expect(run('editMoveFace', up(5), feature).Error?.Description).toBe('特征不存在');
});

it('takes roundings along with the face between them', () => {
  const document = new PartDocument(flange);
  const run = (Type: string, config: object) =>
    runOnPart(document, [{ Type, Hid: 0, Config: JSON.stringify(config), FeatureUUID: '' }]).Data;
  const volume = () =>
    (run('QueryMassProperties', { EntityIds: [], InstanceIds: [] }) as Plain<'MassPropertyData'>).Volume ?? 0;
  const top = [...document.content.elements.values()].find(
    ({ A }) => A?.Geometry?.Box?.MinCorner?.[1] === 16 && A.Geometry.Box.MaxCorner?.[1] === 16,
  )?.ID;
  const before = volume();
  run('createMoveFace', { MoveFaces: [top], TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 5, 0] });
  const ring = Math.PI * (80 ** 2 - 42 ** 2 - 8 * 7 ** 2);
  expect((volume() - before) / (5 * ring)).toBeCloseTo(1, 3);
});

/** An outline pulled 30 up. */
const bar = (...outline: Outline): PartModel => ({
  features: [{ key: 'bar', type: 'Extrude', name: '条' }],
  build: part =>
    part.solid('bar', { name: '条' }, solid => {
      solid.band(outline, wall(0, 30));
      solid.cap({ z: 0, up: false }, outline);
      solid.cap({ z: 30, up: true }, outline);
    }),
});
/** Its back is 36 wide, between bevels. */
const bevelled = bar(...polygon([0, 0], [40, 0], [40, 8], [38, 10], [2, 10], [0, 8]));
/** At its right it leans to the left by 4 in 10, and a rounding leads from there to the back, a little late if it is inexact. */
const leaning = (inexactness = 0) => {
  const [lean, radius] = [Math.atan2(4, 10), 2];
  const x = 40 - (0.4 * (10 - radius) + radius / Math.cos(lean));
  const from = lean + inexactness;
  const start: Vec2 = [x + radius * Math.cos(from), 10 - radius + radius * Math.sin(from)];
  return bar(
    { kind: 'line', from: [0, 0], to: [40, 0] },
    { kind: 'line', from: [40, 0], to: start },
    { kind: 'arc', center: [x, 10 - radius], radius, from, sweep: Math.PI / 2 - from },
    { kind: 'line', from: [x, 10], to: [0, 10] },
    { kind: 'line', from: [0, 10], to: [0, 0] },
  );
};
/** A rounding leads from its back down to a step, where it ends in a corner. */
const stepped = (height: number, radius = 20) => {
  const angle = Math.asin((5 + radius - height) / radius);
  const corner: Vec2 = [30 + radius * Math.cos(angle), 5];
  return bar(
    { kind: 'line', from: [30, height], to: [0, height] },
    { kind: 'line', from: [0, height], to: [0, 0] },
    { kind: 'line', from: [0, 0], to: [60, 0] },
    { kind: 'line', from: [60, 0], to: [60, 5] },
    { kind: 'line', from: [60, 5], to: corner },
    { kind: 'arc', center: [30, height - radius], radius, from: angle, sweep: Math.PI / 2 - angle },
  );
};
/** Its back leads by a small rounding into a round seat. */
const seated = (height: number) => {
  const [radius, seat] = [3, 12];
  const angle = Math.asin((height - radius - 20) / (seat + radius));
  const x = 40 - (seat + radius) * Math.cos(angle);
  return bar(
    { kind: 'line', from: [x, height], to: [0, height] },
    { kind: 'line', from: [0, height], to: [0, 0] },
    { kind: 'line', from: [0, 0], to: [60, 0] },
    { kind: 'line', from: [60, 0], to: [60, 8] },
    { kind: 'line', from: [60, 8], to: [40, 8] },
    { kind: 'arc', center: [40, 20], radius: seat, from: 1.5 * Math.PI, sweep: -(Math.PI / 2 + angle) },
    { kind: 'arc', center: [x, height - radius], radius, from: -angle, sweep: Math.PI / 2 + angle },
  );
};
/** A sheet bent to a quarter of a ring, with one round end. */
const bent = bar(
  { kind: 'line', from: [47, 0], to: [50, 0] },
  { kind: 'arc', center: [0, 0], radius: 50, from: 0, sweep: Math.PI / 2 },
  { kind: 'arc', center: [0, 48.5], radius: 1.5, from: Math.PI / 2, sweep: Math.PI },
  { kind: 'arc', center: [0, 0], radius: 47, from: Math.PI / 2, sweep: -Math.PI / 2 },
);
/** A hole leaves 2 of the wall in front of it. */
const drilled: PartModel = {
  features: [{ key: 'bar', type: 'Extrude', name: '条' }],
  build: part =>
    part.solid('bar', { name: '条' }, solid => {
      const [outline, hole] = [rectangle(0, 0, 40, 12), circle(0, 0, 4)];
      solid.band(outline, wall(0, 30));
      solid.band(hole, wall(0, 30, -1));
      solid.cap({ z: 0, up: false }, outline, [{ outline: hole }]);
      solid.cap({ z: 30, up: true }, outline, [{ outline: hole }]);
    }),
};
/** A closed box with a pin on its floor that ends 16 below the lid, or 8 below another pin that hangs from there. */
const box = (isHanging = false): PartModel => ({
  features: [{ key: 'box', type: 'Extrude', name: '盒' }],
  build: part =>
    part.solid('box', { name: '盒' }, solid => {
      const [outer, inner, pin] = [rectangle(0, 0, 60, 50), rectangle(0, 0, 52, 42), circle(0, 0, 5)];
      solid.band(outer, wall(0, 40));
      solid.cap({ z: 0, up: false }, outer);
      solid.cap({ z: 40, up: true }, outer);
      solid.band(inner, wall(4, 36, -1));
      solid.cap({ z: 4, up: true }, inner, [{ outline: pin }]);
      solid.cap({ z: 36, up: false }, inner, isHanging ? [{ outline: pin }] : []);
      solid.band(pin, wall(4, 20));
      solid.cap({ z: 20, up: true }, pin);
      if (!isHanging) return;
      solid.band(pin, wall(28, 36));
      solid.cap({ z: 28, up: false }, pin);
    }),
});
const back = (document: PartDocument) => faceAt('bar', (_, { Norm }) => Norm?.[2] === -1)(document);

type Element = Plain<'ElementData'>;
type Surface = Plain<'PlaneSurfaceData'> & Plain<'CylSurfaceData'>;

const faceAt =
  (body: string, where: (face: Element, surface: Surface) => boolean) =>
  (document: PartDocument): number => {
    const { entities, elements } = document.content;
    const faces = entities.get(document.idOf(body))?.TopoData?.Faces ?? [];
    const found = faces.find(({ ID = 0 }) => {
      const face = elements.get(ID);
      return face && where(face, (face.A?.Surface ?? {}) as Surface);
    });
    return found?.ID ?? 0;
  };
const level = (body: string, height: number) =>
  faceAt(
    body,
    ({ A }) => A?.Geometry?.Box?.MinCorner?.[1] === height && A.Geometry.Box.MaxCorner?.[1] === height,
  );
/** The straight side of a vent, between its round ends. */
const slot = faceAt('shell', ({ A }, { Norm }) => {
  const { MinCorner = [], MaxCorner = [] } = A?.Geometry?.Box ?? {};
  return Norm?.[0] === 1 && MinCorner[1] === 0 && Math.abs((MaxCorner[2] ?? 0) - (MinCorner[2] ?? 0)) < 10;
});
/** Where the rounding of the upper rim goes around. */
const corner = faceAt('plate', ({ G }) => G === 65);
const cone = (body: string) => faceAt(body, ({ G }) => G === 63);
const round = (body: string, radius: number) => faceAt(body, (_, { Radius }) => Radius === radius);

it('moves a face with what continues it in the same plane, as two bodies that were joined have it', () => {
  const halves = [0, 20].map(x => polygon([x, 0], [x + 20, 0], [x + 20, 10], [x, 10]));
  const document = new PartDocument({
    features: [{ key: 'bar', type: 'Extrude', name: '条' }],
    build: part =>
      part.solid('bar', { name: '条' }, solid => {
        solid.band(polygon([0, 0], [20, 0], [40, 0], [40, 10], [20, 10], [0, 10]), wall(0, 30));
        for (const half of halves) {
          solid.cap({ z: 0, up: false }, half);
          solid.cap({ z: 30, up: true }, half);
        }
      }),
  });
  const MoveFaces = [level('bar', 30)(document)];
  const Config = JSON.stringify({ MoveFaces, TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 2, 0] });
  runOnPart(document, [{ Type: 'createMoveFace', Hid: 0, Config, FeatureUUID: '' }]);
  expect(volumeOf(document)).toBeCloseTo(40 * 10 * 32, 6);
});

it('gives a rim its true length when the end of a rod leans', () => {
  const rim = circle(0, 0, 12);
  const document = new PartDocument({
    features: [{ key: 'rod', type: 'Extrude', name: '杆' }],
    build: part =>
      part.solid('rod', { name: '杆' }, solid => {
        solid.band(rim, wall(0, 30));
        solid.cap({ z: 0, up: false }, rim);
        solid.cap({ z: 30, up: true }, rim);
      }),
  });
  const TransformMatrix = [1, 0, 0, 0, 0.8, 0.6, 0, -0.6, 0.8, 0, 6, -18];
  const Config = JSON.stringify({ MoveFaces: [level('rod', 30)(document)], TransformMatrix });
  runOnPart(document, [{ Type: 'createMoveFace', Hid: 0, Config, FeatureUUID: '' }]);
  const lengths = [...document.content.elements.values()].map(({ A }) => A?.Geom?.L ?? 0);
  // An ellipse with half-axes of 15 and 12.
  expect(Math.max(...lengths)).toBeCloseTo(85.085, 4);
});

it('is measured where it is drawn, though finer chords would touch the bosses beside it', () => {
  const document = new PartDocument(housing);
  const walls = [46, -46].map(place =>
    faceAt('shell', ({ A }) => {
      const { MinCorner, MaxCorner } = A?.Geometry?.Box ?? {};
      return MinCorner?.[2] === place && MaxCorner?.[2] === place;
    })(document),
  );
  const ask = (Type: string, config: object) =>
    runOnPart(document, [{ Type, Hid: 0, Config: JSON.stringify(config), FeatureUUID: '' }]);
  const before = volumeOf(document);
  ask('createMoveFace', {
    MoveFaces: walls.slice(0, 1),
    TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, -3],
  });
  const { Data } = ask('getMeasureInfo', { GeomIds: walls });
  expect(Data).toMatchObject({ Value: { Distance: expect.closeTo(89) } });
  expect(volumeOf(document) - before).toBeCloseTo(3 * 82 * 76, 1);
});

/** The walls of the first slot in the board of the legend. */
const slotWalls = (document: PartDocument, ...middles: readonly Vec2[]) =>
  middles.map(middle =>
    faceAt('board', ({ A }) => {
      const { MinCorner = [], MaxCorner = [] } = A?.Geometry?.Box ?? {};
      return middle.every((value, axis) => (MinCorner[axis] ?? 0) + (MaxCorner[axis] ?? 0) === 2 * value);
    })(document),
  );
const [left, right, low, high]: readonly [Vec2, Vec2, Vec2, Vec2] = [
  [-109, 415],
  [-83, 415],
  [-96, 410],
  [-96, 420],
];
const board = faceAt('board', (_, { Norm }) => Norm?.[2] === 1);

it.each<[string, (document: PartDocument) => number[], Vec3, Plain<'DimensionDataMessage'>, number]>([
  [
    'is measured anew if one of its ends moves',
    document => slotWalls(document, left),
    [-5, 0, 0],
    { Value: 31, Position: [-98.5, 429, 0] },
    1,
  ],
  [
    'goes along if both do',
    document => slotWalls(document, left, right, low, high),
    [5, 1, 0],
    { Value: 26, Position: [-91, 430, 0] },
    1,
  ],
  [
    'goes along with all others',
    document => [board(document)],
    [0, 0, 3],
    { Value: 26, Position: [-96, 429, 3] },
    42,
  ],
])('a dimension %s', (_, pick, way, expected, count) => {
  const document = new PartDocument(legend);
  const shown = () =>
    [...document.content.elements.values()].flatMap(({ DimensionData }) => DimensionData ?? []);
  const before = shown();
  const Config = JSON.stringify({
    MoveFaces: pick(document),
    TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, ...way],
  });
  runOnPart(document, [{ Type: 'createMoveFace', Hid: 0, Config, FeatureUUID: '' }]);
  expect(shown()[0]).toMatchObject(expected);
  expect(shown().filter(dimension => !before.includes(dimension))).toHaveLength(count);
});

const slope = Math.PI / 180;

it.each<[string, (document: PartDocument) => number[], number[]]>([
  [
    'rises while a wall goes aside',
    document => [board(document), ...slotWalls(document, left)],
    [1, 0, 0, 0, 1, 0, 0, 0, 1, -5, 0, 3],
  ],
  [
    'leans',
    document => [board(document)],
    [1, 0, 0, 0, Math.cos(slope), Math.sin(slope), 0, -Math.sin(slope), Math.cos(slope), 0, 0, 0],
  ],
])('dimensions lie flat on a face that %s, and keep their variables', (_, pick, TransformMatrix) => {
  const document = new PartDocument(legend);
  const Config = JSON.stringify({ MoveFaces: pick(document), TransformMatrix });
  runOnPart(document, [{ Type: 'createMoveFace', Hid: 0, Config, FeatureUUID: '' }]);
  const dimensions = [...document.content.elements.values()].flatMap(({ DimensionData }) =>
    DimensionData?.Value ? DimensionData : [],
  );
  expect(dimensions.filter(({ DimVariable }) => DimVariable)).toHaveLength(1);
  for (const { RefPlane = [], GeomPnts = [], Position = [], CenterPnt = [], Direction } of dimensions) {
    const { z, origin } = frameOf(RefPlane);
    expect(z).toEqual(TransformMatrix.slice(6, 9));
    for (const point of [GeomPnts, Position, CenterPnt].flatMap(pointsOf))
      expect(dot(minus(point, origin), z)).toBeCloseTo(0, 6);
    if (Direction) expect(dot(pointAt(Direction, 0), z)).toBeCloseTo(0, 6);
  }
});

/** Where the planes are that stay, and how wide the walls. */
function surfaces(document: PartDocument, without: readonly number[]): Record<number, readonly number[]> {
  const known = [...document.content.elements].flatMap(([id, { A, D }]) => {
    const { Norm, Radius } = (A?.Surface ?? {}) as Surface;
    if (without.includes(id) || (!Norm && !Radius)) return [];
    const normal = pointAt(Norm ?? [], 0);
    const heights = pointsOf(D?.[0]?.V ?? []).map(point => dot(point, normal));
    const values = [...normal, Math.min(...heights), Math.max(...heights), Radius ?? 0];
    return [[id, values.map(value => Math.round(value * 1e6) / 1e6 + 0)] as const];
  });
  return Object.fromEntries(known);
}

const volumeOf = (document: PartDocument) =>
  massesOf(document.twice, [], true).reduce((sum, { volume }) => sum + volume, 0);

/** Sides of triangles that no other triangle shares. */
function gaps({ content: { entities, elements } }: PartDocument): number {
  const sides = new Map<string, number>();
  for (const { TopoData } of entities.values())
    for (const { ID = 0 } of TopoData?.Faces ?? [])
      for (const triangle of triangles(elements.get(ID)?.D?.[0] as Mesh)) {
        const corners = triangle.map(print);
        for (const [i, from] of corners.entries()) {
          const side = [from, corners[(i + 1) % 3]].sort().join('/');
          sides.set(side, (sides.get(side) ?? 0) + 1);
        }
      }
  return [...sides.values()].filter(count => count % 2 === 1).length;
}

const { PI } = Math;
const frustum = (from: number, to: number, height: number) =>
  (PI / 3) * height * (from ** 2 + from * to + to ** 2);
const widerBy = (way: number) => 30 * (36 * way - way ** 2);
const washer = PI * (16 ** 2 - 9 ** 2);

it.each<[string, PartModel, (document: PartDocument) => number | number[], Vec3, number | RegExp]>([
  ['makes a washer thicker', fixture, level('washer', 17), [0, 2, 0], 2 * washer],
  ['makes it thinner from below', fixture, level('washer', 14), [0, 1, 0], -washer],
  ['makes a shaft longer', fixture, level('stud', -10), [0, -30, 0], 30 * PI * 8 ** 2],
  ['lets a chamfer go on', fixture, level('stud', 62), [0, 3, 0], frustum(6, 3, 3)],
  [
    'takes it along if it was picked too',
    fixture,
    document => [level('stud', 62)(document), cone('stud')(document)],
    [0, 10, 0],
    10 * PI * 8 ** 2,
  ],
  ['lets bevels go on', bevelled, back, [0, 0, -2], widerBy(2)],
  ['lets them end earlier', bevelled, back, [0, 0, 1], widerBy(-1)],
  [
    'takes a rounding along a leaning wall',
    leaning(),
    back,
    [0, 0, -2],
    30 * (2 * 40 - 0.2 * (12 ** 2 - 10 ** 2)),
  ],
  [
    'takes one along that is as inexact as files have them',
    leaning(1e-4),
    back,
    [0, 0, -2],
    30 * (2 * 40 - 0.2 * (12 ** 2 - 10 ** 2)),
  ],
  [
    'takes one along by twice its radius',
    leaning(),
    back,
    [0, 0, -4],
    30 * (4 * 40 - 0.2 * (14 ** 2 - 10 ** 2)),
  ],
  [
    'lets a rounding go on down to a step',
    stepped(10),
    back,
    [0, 0, -2],
    volumeOf(new PartDocument(stepped(12))) - volumeOf(new PartDocument(stepped(10))),
  ],
  [
    'lets a rounding roll along a seat, which stays',
    seated(24),
    back,
    [0, 0, -1],
    volumeOf(new PartDocument(seated(25))) - volumeOf(new PartDocument(seated(24))),
  ],
  [
    'widens one of many slots in a line',
    legend,
    document => slotWalls(document, low),
    [0, -2, 0],
    -2 * 26 * 6,
  ],
  ['counts only the way out of a plane', bevelled, back, [3, 5, -2], widerBy(2)],
  ['moves a hole as it is', flange, round('disc', 7), [0.5, 0, 0.5], 0],
  ['refuses what changes nothing', bevelled, back, [3, 5, 0], /没有变化/],
  ['refuses to turn bevels over', bevelled, back, [0, 0, 3], /相交/],
  ['refuses to leave nothing of them', bevelled, back, [0, 0, 2], /相交/],
  ['refuses to go through the other end', fixture, level('washer', 17), [0, -4, 0], /相交/],
  ['lets a pin grow', box(), level('box', 20), [0, 15, 0], 15 * PI * 5 ** 2],
  ['refuses to push it through the lid', box(), level('box', 20), [0, 30, 0], /相交/],
  ['refuses to leave a wall of no thickness', fixture, level('washer', 17), [0, -3, 0], /相交/],
  ['refuses to close a gap exactly', box(), level('box', 20), [0, 16, 0], /相交/],
  ['refuses to push a pin past the end of the next one', box(true), level('box', 20), [0, 12, 0], /相交/],
  ['refuses to leave a hole without a wall in front of it', drilled, back, [0, 0, 2], /相交/],
  ['refuses to move a hole into another', flange, round('disc', 7), [-30, 0, -30], /相交/],
  ['refuses to tear a slot apart', housing, slot, [1, 0, 0], /相邻的曲面/],
  ['refuses to pull a corner out of a rounding', fixture, corner, [0, 0, 2], /相邻的曲面/],
  ['refuses to let a round end run along its sheet', bent, round('bar', 50), [0.1, 0, -0.1], /相邻的曲面/],
  [
    'refuses to stretch a rounding until it looks straight',
    stepped(5.2, 100),
    back,
    [0, 0, -4],
    /相邻的曲面/,
  ],
])('%s', (_, sample, pick, way, expected) => {
  const document = new PartDocument(sample);
  const faces = [pick(document)].flat();
  const before = { volume: volumeOf(document), surfaces: surfaces(document, faces) };
  const Config = JSON.stringify({ MoveFaces: faces, TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, ...way] });
  const { Error: refusal } = runOnPart(document, [
    { Type: 'createMoveFace', Hid: 0, Config, FeatureUUID: '' },
  ]);
  if (typeof expected !== 'number') expect(refusal?.Description).toMatch(expected);
  else
    expect([refusal, volumeOf(document) - before.volume, gaps(document)]).toEqual([
      undefined,
      expect.closeTo(expected, 2),
      0,
    ]);
  expect(surfaces(document, faces)).toEqual(before.surfaces);
});
