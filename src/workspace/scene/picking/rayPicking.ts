// From a touch to what lies under it, nearest first.

import {
  type Intersection,
  type Object3D,
  type OrthographicCamera,
  type Plane,
  type Raycaster,
  Vector2,
  Vector3,
} from 'three';
import { meetPlane } from '../meetPlane.ts';
import { type PointerLike, pointerPosition } from '../pointer.ts';
import { elementManager } from '../registry/elementManager.ts';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';
import { isSectionActive, sceneEffects } from '../sceneEffects.ts';
import type { RayHit, ViewTouchEvent } from '../types.ts';
import { toDeviceCoordinates } from '../viewportLayout.ts';
import { fingerSearch, takeBesideFinger, usualReach } from './besideFinger.ts';
import { dynamicRaycaster } from './dynamicRaycaster.ts';
import { hitObjects } from './hitObjects.ts';
import { testModelElements } from './modelIndex.ts';

const pointer = new Vector2();
const middle = new Vector3();

/** A touch of several fingers counts where the event itself is. */
function aimAtTouch(camera: OrthographicCamera, event: ViewTouchEvent, around: number): Raycaster {
  const [first] = event.touches;
  const { locationX, locationY } = first && event.touches.length === 1 ? first : event;
  const { raycaster } = dynamicRaycaster;
  const reach = isFinger(event) ? fingerSearch(camera, around) : undefined;
  dynamicRaycaster.updateThreshold(camera, SceneBoundingBox.getBoundBoxSize(), reach);
  raycaster.setFromCamera(toDeviceCoordinates(locationX, locationY, pointer), camera);
  raycaster.ray.recast(-reachBack(camera));
  return raycaster;
}

/**
 * The camera stays near its target whatever the model's size: what the user sees may lie far behind it. A ray from further
 * away than that would miss the edges of a tiny part by rounding.
 */
function reachBack({ position, top, zoom }: OrthographicCamera): number {
  const { bbox } = SceneBoundingBox;
  // Datum planes and sketches may reach out of the model, as far as the view shows them.
  const viewSize = (20 * top) / zoom;
  return position.distanceTo(bbox.getCenter(middle)) + SceneBoundingBox.getBoundBoxSize() + viewSize;
}

function nearestFirst(
  camera: OrthographicCamera,
  hits: readonly RayHit[],
  event: ViewTouchEvent,
  around: number,
): RayHit[] {
  // A triangle with an infinite corner is met nowhere.
  const sorted = hits.filter(hit => hit.distance >= 0).sort(byDistance);
  const { ray } = dynamicRaycaster.raycaster;
  const seen = isSectionActive()
    ? sceneEffects.clippingManager.hitsOf(sorted, ray, event.time).sort(byDistance)
    : sorted;
  return isFinger(event) ? takeBesideFinger(seen, ray, camera, around).sort(byDistance) : seen;
}

const isFinger = ({ pointerType }: ViewTouchEvent) => pointerType === 'touch';
const byDistance = (a: RayHit, b: RayHit) => a.distance - b.distance;

/** Hits on the visible ones of the objects and on all that is below them, `around` a finger as many pixels. */
export function calcIntersections(
  camera: OrthographicCamera,
  objects: readonly (Object3D | null | undefined)[],
  event: ViewTouchEvent,
  around = usualReach,
): RayHit[] {
  const raycaster = aimAtTouch(camera, event, around);
  const hits: Intersection[] = [];
  const rest = testModelElements(elementManager.elementObj3dList, objects, raycaster, hits);
  for (let i = rest; i < objects.length; i++) {
    const object = objects[i];
    if (object?.visible) hitObjects(object, raycaster, hits);
  }
  return nearestFirst(camera, hits, event, around);
}

/** Null where the plane is seen edge-on or lies behind. */
export function calcIntersectionsWithPlane(
  camera: OrthographicCamera,
  canvas: { getBoundingClientRect(): Pick<DOMRect, 'left' | 'top' | 'width' | 'height'> },
  plane: Plane,
  event: PointerLike,
): Vector3 | null {
  const { left, top, width, height } = canvas.getBoundingClientRect();
  const { x, y } = pointerPosition(event);
  pointer.set(((x - left) / width) * 2 - 1, 1 - ((y - top) / height) * 2);
  return meetPlane(pointer, camera, plane);
}
