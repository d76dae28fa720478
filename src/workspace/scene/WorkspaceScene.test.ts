import { BoxGeometry, Group, Mesh, Object3D, SphereGeometry, Sprite, Vector3 } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { eventBus } from '../../common/eventBus.ts';
import { setScene } from './currentScene.ts';
import { canvasGestures } from './gestures/canvasGestures.ts';
import { SceneBoundingBox } from './registry/sceneBoundingBox.ts';
import { setLayout } from './viewportLayout.ts';
import { WorkspaceScene } from './WorkspaceScene.ts';

let scene: WorkspaceScene;

beforeEach(() => {
  scene = new WorkspaceScene();
  setScene(scene);
});

afterEach(() => {
  if (!scene.disposed) scene.dispose();
  setScene(undefined);
});

const zoomTo = (zoom: number) => {
  scene.camera.zoom = zoom;
  scene.cameraControl.update();
};

test('a point of the model finds its pixel', () => {
  setLayout({ width: 1000, height: 2000 });
  expect(scene.worldToScreen(new Vector3()).setZ(0).distanceTo(new Vector3(500, 1000))).toBeLessThan(1e-9);
  expect(scene.worldToScreen(undefined)).toBeUndefined();
  expect(scene.worldToScreen(new Vector3(0, 50, 0)).y).toBeLessThan(1000);
});

test('a turned phone, or a panel below the view, leaves the model as large as it was', () => {
  const size = () =>
    scene.worldToScreen(new Vector3(0, 50, 0)).distanceTo(scene.worldToScreen(new Vector3()));
  setLayout({ width: 400, height: 700 });
  const before = size();
  for (const [width, height] of [
    [700, 400],
    [400, 450],
  ] as const) {
    setLayout({ width, height });
    expect(size()).toBeCloseTo(before);
  }
});

test('a long part is seen whole beside a panel, and is afterwards as large as before', () => {
  const bar = new Mesh(new BoxGeometry(400, 20, 20));
  const farAway = new Mesh(new BoxGeometry(10, 10, 10));
  farAway.position.x = 1e300;
  scene.entityGroup.add(bar, farAway);
  scene.updateMatrixWorld();
  SceneBoundingBox.calcSceneBoundingBox();
  setLayout({ width: 1024, height: 700 });
  scene.cameraTransition.zoomToFit();
  scene.cameraTransition.arrive();
  scene.cameraControl.update();
  const ends = () => [-200, 200].map(x => scene.worldToScreen(new Vector3(x, 0, 0)).x).sort((a, b) => a - b);
  const [left = 0, right = 0] = ends();
  expect((right - left) / 1024).toBeCloseTo(0.75, 1);
  setLayout({ width: 640, height: 700 });
  const [first = 0, last = 0] = ends();
  expect(first).toBeGreaterThan(0);
  expect(last).toBeLessThan(640);
  setLayout({ width: 1024, height: 700 });
  expect(ends()[0]).toBeCloseTo(left);
  SceneBoundingBox.dispose();
});

test('a panel beside or below the view leaves in sight what was selected there', () => {
  setLayout({ width: 1000, height: 700 });
  const [right, up] = [new Vector3(), new Vector3()];
  scene.camera.matrixWorld.extractBasis(right, up, new Vector3());
  const picked = new Mesh(new SphereGeometry(10));
  picked.position.copy(right).multiplyScalar(550).addScaledVector(up, -350);
  scene.addSelect(picked);
  for (const [width, height] of [
    [680, 700],
    [1000, 400],
  ] as const) {
    setLayout({ width, height });
    const { x, y } = scene.worldToScreen(picked.position);
    expect(x).toBeLessThan(width);
    expect(y).toBeLessThan(height);
  }
});

test('what is left of the model after hiding turns about its own middle', () => {
  setLayout({ width: 390, height: 700 });
  const cube = (size: number) => new Mesh(new BoxGeometry(size, size, size));
  const [housing, pin] = [cube(500), cube(40)];
  pin.position.x = 400;
  scene.entityGroup.add(housing, pin);
  scene.updateMatrixWorld();
  SceneBoundingBox.calcSceneBoundingBox();
  scene.cameraTransition.zoomToFit();
  housing.visible = false;
  const aside = scene.camera.position.clone().add(pin.position);
  scene.cameraTransition.jump(pin.position, aside, undefined, 5);
  scene.cameraControl.update();

  scene.cameraControl.findPoint = () => null;
  scene.cameraControl.listen();
  const { claims } = canvasGestures;
  const finger = { locationX: 100, locationY: 500, clientX: 100, clientY: 500, touches: [] };
  const event = { ...finger, pointerType: 'touch', ctrlKey: false, isTap: false };
  claims.offer('drag', event);
  claims.holder?.move?.({ ...event, locationX: 220 });
  scene.cameraControl.update();
  const { x, y } = scene.worldToScreen(pin.position);
  expect([x, y].map(Math.round)).toEqual([195, 350]);
  claims.release();
  SceneBoundingBox.dispose();
});

test('handles, previews and picked points follow the camera, the model is left alone', () => {
  const handle = { update: vi.fn() };
  const element = { attenuateSize: vi.fn() };
  const part = { attenuateSize: vi.fn(), pointSize: 5, gapSize: 2 };
  const carrying = (refs: object) => Object.assign(new Object3D(), refs);
  scene.handleGroup.add(carrying({ handleRef: handle }));
  scene.tempGroup.add(
    carrying({ elementRef: element }),
    new Group().add(carrying({ elementRef: part }), new Object3D()),
    new Object3D(),
  );
  const sprite = new Sprite();
  scene.addSelect(new Group().add(sprite));

  zoomTo(3);
  expect(handle.update).toHaveBeenCalledOnce();
  expect(element.attenuateSize).toHaveBeenCalledWith(scene.camera);
  expect(part.attenuateSize).toHaveBeenCalledWith(scene.camera, 5, 2);
  expect(sprite.scale.x).toBe(2);
});

test('dashes and icons are told of a new zoom, not of a turn', () => {
  const heard = vi.fn();
  const end = eventBus.on('attenuateSize', heard);
  zoomTo(2);
  scene.camera.position.x += 10;
  scene.cameraControl.update();
  scene.cameraControl.update();
  end();
  expect(heard).toHaveBeenCalledOnce();
  expect(heard).toHaveBeenCalledWith(scene.camera);
});

test('whatever is highlighted is drawn last, in groups of its own too', () => {
  const inner = new Group();
  scene.addHighlight(new Group().add(inner));
  scene.addHighlight('no object');
  expect(inner.renderOrder).toBe(scene.highlightGroup.renderOrder);
  expect([scene.clearHighlights(), scene.clearHighlights()]).toEqual([true, false]);
});
