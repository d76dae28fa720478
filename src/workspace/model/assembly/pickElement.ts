import type { Object3D } from 'three';
import { ElementType } from '../../scene/enums.ts';
import {
  elementOf,
  resolvePickingEntity,
  resolvePickingIntersect,
} from '../../scene/picking/PickResolver.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { scene } from '../../scene/sceneAccess.ts';
import { isSectionActive, sceneEffects } from '../../scene/sceneEffects.ts';
import type { ElementView, EntityId, Instance, RayHit, ViewTouchEvent } from '../../scene/types.ts';
import { assemblyManager } from './assemblyManager.ts';

export interface InstancePickResult {
  /** Null for what belongs to the assembly itself. */
  instance: Instance | null;
  element: ElementView;
  intersect: RayHit;
}

const { VERTEX, EDGE, FACE, MESH, CURVE } = ElementType;
const pickable: readonly ElementType[] = [VERTEX, EDGE, FACE, MESH, CURVE];

/**
 * The element that the user has touched, at the instance or in the body that he sees there. Who wants elements of just
 * some types names them.
 */
export function pickElement(
  event: ViewTouchEvent,
  types?: readonly ElementType[],
): InstancePickResult | null {
  const objects = [...elementManager.elementObj3dList, ...assemblyManager.instanceObj3dList];
  let hits = (scene?.calcIntersections(objects, event) ?? []).filter(isLeft);
  // What has none of the wanted elements there lets the next one be touched.
  for (let nearest = resolvePickingEntity(hits); nearest; nearest = resolvePickingEntity(hits)) {
    const owner = ownerOf(nearest);
    const instance = instanceOf(nearest);
    const intersect = resolvePickingIntersect(
      hits.filter(hit => ownerOf(hit) === owner),
      types ?? (instance ? pickable : undefined),
    );
    const element = intersect && elementOf(intersect);
    if (element) return { instance, element, intersect };
    hits = hits.filter(hit => ownerOf(hit) !== owner);
  }
  return null;
}

/** The section doesn't cut it away. Behind the near wall of a tube the user sees what stands in it. */
function isLeft(hit: RayHit): boolean {
  const instance = isSectionActive() && instanceOf(hit);
  return !instance || sceneEffects.clippingManager.isInsElementClippedByPlane(hit, instance);
}

function instanceOf({ object }: RayHit): Instance | null {
  for (let at: Object3D | null = object; at; at = at.parent) if (at.instanceRef) return at.instanceRef;
  return null;
}

/** The instance that was hit, or the assembly's own body. */
const ownerOf = (hit: RayHit): Instance | EntityId | undefined => instanceOf(hit) ?? elementOf(hit)?.entityId;
