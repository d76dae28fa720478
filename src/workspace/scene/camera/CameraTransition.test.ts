import { Box3, Matrix4, Mesh, SphereGeometry, Vector3 } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setScene } from '../currentScene.ts';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';
import { setLayout } from '../viewportLayout.ts';
import { WorkspaceScene } from '../WorkspaceScene.ts';
import { tweens } from './tweens.ts';

let scene: WorkspaceScene;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['performance'] });
  scene = new WorkspaceScene();
  setScene(scene);
  setLayout({ width: 1000, height: 1000 });
});

afterEach(() => {
  vi.useRealTimers();
  scene.dispose();
  setScene(undefined);
});

/** Plays a move up to the given moments. */
function play(...times: number[]): void {
  const start = performance.now();
  for (const time of times) {
    tweens.update(start + time);
    scene.cameraControl.update();
  }
}
const finish = () => play(0, 1100);

const near = (point: Vector3, ...expected: number[]) =>
  expect(point.distanceTo(new Vector3(...expected))).toBeLessThan(1e-3);

test('fitting a box keeps the direction of view and fills three quarters', () => {
  const box = new Box3(new Vector3(0, -10, -10), new Vector3(20, 10, 10));
  const up = scene.camera.up.clone();
  scene.cameraTransition.zoomToFit(box);
  play(0, 10);
  expect(scene.cameraControl.enabled).toBe(false);
  finish();
  expect(scene.cameraControl.enabled).toBe(true);
  near(scene.cameraControl.target, 10, 0, 0);
  near(scene.camera.position, 135, 152, 207);
  near(scene.camera.up, up.x, up.y, up.z);

  const corners = [0, 1, 2, 3, 4, 5, 6, 7].map(i =>
    new Vector3(i & 1 ? 0 : 20, i & 2 ? -10 : 10, i & 4 ? -10 : 10).project(scene.camera),
  );
  const reach = (axis: 'x' | 'y') => Math.max(...corners.map(corner => Math.abs(corner[axis])));
  expect(Math.max(reach('x'), reach('y'))).toBeCloseTo(0.75);
});

test('what a move fits also fits a view that gets its size meanwhile', () => {
  const wide = new Box3(new Vector3(-50, 0, -50), new Vector3(50, 1, 50));
  const { cameraTransition, camera } = scene;
  setLayout({ width: 300, height: 1000 });
  cameraTransition.zoomToFit(wide);
  play(0, 10);
  setLayout({ width: 600, height: 1000 });
  finish();
  expect(camera.zoom).toBeCloseTo(cameraTransition.calcScaleBoxWithCanvas(wide));
});

test('a move lets nobody touch the camera whom another still keeps from it', () => {
  const { cameraControl, cameraTransition } = scene;
  const letGo = cameraControl.hold();
  cameraTransition.zoomToFit(new Box3(new Vector3(), new Vector3(9, 9, 9)));
  finish();
  expect(cameraControl.enabled).toBe(false);
  cameraControl.enabled = true;
  expect(cameraControl.enabled).toBe(false);
  letGo();
  expect(cameraControl.enabled).toBe(true);
});

test('a point has no zoom that fits it: the present one stays', () => {
  const point = new Vector3(3, 4, 5);
  scene.cameraTransition.zoomToFit(new Box3(point, point.clone()));
  finish();
  expect(scene.camera.zoom).toBe(1);
  near(scene.cameraControl.target, 3, 4, 5);
});

test('a box without end, or a point without a place, leaves the camera where it is', () => {
  const before = scene.camera.clone();
  scene.cameraTransition.zoomToFit(new Box3(new Vector3(), new Vector3(Number.POSITIVE_INFINITY, 1, 1)));
  scene.cameraTransition.cameraAnimation(undefined, undefined, new Vector3(Number.NaN, 0, 1));
  finish();
  near(scene.camera.position, ...before.position.toArray());
  near(scene.camera.up, ...before.up.toArray());
  expect(scene.camera.zoom).toBe(before.zoom);
});

test('half the time covers half the way', () => {
  scene.cameraTransition.cameraAnimation(new Vector3(100, 0, 0));
  play(0, 500);
  expect(scene.cameraControl.target.x).toBeCloseTo(50, 0);
});

const [front, back, top, bottom] = [
  [0, 0, 1],
  [0, 0, -1],
  [0, 1, 0],
  [0, -1, 0],
] as const;
test.each([
  ['front to the back', front, back],
  ['top to the bottom', top, bottom],
  ['bottom to the top', bottom, top],
  ['back to the top', back, top],
] as const)('from the %s the camera goes round the model, which stays upright', (_, from, to) => {
  const distance = scene.camera.position.length();
  scene.viewCube.setViewDirection(from);
  finish();
  const last = scene.camera.quaternion.clone();
  scene.viewCube.setViewDirection(to);
  for (let time = 0; time <= 1000; time += 50) {
    play(time);
    const { position, up, quaternion } = scene.camera;
    expect(position.length()).toBeCloseTo(distance);
    expect(up.y).toBeGreaterThan(-1e-6);
    expect(quaternion.angleTo(last)).toBeLessThan(0.6);
    last.copy(quaternion);
  }
  near(scene.camera.position, ...new Vector3(...to).setLength(distance).toArray());
});

