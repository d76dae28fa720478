import { type Box3, type Object3D, Vector3 } from 'three';
import { scene } from '../../scene/currentScene.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import { boxOf } from '../../scene/registry/shownGeometries.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';

const distance = Math.hypot(200, 200);

/**
 * Turns the camera straight to the sketch plane and shows what the sketch stands on, or the whole model. With
 * `align`, the longer side stays upright if the user has turned it so, because a phone has more room there.
 */
export function lookAtSketch(base?: Object3D | null, align = false): void {
  if (!scene) return;
  const { cameraTransition } = scene;
  const { up: upright } = cameraTransition.view;
  const { sketchNorm, matrix } = sketchManager;
  const model = SceneBoundingBox.getBoundBox();
  const stand = base ? boxOf(base) : model;
  // A standard plane may lie far away from the model, and nobody draws there.
  const box = stand.intersectsBox(model) ? stand : model;
  const middle = middleOf(box);
  // What reaches far to one side of the middle needs the same room on the other.
  for (const corner of [box.min.clone(), box.max.clone()])
    box.expandByPoint(corner.negate().addScaledVector(middle, 2));
  const up = new Vector3(0, 1, 0).transformDirection(matrix);
  const size = box.clone().applyMatrix4(matrix.clone().invert()).getSize(new Vector3());
  const along = new Vector3(1, 0, 0).transformDirection(matrix);
  if (align && size.x > size.y && Math.abs(along.dot(upright)) > Math.SQRT1_2) up.copy(along);
  // Nobody wants the model turned upside down.
  if (up.dot(upright) < 0) up.negate();
  const zoom = cameraTransition.calcScaleBoxWithCanvas(box, up, sketchNorm);
  scene.cameraControl.focusCenterPoint = null;
  cameraTransition.cameraAnimation(middle, sketchNorm.clone().multiplyScalar(distance).add(middle), up, zoom);
}

/** The sketch's origin, unless the box would be a speck beside it. */
function middleOf(box: Box3): Vector3 {
  const { sketchOrigin, geoPlane } = sketchManager;
  const isNear = box.distanceToPoint(sketchOrigin) < box.getSize(new Vector3()).length() / 2;
  return isNear ? sketchOrigin.clone() : geoPlane.projectPoint(box.getCenter(new Vector3()), new Vector3());
}
