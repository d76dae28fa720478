import { type BufferGeometry, PlaneGeometry, SphereGeometry, TorusGeometry } from 'three';
import { expect, it } from 'vitest';
import { unit } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { runOnPart } from '../part/commands.ts';
import type { PartModel } from '../part/models.ts';
import { PartDocument } from '../part/PartDocument.ts';
import { bolt } from '../samples/bolt.ts';
import { flange } from '../samples/flange.ts';
import { measurableOf } from './Measurable.ts';
import { measure } from './measure.ts';

const { PI, hypot } = Math;

function ask(document: PartDocument, Type: string, config: object, Hid = 0) {
  return runOnPart(document, [{ Type, Hid, Config: JSON.stringify(config), FeatureUUID: '' }]);
}

it('weighs a part as its formulas say', () => {
  const document = new PartDocument(flange);
  ask(document, 'suppressFeature', {}, document.idOfFeature('fillet'));
  const { Volume, Area, BaryCenter } = ask(document, 'QueryMassProperties', {
    EntityIds: [],
    InstanceIds: [],
  }).Data as Plain<'MassPropertyData'>;
  const [disc, hub, bolts, bore] = [80 ** 2 * 16, 42 ** 2 * 44, 8 * 7 ** 2 * 16, 30 ** 2 * 60];
  const volume = PI * (disc + hub - bolts - bore);
  expect((Volume ?? 0) / volume).toBeCloseTo(1, 5);
  const moment = PI * (disc * 8 + hub * 38 - bolts * 8 - bore * 30);
  expect(Array.from(BaryCenter ?? [])).toEqual(
    [0, moment / volume, 0].map(value => expect.closeTo(value, 3)),
  );
  const rings = 2 * 80 ** 2 - 2 * 30 ** 2 - 16 * 7 ** 2;
  const walls = 2 * (80 * 16 + 42 * 44 + 30 * 60 + 8 * 7 * 16);
  expect((Area ?? 0) / (PI * (rings + walls))).toBeCloseTo(1, 5);
});

type Pick = (element: Plain<'ElementData'>) => boolean;
const radiusOf = ({ A }: Plain<'ElementData'>) =>
  (A?.Curve as Plain<'AttributeArcData'>)?.R ?? (A?.Surface as Plain<'CylSurfaceData'>)?.Radius;
const circle =
  (radius: number, height: number): Pick =>
  element =>
    element.T === 20 && radiusOf(element) === radius && element.A?.Geom?.SP?.[1] === height;
const wall =
  (radius: number): Pick =>
  element =>
    element.T === 19 && radiusOf(element) === radius;
const level =
  (height: number): Pick =>
  ({ T, G, A }) =>
    T === 19 &&
    G === 50 &&
    A?.Geometry?.Box?.MinCorner?.[1] === height &&
    A.Geometry.Box.MaxCorner?.[1] === height;
const side =
  (place: number): Pick =>
  ({ T, A }) =>
    T === 19 && (A?.Surface as Plain<'PlaneSurfaceData'>)?.Norm?.[1] === 0 && place-- === 0;
const upright =
  (place: number): Pick =>
  ({ T, A }) =>
    T === 20 && A?.Geom?.L === 8 && place-- === 0;

/** A hollow or a rounding with this radius at its widest. */
const round =
  (radius: number): Pick =>
  ({ T, G, A }) =>
    T === 19 && G === 65 && Math.abs((A?.Geometry?.Box?.MaxCorner?.[0] ?? 0) - radius) < 0.01;

const near = (value: number) => expect.closeTo(value, 3);
/** The bolt's head is a hexagon, 19 across its flats and 8 high. */
const edge = 19 / Math.sqrt(3);

