// Turns the way of a finger over the screen into a way in the model.
import { type Object3D, Vector3 } from 'three';
import { scene } from '../scene/currentScene.ts';
import type { ViewTouch } from '../scene/types.ts';
import { getLayout, pixelSize } from '../scene/viewportLayout.ts';

interface Point {
  x: number;
  y: number;
}
const pointOf = ({ locationX, locationY }: ViewTouch): Point => ({ x: locationX, y: locationY });
const minus = (a: Point, b: Point): Point => ({ x: a.x - b.x, y: a.y - b.y });
const cross = (a: Point, b: Point) => a.x * b.y - a.y * b.x;

/** A point of the world in pixels of the 3D view. */
export const onScreen = (point: Vector3): Point => scene?.worldToScreen(point) ?? { x: 0, y: 0 };

/** Turns a point of the world into one of the 3D view, in pixels. */
export function toScreen(point: Vector3): Vector3 {
  const { width, height } = getLayout() ?? { width: 0, height: 0 };
  if (scene) point.project(scene.camera);
  return point.set(((point.x + 1) * width) / 2, ((1 - point.y) * height) / 2, 0);
}

export function isInView(point: Vector3): boolean {
  if (!scene) return false;
  const { x, y } = point.clone().project(scene.camera);
  return Math.abs(x) < 1 && Math.abs(y) < 1;
}

const shares = [0.1, 0.2, 0.3, 0.4, 0.5, 0.6, 0.7, 0.8, 0.9];
const fromMiddle = ([x = 0, y = 0]: readonly number[]) => Math.hypot(x - 0.5, y - 0.5);
/** Places all over the view, beginning with the middle. */
const spots = shares
  .flatMap(x => shares.map(y => [x, y] as const))
  .sort((a, b) => fromMiddle(a) - fromMiddle(b));

/** A point of the object that is in view, near the middle if there is one. */
export function pointInView(object: Object3D): Vector3 | undefined {
  const { width, height } = getLayout() ?? { width: 0, height: 0 };
  for (const [x, y] of spots) {
    const touch = { locationX: x * width, locationY: y * height, touches: [] };
    const [hit] = scene?.calcIntersections([object], touch) ?? [];
    if (hit) return hit.point;
  }
  return undefined;
}

// Kept for reuse, because every frame of an orbit needs it.
const view = new Vector3();
/** How much a direction of length 1 leads away from the user. -1 comes straight towards him. */
export const awayness = (direction: Vector3): number =>
  scene?.camera.getWorldDirection(view).dot(direction) ?? 0;
/** A finger can't drag along a direction that points at the user, nor turn what he sees from the side. */
export const canGoAlong = (direction: Vector3): boolean => Math.abs(awayness(direction)) < 0.97;
export const canTurnAbout = (axis: Vector3): boolean => Math.abs(awayness(axis)) > 0.25;

/**
 * How far the finger has gone along one or two directions at a place, in millimetres. Without a start it counts from
 * the place itself.
 */
export function wayAlong(
  start: ViewTouch | undefined,
  finger: ViewTouch,
  place: Vector3,
  u: Vector3,
  v?: Vector3,
): [number, number] {
  const center = onScreen(place);
  const gone = minus(pointOf(finger), start ? pointOf(start) : center);
  const a = minus(onScreen(place.clone().add(u)), center);
  const b = v ? minus(onScreen(place.clone().add(v)), center) : { x: -a.y, y: a.x };
  const area = cross(a, b);
  return area === 0 ? [0, 0] : [cross(gone, b) / area, cross(a, gone) / area];
}

/** Drags go in whole millimetres. When the user looks closely, these would look like jumps, so the steps are finer. */
export const stepSize = () =>
  10 ** Math.min(0, Math.floor(Math.log10(6 * (scene ? pixelSize(scene.camera) : 1))));