test('a model that stands on its head turns upright before the eyes of the user', () => {
  const { camera, cameraTransition, viewCube } = scene;
  viewCube.setViewDirection(front);
  cameraTransition.arrive();
  cameraTransition.jump(undefined, undefined, new Vector3(0, -1, 0));
  const place = camera.position.toArray();
  viewCube.setViewDirection(front);
  play(0, 500);
  near(camera.position, ...place);
  expect(Math.abs(camera.up.x)).toBeCloseTo(1);
  finish();
  near(camera.up, 0, 1, 0);
});

test.each([
  { view: 'top', direction: [0, 1, 0], up: [0, 0, -1] },
  { view: 'bottom', direction: [0, -1, 0], up: [0, 0, 1] },
  { view: 'isometric', direction: [1, 1, 1], up: [-0.4082, 0.8165, -0.4082] },
] as const)('the $view view looks at the middle of the scene', ({ direction, up }) => {
  const distance = scene.camera.position.length();
  scene.viewCube.setViewDirection(direction);
  finish();
  near(scene.cameraControl.target, 0, 0, 0);
  near(scene.camera.position, ...new Vector3(...direction).setLength(distance).toArray());
  near(scene.camera.up, ...up);
});

test('a camera on the origin still finds a distance for the next view', () => {
  scene.camera.position.set(0, 0, 0);
  scene.cameraControl.target.set(100, 0, 0);
  scene.viewCube.setViewDirection([0, 0, 1]);
  finish();
  near(scene.camera.position, 0, 0, 100);
});

test('a matrix gives the whole orientation', () => {
  const distance = scene.camera.position.length();
  scene.cameraTransition.orient(new Matrix4());
  finish();
  near(scene.camera.position, 0, 0, distance);
  near(scene.camera.up, 0, 1, 0);
});

test('a face that looks away is seen from the side of the camera', () => {
  const distance = scene.camera.position.length();
  scene.cameraTransition.normalTo({
    surfaceNorm: [0, 0, -1],
    geometry: { box: { MinCorner: [0, 0, 5], MaxCorner: [40, 20, 5] } },
  });
  finish();
  near(scene.camera.position, 20, 10, 5 + distance);
  near(scene.camera.up, 0, 1, 0);
});

test('what a box is drawn around, or what is looked at, fills three quarters', () => {
  const { cameraTransition, cameraControl, camera, dragSelectHelper } = scene;
  const widthOf = (start: Vector3, end: Vector3) =>
    end.clone().project(camera).x - start.clone().project(camera).x;
  cameraTransition.orient(new Matrix4());
  finish();
  const drawn = { startPoint: new Vector3(30, 10, 0), endPoint: new Vector3(50, 20, 0) };
  cameraTransition.zoomToArea(true, dragSelectHelper);
  dragSelectHelper.dispatchEvent({ type: 'dragSelectBox', ...drawn });
  finish();
  near(cameraControl.target, 40, 15, 0);
  expect(widthOf(drawn.startPoint, drawn.endPoint)).toBeCloseTo(1.5);

  cameraTransition.zoomToArea(false, dragSelectHelper);
  const ball = new Mesh(new SphereGeometry(3));
  ball.position.set(0, 0, 60);
  cameraTransition.focus([ball]);
  dragSelectHelper.dispatchEvent({ type: 'dragSelectBox', ...drawn });
  finish();
  near(cameraControl.target, 0, 0, 60);
  expect(cameraControl.focusCenterPoint).toEqual(ball.position);
  expect(widthOf(new Vector3(-3, 0, 60), new Vector3(3, 0, 60))).toBeCloseTo(1.5);
});

test('the depth range grows until it holds the scene', () => {
  SceneBoundingBox.bbox = new Box3(new Vector3(), new Vector3(0, 0, 250_000));
  scene.cameraTransition.changeCameraView();
  expect([scene.camera.near, scene.camera.far]).toEqual([-300_000, 300_000]);
  SceneBoundingBox.dispose();
});

test.each([
  ['fit', () => scene.cameraTransition.zoomToFit(new Box3(new Vector3(-9, -9, -9), new Vector3(9, 9, 9)))],
  ['panel that opens', () => setLayout({ width: 500, height: 1000 })],
])('a standard view is reached, although halfway there follows a %s', (_, next) => {
  const distance = scene.camera.position.length();
  for (const [direction, up] of [
    [
      [0, 1, 0],
      [0, 0, -1],
    ],
    [
      [0, 0, 1],
      [0, 1, 0],
    ],
  ] as const) {
    scene.viewCube.setViewDirection(direction);
    play(0, 400);
    const seen = scene.camera.position.clone();
    next();
    near(scene.camera.position, ...seen.toArray());
    finish();
    near(scene.camera.position, ...new Vector3(...direction).setLength(distance).toArray());
    near(scene.camera.up, ...up);
  }
  expect(scene.cameraControl.enabled).toBe(true);
});

test('a view that is shown at once ends a move', () => {
  scene.viewCube.setViewDirection([0, 1, 0]);
  play(0, 400);
  scene.cameraTransition.jump(undefined, new Vector3(0, 0, 70), new Vector3(0, 1, 0));
  expect(scene.cameraControl.enabled).toBe(true);
  finish();
  near(scene.camera.position, 0, 0, 70);
});
