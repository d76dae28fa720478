/*
 * Checks where grips stand on the screen, and whether a finger can take them, in a scene with a
 * view of 390 by 410 pixels. Each test sets the camera, updates its control and only then places
 * the handle, because placing is what makes the grips choose their sides for the current view. The
 * scene is built anew before each test, since handles find it through the module that holds the
 * current one.
 */
import { Matrix4, Vector3 } from 'three';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Colors } from '../scene/colors.ts';
import { setScene } from '../scene/currentScene.ts';
import { setLayout } from '../scene/viewportLayout.ts';
import { WorkspaceScene } from '../scene/WorkspaceScene.ts';
import { HandleFactory } from './HandleFactory.ts';
import { type AxisGrip, TransformHandle } from './TransformHandle.ts';

let scene: WorkspaceScene;

beforeEach(() => {
  scene = new WorkspaceScene();
  setScene(scene);
  setLayout({ width: 390, height: 410 });
});

afterEach(() => {
  scene.dispose();
  setScene(undefined);
});

/** Spread evenly over all sides. */
const views = Array.from({ length: 60 }, (_, i) => {
  // Equal steps in height, from 0.983 down to -0.983, cover equal areas of a sphere. The radius
  // below keeps each direction at length 1.
  const y = 1 - (2 * i + 1) / 60;
  return new Vector3().setFromCylindricalCoords(Math.sqrt(1 - y * y), 2.4 * i, y);
});

const around = (radius: number, count: number) =>
  Array.from({ length: count }, (_, i) => new Vector3(radius).applyAxisAngle(z, (i / count) * 2 * Math.PI));
/**
 * `around` uses it, so it must stand before the first call.
 */
const z = new Vector3(0, 0, 1);
const finger = around(17, 12);
/**
 * Offsets from a point of the grip, up to 16 pixels, at which the middle of the finger may come
 * down.
 */
const nearby = [new Vector3(), ...around(8, 8), ...around(16, 12)];

const all = [0, 1, 2] as const;
test.each([
  ['faces', HandleFactory.moveFace],
  ['a section', HandleFactory.sectional],
  ['a frame', (onDrag: () => void) => new TransformHandle({ move: all, slide: all }, onDrag)],
] as const)('from wherever one looks, a finger has room for each grip of what moves %s', (_, make) => {
  const handle = make(() => {});
  handle.setVisible(true);
  const takes = (grip: AxisGrip, { x, y }: Vector3) => {
    const event = { locationX: x, locationY: y, clientX: x, clientY: y, touches: [] };
    handle.press({ ...event, pointerType: 'touch', ctrlKey: false, isTap: true });
    // The press reports no grip, so the highlight colour tells whether this one took it.
    const isTaken = grip.material.color.getHex() === Colors.GENERAL.HIGHLIGHT;
    handle.lost();
    return isTaken;
  };
  for (const view of views) {
    scene.camera.position.copy(view).multiplyScalar(300);
    scene.cameraControl.update();
    // One handle goes through all views, so each grip starts from the side it had in the view
    // before.
    handle.place(new Matrix4());
    const crowded = handle.grips.filter(grip => {
      const { spine, shape } = grip;
      const places = spine.map(point => scene.worldToScreen(shape.localToWorld(point.clone())));
      const hasRoom = (center: Vector3) => finger.every(way => takes(grip, center.clone().add(way)));
      // A place has room if the grip takes all 12 presses on the finger's rim. One such place is
      // enough, and hidden grips don't count.
      return shape.visible && !places.some(place => nearby.some(way => hasRoom(place.clone().add(way))));
    });
    // Comparing names instead of a count makes a failure tell the grip and the view.
    expect(crowded.map(({ way, axis }) => `${way} ${axis} from ${view.toArray()}`)).toEqual([]);
  }
});

test('the arrow of a section points where it did, also near the border of the view', () => {
  const handle = HandleFactory.sectional(() => {});
  handle.setVisible(true);
  scene.camera.position.set(0, 0, 300);
  scene.cameraControl.update();
  // Signed pixels from the frame's origin to the middle of the arrow, positive to the right.
  const tip = (x: number) => {
    handle.place(new Matrix4().setPosition(x, 0, 0));
    const origin = scene.worldToScreen(new Vector3(x, 0, 0));
    return (scene.worldToScreen(handle.grips[0]?.middle)?.x ?? 0) - origin.x;
  };
  const inMiddle = tip(0);
  // Three quarters of the way from the middle of the view to its right edge.
  const right = (scene.camera.right / scene.camera.zoom) * 0.75;
  expect(tip(right)).toBeGreaterThan(0);
  // Near the right edge the arrow gets shorter instead of turning round.
  expect(tip(right)).toBeLessThan(inMiddle);
  expect(tip(-right)).toBeCloseTo(inMiddle);
});

test('the arrows that move a face point where a positive number leads, on either side of it', () => {
  const handle = HandleFactory.moveFace(() => {});
  handle.setVisible(true);
  scene.camera.position.set(100, 150, 300);
  scene.cameraControl.update();
  const right = (scene.camera.right / scene.camera.zoom) * 0.9;
  const sides = [-right, right].map(x => {
    handle.place(new Matrix4().setPosition(x, 0, 0));
    const [{ shape, spine, middle }] = handle.grips as [AxisGrip];
    const [from, to] = spine.map(point => shape.localToWorld(point.clone()).x) as [number, number];
    // Holds on both sides: an arrow behind the point is shifted there, not mirrored.
    expect(to).toBeGreaterThan(from);
    return Math.sign(middle.x - x);
  });
  // At the left edge the arrow stands to the right of the point, at the right edge to its left.
  expect(sides).toEqual([1, -1]);
});
