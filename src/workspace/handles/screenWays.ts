// From the way of a finger over the screen to a way in the model.
import type { Vector3 } from 'three';
import { scene } from '../scene/currentScene.ts';
import type { ViewTouch } from '../scene/types.ts';
import { pixelSize } from '../scene/viewportLayout.ts';

interface Point {
  x: number;
  y: number;
}
const pointOf = ({ locationX, locationY }: ViewTouch): Point => ({ x: locationX, y: locationY });
const minus = (a: Point, b: Point): Point => ({ x: a.x - b.x, y: a.y - b.y });
const cross = (a: Point, b: Point) => a.x * b.y - a.y * b.x;

/** A point of the world in pixels of the 3D view. */
export const onScreen = (point: Vector3): Point => scene?.worldToScreen(point) ?? { x: 0, y: 0 };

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

/** Drags go in whole millimetres. Close up the steps are finer: they would look like jumps. */
export const stepSize = () =>
  10 ** Math.min(0, Math.floor(Math.log10(6 * (scene ? pixelSize(scene.camera) : 1))));
