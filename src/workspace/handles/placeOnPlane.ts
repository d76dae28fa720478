import { Plane, Vector3 } from 'three';
import type { ElementInfo } from '../commands/elementInfo/ElementInfo.ts';
import { placesOf } from '../commands/picks/highlight.ts';
import { DatumPlaneElement } from '../model/datum/DatumPlaneElement.ts';
import { FaceElement } from '../model/elements/FaceElement.ts';
import type { ElementView } from '../scene/types.ts';
import type { DistancePlace } from './DistanceHandle.ts';

/**
 * Where a handle measures from a planar face or a datum plane that the user has picked: from its middle, away from the
 * body. Gives nothing once the plane is gone. Not called yet: for panels whose distance begins at a plane.
 */
export function placeOnPlane(info: ElementInfo): Omit<DistancePlace, 'value'> | undefined {
  const [place] = placesOf(info);
  const plane = place && planeOf(place.element);
  if (!plane) return undefined;
  const { origin, direction } = plane;
  const world = place.instance?.getMatrixWorld();
  if (world) {
    origin.applyMatrix4(world);
    direction.transformDirection(world);
  }
  const across = Math.abs(direction.y) < 0.9 ? new Vector3(0, 1, 0) : new Vector3(1, 0, 0);
  return { origin, direction, normal: across.cross(direction).normalize() };
}

function planeOf(element: ElementView): { origin: Vector3; direction: Vector3 } | undefined {
  if (element instanceof DatumPlaneElement)
    return { origin: element.getCenter(), direction: element.normal.clone() };
  const patch = element instanceof FaceElement ? element.patches[0] : undefined;
  if (!patch?.normal) return undefined;
  const { geometry } = patch;
  if (!geometry.boundingSphere) geometry.computeBoundingSphere();
  const middle = geometry.boundingSphere?.center ?? new Vector3();
  const direction = new Vector3().fromArray(patch.normal);
  // The middle of a slanting face's box may lie beside the face.
  const plane = new Plane().setFromNormalAndCoplanarPoint(direction, new Vector3().fromArray(patch.position));
  return { origin: plane.projectPoint(middle, new Vector3()), direction };
}
