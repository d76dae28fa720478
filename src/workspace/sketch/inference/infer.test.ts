import { Vector3 } from 'three';
import { beforeEach, expect, it } from 'vitest';
import { SketchClient, at as there } from '../../../../service/model/sketching/testClient.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { emptyWorkspace, received } from '../../model/testPart.ts';
import { GeomType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { roundThrough } from '../../scene/sketchPlane/rounds.ts';
import type { ElementParams, Triple } from '../../scene/types.ts';
import { forgetCandidates, preferCandidate } from './candidates.ts';
import { infer, type Purpose } from './infer.ts';
import { turnAbout, turnThrough } from './turns.ts';

const at = (x: number, y: number) => new Vector3(x, y, 0);
const names: Record<number, string> = {
  5: 'coincident',
  6: 'over it',
  7: 'beside it',
  8: 'on it',
  10: 'level',
  11: 'upright',
  15: 'parallel',
  16: 'perpendicular',
  17: 'tangent',
  18: 'beyond its end',
};

let ids: Record<'slope' | 'circle', number>;

/** A steep line and a circle, far from each other. A finger may miss by 5. */
beforeEach(() => {
  const { camera } = emptyWorkspace();
  camera.position.set(0, 0, 500);
  camera.up.set(0, 1, 0);
  camera.lookAt(0, 0, 0);
  camera.updateMatrixWorld();
  // Clears what the last test has touched.
  forgetCandidates();
  const client = new SketchClient();
  ModelDataParser.parseModelData(received(client.reply));
  const create = (type: string, config: object) => {
    const [id = 0] = client.change(type, config);
    ModelDataParser.parseModelData(received(client.reply));
    return id;
  };
  ids = {
    slope: create('createLine', { StartPnt: there(-300, 100), EndPnt: there(-200, 300) }),
    circle: create('createCircle', { CenterPnt: there(300, -100), CirclePnt: there(350, -100) }),
  };
});

const from = at(-50, -40);
const rim = (center: Vector3): Purpose => ({
  isRim: true,
  through: at => ({ center, radius: center.distanceTo(at) }),
});
const bow = (start: Vector3, end: Vector3, isArc = true): Purpose => ({
  isArc,
  through: at => roundThrough(start, end, at),
});
const [top, bottom] = [at(-150, 234.2), at(-150, -34.2)];

it.each<[string, Purpose, [number, number], [number, number], string[], string[]]>([
  ['far from all', {}, [60, 50], [60, 50], [], []],
  ['beside one end and over the other', {}, [-197, 103], [-200, 100], ['over it', 'beside it'], []],
  ['where a line would go on', {}, [-168, 361], [-169.2, 361.6], ['beyond its end'], []],
  [
    'a level way to there',
    { from: at(0, 360) },
    [-168, 361],
    [-170, 360],
    ['level', 'beyond its end'],
    ['level'],
  ],
  ['nearly level', { from }, [60, -37], [60, -40], ['level'], ['level']],
  ['nearly upright', { from }, [-47, 60], [-50, 60], ['upright'], ['upright']],
  ['level up to an end', { from }, [-198, -43], [-200, -40], ['level', 'over it'], ['level']],
  ['parallel', { from }, [30, 123], [31.2, 122.4], ['parallel'], ['parallel']],
  ['perpendicular', { from }, [50, -88], [49.2, -89.6], ['perpendicular'], ['perpendicular']],
  [
    'a circle that touches the line',
    rim(at(-150, 100)),
    [-150, 234],
    [-150, 234.2],
    ['tangent'],
    ['tangent'],
  ],
  ['a circle beside where the line would go on', rim(at(-100, 425)), [-133, 425], [-133, 425], [], []],
  [
    'the same circle by three points',
    bow(top, bottom, false),
    [-33, 167],
    [-33.5, 166.7],
    ['tangent'],
    ['tangent'],
  ],
  ['an arc of it away from the line', bow(top, bottom), [-33, 167], [-33, 167], [], []],
  [
    'an arc that goes on from the line',
    bow(at(-200, 300), at(-100, 300)),
    [-150, 329],
    [-150, 330.9],
    ['tangent'],
    ['tangent'],
  ],
  ['just a size', { isFree: true, from }, [60, -37], [60, -37], [], []],
  ['a short way, steeply off the line', { from }, [-43, -33], [-43, -33], [], []],
  ['a long way, a few degrees off it', { from }, [30, 108], [30, 108], [], []],
  [
    'nearly the end of a tangent',
    { from: at(300, 100) },
    [346.5, -80],
    [348.4, -87.5],
    ['tangent'],
    ['on it', 'tangent'],
  ],
])('infers %s', (_, purpose, point, moved, seen, kept) => {
  const place = infer({ at: at(...point), snap: 0 }, purpose);
  const rounded = place.at.toArray().map(value => Math.round(value * 10) / 10);
  expect(rounded.slice(0, 2)).toEqual(moved);
  expect(place.suggestions.map(({ type }) => names[type]).sort()).toEqual([...seen].sort());
  expect(place.inferred.map(({ type }) => names[type])).toEqual(kept);
});

it('takes a touched curve or point for what the new point is', () => {
  const element = sketchManager.getElementById(ids.circle) ?? undefined;
  const { OnCurve, Center } = PointOnCurveType;
  const kinds = (snap: typeof OnCurve | typeof Center, purpose?: Purpose, point = at(350, -100)) =>
    infer({ at: point, element, snap }, purpose).inferred.map(({ type }) => names[type]);
  expect(kinds(OnCurve)).toEqual(['on it']);
  expect(kinds(Center)).toEqual(['coincident']);
  expect(kinds(Center, rim(at(0, 0)))).toEqual(['on it']);
  const halfTurn = { turn: (end: Vector3) => turnAbout(at(0, 0), at(-350, 100), end) };
  expect(kinds(Center, halfTurn)).toEqual(['coincident']);
  // Where two circles cross nothing holds them together; where they touch they stay so.
  expect(kinds(OnCurve, rim(at(300, -10)))).toEqual([]);
  expect(kinds(OnCurve, rim(at(450, -100)))).toEqual(['tangent']);
  const touching = infer({ at: at(352, -99), element, snap: OnCurve }, rim(at(450, -100)));
  expect(touching.at.distanceTo(at(450, -100))).toBeCloseTo(100);
});

it.each<[string, Vector3 | undefined, [number, number], [number, number], string[]]>([
  ['over its centre', undefined, [304, -52], [300, -50], ['on it']],
  ['at the end of a level line', at(100, -130), [261, -127], [260, -130], ['on it']],
  ['where a level line touches it', at(100, -50), [292, -50.6], [300, -50], ['on it']],
  ['at the end of a tangent', at(300, 100), [349.5, -84], [348.4, -87.5], ['on it']],
  ['elsewhere', undefined, [338, -70], [339.2, -69], ['on it']],
])('puts a point onto a circle %s', (_, from, point, moved, kept) => {
  const element = sketchManager.getElementById(ids.circle) ?? undefined;
  const place = infer({ at: at(...point), element, snap: PointOnCurveType.OnCurve }, { from });
  expect(place.at.toArray().map(value => Math.round(value * 10) / 10)).toEqual([...moved, 0]);
  expect(place.inferred.map(({ type }) => names[type])).toEqual(kept);
});

it.each<[string, Vector3, Vector3, string[]]>([
  ['straight on from its end', at(-30, 40), at(-78, 4), ['tangent']],
  ['a few degrees off that', at(-30, 40), at(-75, 0), []],
  ['touching it', at(100, 0), at(-5, 60.6), ['tangent']],
  ['on the way to there', at(100, 0), at(62.5, 21.7), []],
  ['touching the half that isn’t drawn', at(100, 0), at(-5, -60.6), []],
])('binds a line to an arc %s', (_, from, to, kept) => {
  const client = new SketchClient();
  const cap = { CenterPnt: there(0, 0), StartPnt: there(30, 40), EndPnt: there(-30, 40) };
  const [id = 0] = client.change('createArc', cap);
  ModelDataParser.parseModelData(received(client.reply));
  const arc = sketchManager.getElementById(id);
  if (arc) preferCandidate(arc);
  expect(infer({ at: to, snap: 0 }, { from }).inferred.map(({ type }) => names[type])).toEqual(kept);
});

it('forgets what has been deleted', () => {
  const slope = sketchManager.getElementById(ids.slope);
  if (slope) preferCandidate(slope);
  sketchManager.removeElement(ids.slope);
  expect(infer({ at: at(-197, 103), snap: 0 }).suggestions).toEqual([]);
});

it('ends arcs at a quarter or a half turn', () => {
  const place = (turned?: { at: Vector3 }) => turned?.at.toArray().map(Math.round).slice(0, 2);
  const start = at(100, 0);
  expect(place(turnAbout(at(0, 0), start, at(1, 99)))).toEqual([0, 100]);
  expect(place(turnAbout(at(0, 0), start, at(3, -130)))).toEqual([0, -100]);
  expect(place(turnAbout(at(0, 0), start, at(-90, 2)))).toEqual([-100, 0]);
  expect(place(turnAbout(at(0, 0), start, at(60, 60)))).toBeUndefined();
  expect(place(turnThrough(at(-100, 0), start, at(2, 101)))).toEqual([0, 100]);
  expect(place(turnThrough(at(-100, 0), start, at(0, -41)))).toEqual([0, -41]);
  expect(place(turnThrough(at(-100, 0), start, at(10, 0)))).toBeUndefined();
  expect(roundThrough(at(0, 0), at(1, 1), at(2, 2))).toBeUndefined();
});

const line = (...ends: [number, number][]) => {
  const [startPoint, endPoint] = ends.map(([x, y]): Triple => [x, y, 0]);
  return { type: GeomType.LINE, startPoint, endPoint };
};
const circle = (x: number, y: number, radius: number) => {
  const centerPoint: Triple = [x, y, 0];
  return { type: GeomType.CIRCLE, centerPoint, radius };
};

it.each<[string, ElementParams, ElementParams, [number, number], [number, number], number]>([
  [
    'a circle and a line cross',
    circle(300, -100, 50),
    line([250.4, -9], [250.4, 9]),
    [253, -109],
    [250.4, -106.3],
    2,
  ],
  ['two circles touch', circle(300, -100, 50), circle(230, -100, 20), [251, -97], [250, -100], 2],
  ['two circles cross', circle(0, 0, 50), circle(60, 0, 50), [32, -41], [30, -40], 2],
  ['lines cross at 2°', line([0, 0], [300, 0]), line([0, -3.5], [200, 3.5]), [104, 1], [100, 0], 2],
  ['two lines run side by side', line([0, 0], [300, 0]), line([0, 2], [300, 2]), [104, 1], [104, 0], 1],
  ['one circle lies around another', circle(0, 0, 50), circle(0, 0, 52), [51, 0], [50, 0], 1],
])('puts a point where %s', (_, one, other, point, moved, bonds) => {
  const elements = [ids.circle, ids.slope].map(id => sketchManager.getElementById(id)) as Element[];
  for (const [i, element] of elements.entries()) element.params = i ? other : one;
  const { at: place, inferred } = infer({ at: at(...point), snap: 0, crossing: elements });
  expect(place.toArray().map(value => Math.round(value * 10) / 10 + 0)).toEqual([...moved, 0]);
  expect(inferred.map(({ id }) => id)).toEqual([ids.circle, ids.slope].slice(0, bonds));
});

it('puts a point onto a line with a slight slope just where it is level with another', () => {
  const element = sketchManager.getElementById(ids.slope) as Element;
  element.params = line([0, -50], [100, -35]);
  const place = infer({ at: at(64, -39.5), element, snap: PointOnCurveType.OnCurve }, { from });
  expect(place.at.y).toBeCloseTo(-40, 6);
  expect(place.at.x).toBeCloseTo(66.667, 3);
});