it.each<[string, PartModel, Pick[], Record<string, number>]>([
  ['a circle', flange, [circle(30, 60)], { Radius: 30, Diameter: 60, Perimeter: near(60 * PI), CenterY: 60 }],
  ['a wall', flange, [wall(30)], { Radius: 30, Area: near(2 * PI * 30 * 60) }],
  [
    'two circles',
    flange,
    [circle(42, 60), circle(30, 0)],
    { CenDistance: 60, MinDistance: near(hypot(12, 60)), MaxDistance: near(hypot(72, 60)), DeltaCenY: 60 },
  ],
  ['a hole and the face around it', flange, [circle(30, 60), level(60)], { CenDistance: near(30) }],
  [
    'a circle and a level below it',
    flange,
    [circle(30, 60), level(16)],
    { CenDistance: near(44), MinDistance: near(hypot(18, 44)) },
  ],
  ['two levels', flange, [level(0), level(60)], { Distance: near(60), DeltaY: near(60) }],
  ['two walls', flange, [wall(30), wall(7)], { AxisDistance: near(62), Distance: near(62 - 30 - 7) }],
  ['a side of the head', bolt, [side(0)], { Area: near(8 * edge) }],
  [
    'two sides that meet',
    bolt,
    [side(0), side(1)],
    { Distance: near(0), Angle: near(60), Areas: near(16 * edge) },
  ],
  ['two sides that face each other', bolt, [side(0), side(3)], { Distance: near(19) }],
  ['the hollow under the neck and the bore', flange, [round(48), wall(30)], { Distance: near(12) }],
  ['a side and the top', bolt, [side(0), level(8)], { Angle: near(90) }],
  [
    'a circle and a wall',
    flange,
    [circle(42, 60), wall(7)],
    { CenDistance: near(62), MinDistance: near(hypot(13, 44)), MaxDistance: near(hypot(111, 60)) },
  ],
  ['a side and an edge beside it', bolt, [side(0), upright(2)], { VerticalDistance: near(19 / 2) }],
])('measures %s in either order', (_, sample, picks, expected) => {
  const document = new PartDocument(sample);
  const elements = [...document.content.elements.values()];
  const picked = picks.map(pick => elements.find(pick)?.ID);
  const InstanceIds = picked.map(() => '');
  for (const GeomIds of [picked, picked.toReversed()]) {
    const { Status, Data } = ask(document, 'getMeasureInfo', { GeomIds, InstanceIds });
    expect([Status, GeomIds.includes(undefined)]).toEqual([0, false]);
    expect(Data).toMatchObject({ Value: expected });
  }
});

const plate = (...corners: [number, number, number][]) =>
  measurableOf({
    D: [{ T: 't', V: corners.flat(), N: corners.flatMap(() => [0, 0, 1]), I: [0, 1, 2, 0, 2, 3] }],
  });

it('finds the narrowest place between plates that lean a little toward each other', () => {
  const level = plate([-6, -5, 0], [100, -5, 0], [100, 5, 0], [-6, 5, 0]);
  const leaning = plate([-5, -50, 2.1], [25, -50, 1.5], [25, 50, 1.5], [-5, 50, 2.1]);
  expect(level && leaning && measure([level, leaning]).Distance).toBeCloseTo(1.5, 6);
});

it('measures parallel datum planes where they can be seen', () => {
  const planes = [0, 60].flatMap(
    height => measurableOf({}, { datum: { O: [5, height, 0], N: [0, 1, 0] } }) ?? [],
  );
  expect(measure(planes)).toMatchObject({ Distance: 60, Point1X: 5, Point2X: 5 });
});

it('finds the least distance to a cone, whatever its tip looks like', () => {
  const V = [0, 0, 10, 10, 0, 0, 0, 10, 0];
  const N = [0, 0, 1, ...unit([1, 0, 1]), ...unit([0, 1, 1])];
  const cone = measurableOf({ D: [{ T: 't', V, N, I: [0, 1, 2] }] });
  const point = measurableOf({ A: { Point: [10, 0, 10] } });
  expect(cone && point && measure([point, cone]).Distance).toBeCloseTo(hypot(5, 5));
});

it('follows an ellipse between its points', () => {
  const at = (turn: number) => [20 * Math.cos(turn), 10 * Math.sin(turn), 0];
  const V = Array.from({ length: 73 }, (_, i) => at((i * PI) / 36)).flat();
  const ellipse = measurableOf({ D: [{ T: 'l', V }] });
  for (let turn = 0.05; turn < 2 * PI; turn += 0.1) {
    const out = unit([Math.cos(turn), 2 * Math.sin(turn), 0]);
    const point = measurableOf({
      A: { Point: at(turn).map((value, axis) => value + 10 * (out[axis] ?? 0)) },
    });
    expect(ellipse && point && measure([ellipse, point]).Distance).toBeCloseTo(10, 3);
  }
});

const solidOf = ({ attributes, index }: BufferGeometry) => {
  const [V, N, I] = [attributes.position, attributes.normal, index].map(list =>
    Array.from(list?.array ?? []),
  );
  return measurableOf({ D: [{ T: 't', V, N, I }] });
};

it('finds the least distance between two balls', () => {
  const ball = (radius: number, x: number, y: number, z: number) =>
    solidOf(new SphereGeometry(radius, 24, 16).translate(x, y, z));
  const [one, other] = [ball(27, 0, 0, 0), ball(17, 85, 30, 50)];
  expect(one && other && measure([one, other]).Distance).toBeCloseTo(hypot(85, 30, 50) - 44, 4);
});

it('finds the least distance from a ring to a plate, though it is the same all around', () => {
  const ring = solidOf(new TorusGeometry(24.4, 8.12, 30, 60).translate(0, 0, 8.12 + 12));
  const plate = solidOf(new PlaneGeometry(200, 200));
  expect(ring && plate && measure([ring, plate]).Distance).toBeCloseTo(12, 3);
});
