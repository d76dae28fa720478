import { Vector3 } from 'three';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import '../../screen/joinRooms.ts';
import { setScene } from '../currentScene.ts';
import { ElementType } from '../enums.ts';
import { sketchManager } from '../registry/sketchManager.ts';
import { sketchMode } from '../sketchMode.ts';
import { setLayout } from '../viewportLayout.ts';
import { WorkspaceScene } from '../WorkspaceScene.ts';
import { disposeWorkspace } from '../workspaceLife.ts';
import { computCenterForThreePnts, computeAngle, computeTargetPntWithAngle } from './circles.ts';
import { fromXoy, screenPntToWorldPnt, touchOnSketch, toXoy, worldPntToScreenPnt } from './frame.ts';
import {
  computIntersectPnt,
  computIntersectPnt2,
  computTangentNearPnt,
  computTangentPnts,
  isEqualPoint,
} from './lines.ts';
import { isPntOnArc, isPntOnSketch } from './membership.ts';
import { pointPickFilter } from './pointPickFilter.ts';
import { PointOnCurveType } from './pointTypes.ts';
import { getCurAngletol, getCurDistol, getScreenTol } from './tolerances.ts';

let scene: WorkspaceScene;
const at = (x: number, y: number, z = 0) => new Vector3(x, y, z);
const rounded = (point: Vector3 | null) =>
  point === null ? null : point.toArray().map(value => Math.round(value * 1000) / 1000 + 0);

beforeEach(() => {
  setLayout({ width: 600, height: 800 });
  scene = new WorkspaceScene();
  setScene(scene);
  scene.camera.updateMatrixWorld();
  // Standing upright, its origin at (10, 0, 0): local x is -y of the world, local y is z.
  sketchManager.setMatrix([0, -1, 0, 0, 0, 1, -1, 0, 0, 10, 0, 0]);
  sketchManager.updateGeoPlane();
});
afterEach(() => {
  sketchManager.setMatrix([1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0]);
  disposeWorkspace();
});

describe('tolerances', () => {
  it.each([
    [300, 100, 1.5],
    [100, 100, 1],
    [1200, 800, 5],
  ])('of a view %d × %d are %d pixels', (width, height, tol) => {
    setLayout({ width, height });
    expect(getScreenTol()).toBe(tol);
  });

  it('shrink in the world as the user zooms in', () => {
    expect(getCurDistol()).toBeCloseTo(5);
    scene.camera.zoom = 2;
    scene.camera.updateProjectionMatrix();
    expect(getCurDistol()).toBeCloseTo(2.5);
    expect(getCurAngletol()).toBe(0.5);
    scene.camera.zoom = 0.5;
    expect(getCurAngletol()).toBeCloseTo(1.6235, 4);
  });
});

describe('the sketch plane', () => {
  it('takes points there and back, on the screen too', () => {
    const point = fromXoy(at(3, 4));
    expect(rounded(point)).toEqual([10, -3, 4]);
    expect(rounded(toXoy(point))).toEqual([3, 4, 0]);
    const screen = worldPntToScreenPnt(point);
    expect(screenPntToWorldPnt(screen).distanceTo(point)).toBeLessThan(2);
  });

  it('is not touched where the user looks at its edge', () => {
    scene.camera.position.set(10, 0, 200);
    scene.camera.lookAt(10, 0, 0);
    scene.camera.updateMatrixWorld();
    expect(touchOnSketch({ x: 200, y: 300 })).toBeNull();
    expect(rounded(screenPntToWorldPnt({ x: 200, y: 300 }))).toEqual([0, 0, 0]);
  });

  it('measures angles and finds centres in its own coordinates', () => {
    const origin = fromXoy(at(0, 0));
    const angles = [at(0, -1), at(-1, 0), at(1, 1), at(0, 0)].map(to => computeAngle(origin, fromXoy(to)));
    expect(angles.map(Math.round)).toEqual([270, 180, 45, 90]);
    expect(rounded(toXoy(computeTargetPntWithAngle(origin, 90, 5)))).toEqual([0, 5, 0]);
    const centre = (...points: [Vector3, Vector3, Vector3]) =>
      computCenterForThreePnts(...(points.map(fromXoy) as typeof points));
    expect(rounded(toXoy(centre(at(2, 0), at(0, 2), at(-2, 0))))).toEqual([0, 0, 0]);
    expect(centre(at(0, 0), at(1, 1), at(2, 2)).length()).toBe(Number.POSITIVE_INFINITY);
  });
});

