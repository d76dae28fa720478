import type { Object3D } from 'three';
import { ElementType } from '../../scene/enums.ts';
import {
  elementOf,
  resolvePickingEntity,
  resolvePickingIntersect,
} from '../../scene/picking/PickResolver.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { scene } from '../../scene/sceneAccess.ts';
import type { ElementView, EntityId, Instance, RayHit, ViewTouchEvent } from '../../scene/types.ts';
import { assemblyManager } from './assemblyManager.ts';

export interface PickedBody {
  /** Null for what belongs to the assembly itself. */
  instance: Instance | null;
  element: ElementView;
}

export interface InstancePickResult extends PickedBody {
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
  let hits = hitsUnder(event);
  // What has none of the wanted elements there lets the next one be touched, unless it is cut open there.
  for (let nearest = resolvePickingEntity(hits); nearest; nearest = resolvePickingEntity(hits)) {
    const owner = ownerOf(nearest);
    const instance = instanceOf(nearest);
    const intersect = resolvePickingIntersect(
      hits.filter(hit => ownerOf(hit) === owner),
      types ?? (instance ? pickable : undefined),
    );
    const element = intersect && elementOf(intersect);
    if (element) return { instance, element, intersect };
    if (nearest.isCap) return null;
    hits = hits.filter(hit => ownerOf(hit) !== owner);
  }
  return null;
}

/** The instance or body that the user has touched, be it where a section has cut it open, by one of its elements. */
export function pickBody(event: ViewTouchEvent): PickedBody | null {
  for (const hit of hitsUnder(event)) {
    const element = elementOf(hit);
    if (element?.type === FACE || element?.type === EDGE) return { instance: instanceOf(hit), element };
  }
  return null;
}

function hitsUnder(event: ViewTouchEvent): RayHit[] {
  const objects = [...elementManager.elementObj3dList, ...assemblyManager.instanceObj3dList];
  return scene?.calcIntersections(objects, event) ?? [];
}

function instanceOf({ object }: RayHit): Instance | null {
  for (let at: Object3D | null = object; at; at = at.parent) if (at.instanceRef) return at.instanceRef;
  return null;
}

/** The instance that was hit, or the assembly's own body. */
const ownerOf = (hit: RayHit): Instance | EntityId | undefined => instanceOf(hit) ?? elementOf(hit)?.entityId;
