// The three planes that cut any model in half, whether it shows its own standard planes or not.
import { type Matrix4, Plane, Vector3 } from 'three';
import { featureManager } from '../../model/features/featureManager.ts';
import type { PickedBody } from '../../model/pickElement.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { Element } from '../../scene/registry/Element.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import { frameAlong } from './faceFrame.ts';
import { hasFlatFaceIn } from './flatFaces.ts';

/** The ids are those by which documents name their standard planes. */
export const middlePlanes = [
  { id: 'XY', name: '前视基准面', normal: new Vector3(0, 0, 1) },
  { id: 'YZ', name: '右视基准面', normal: new Vector3(1, 0, 0) },
  { id: 'XZ', name: '上视基准面', normal: new Vector3(0, 1, 0) },
] as const;

export type MiddlePlane = (typeof middlePlanes)[number];

/** The middle plane for one of the open document's standard planes. */
export function middlePlaneOf({ element, instance }: PickedBody): MiddlePlane | undefined {
  if (instance || element.type !== ElementType.DATUMPLANE || !(element instanceof Element)) return undefined;
  const uuid = featureManager.getFeature(element.hi ?? 0)?.uuid;
  return middlePlanes.find(({ id }) => id === uuid);
}

/**
 * Goes through the origin where that lies well inside the model, and otherwise through the model's middle. A flat face
 * in the plane of the origin speaks against it, because what stands on that face would disappear uncut. What faces the
 * user is cut away, so that he looks into the model.
 */
export function frameOfMiddle({ normal }: MiddlePlane): Matrix4 {
  const shown = SceneBoundingBox.calcSceneBoundingBox();
  // A sketch may stand far off, where a section has nothing to cut.
  const bodies = scene?.entityGroup.boxOfBodies(false);
  const box = bodies && !bodies.isEmpty() ? bodies : shown;
  const place = box.getCenter(new Vector3());
  const [fromOrigin, depth] = [place.dot(normal), box.getSize(new Vector3()).dot(normal)];
  const isInside = Math.abs(fromOrigin) < depth / 4;
  if (isInside && !hasFlatFaceIn(new Plane(normal), depth / 1e4)) place.addScaledVector(normal, -fromOrigin);
  const view = scene?.cameraTransition.view;
  const isFacing = !view || view.position.sub(view.target).dot(normal) >= 0;
  return frameAlong(isFacing ? normal : normal.clone().negate()).setPosition(place);
}