it.each([
  ['crossing', [0, 0, 2, 2, 0, 2, 2, 0], [1, 1, 0]],
  ['parallel', [0, 0, 2, 2, 0, 1, 2, 3], null],
  ['first a point at the second one’s end', [1, 1, 1, 1, 0, 0, 1, 1], [1, 1, 0]],
  ['first a point at the second one’s start', [1, 1, 1, 1, 1, 1, 0, 0], null],
  ['second a point at the first one’s end', [0, 0, 1, 1, 1, 1, 1, 1], [1, 1, 0]],
] as const)('two lines meet: %s', (_, [a, b, c, d, e, f, g, h], expected) => {
  expect(rounded(computIntersectPnt(at(a, b), at(c, d), at(e, f), at(g, h)))).toEqual(expected);
});

it('meets a segment only between its ends', () => {
  expect(rounded(computIntersectPnt2(at(0, 0), at(1, 0), at(2, -1), at(2, 1)))).toEqual([2, 0, 0]);
  expect(computIntersectPnt2(at(0, 0), at(1, 0), at(3, 1), at(3, 2))).toBeNull();
  expect(isEqualPoint(at(0, 0), at(0.00001, 0))).toBe(false);
});

it('finds tangents from outside a circle, one on it, none inside', () => {
  const touches = (x: number) => computTangentPnts(at(x, 0), at(0, 0), 1).map(rounded);
  expect(touches(2)).toEqual([
    [0.5, -0.866, 0],
    [0.5, 0.866, 0],
  ]);
  expect(touches(1)).toEqual([[1, 0, 0]]);
  expect(touches(0.5)).toEqual([]);

  const near = (x: number, y: number, from: number) =>
    rounded(computTangentNearPnt(at(from, 0), at(0, 0), 100, at(x, y)));
  expect(near(100, 150, 200)).toEqual([60.048, 80.801, 0]);
  expect(near(130, 50, 100)).toEqual([100, 50, 0]);
  expect(near(30, 5, 20)).toBeNull();
});

it('knows an arc by the side of its chord that its middle is on', () => {
  const arc = { params: { startPoint: [1, 0, 0], middlePoint: [0, 1, 0], endPoint: [-1, 0, 0] } as const };
  const found = [at(0, -1), at(0.6, 0.8), at(1, 0)].map(point => isPntOnArc(point, arc));
  expect(found).toEqual([false, true, true]);
});

it('asks a point for its own place and other elements for the picked one', () => {
  const [on, off] = [fromXoy(at(5, 5)), fromXoy(at(5, 5, 3))];
  const isOn = (type: ElementType, point?: Vector3) =>
    isPntOnSketch({ type, params: {}, point: point?.toArray() } as never, off);
  expect([isOn(ElementType.VERTEX, on), isOn(ElementType.CURVE), isOn(ElementType.DIMENSION)]).toEqual([
    true,
    false,
    false,
  ]);
});

it('lets a sketch tap pick marked points only', () => {
  const { OnCurve, Middle, EllipseSplitPoint2 } = PointOnCurveType;
  const passes = (pntType?: PointOnCurveType, type: ElementType = ElementType.POINTONCURVE) =>
    pointPickFilter.filter({ type, pntType });
  expect(passes(OnCurve)).toBe(true);
  sketchMode.enter();
  expect([OnCurve, Middle, EllipseSplitPoint2].map(type => passes(type))).toEqual([false, true, false]);
  expect(passes(undefined, ElementType.CURVE)).toBe(true);
  disposeWorkspace();
  expect(passes(OnCurve)).toBe(true);
});
