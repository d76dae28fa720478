import type { Object3D } from 'three';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { hiddenDepth } from '../../scene/picking/dynamicRaycaster.ts';
import {
  elementOf,
  resolvePickingEntity,
  resolvePickingIntersect,
  withoutYielding,
} from '../../scene/picking/PickResolver.ts';
import { withoutHidden } from '../../scene/picking/withoutHidden.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import type { ElementView, EntityId, Instance, RayHit, ViewTouchEvent } from '../../scene/types.ts';
import { assemblyManager } from './assemblyManager.ts';
import { PartDetails } from './PartDetails.ts';

export interface PickedBody {
  /** Null for what belongs to the assembly itself. */
  instance: Instance | null;
  element: ElementView;
}

export interface InstancePickResult extends PickedBody {
  intersect: RayHit;
}

const { VERTEX, EDGE, FACE, MESH, CURVE, POINT, SKETCHTEXT, DATUMLINE, DATUMPLANE } = ElementType;
const annotations: readonly ElementType[] = [
  ElementType._3DDIMENSION,
  ElementType.DDIMENSION,
  ElementType.LABEL,
  ElementType.LABEL_TEXT,
];
const pickable: readonly ElementType[] = [VERTEX, EDGE, FACE, MESH, CURVE];
/** What can be picked of a part besides its bodies. */
const pickableDetails = [...annotations, POINT, SKETCHTEXT, CURVE, DATUMLINE, DATUMPLANE];

/**
 * The element that the user has touched, with the instance in which he sees it. Name `types` to get only elements of
 * these.
 */
export function pickElement(
  event: ViewTouchEvent,
  types?: readonly ElementType[],
): InstancePickResult | null {
  let hits = withoutHidden(hitsUnder(event));
  // The border of a datum plane beside the finger would keep a tool from the face under it.
  if (types) hits = withoutYielding(hits, types);
  // If the nearest thing has no element of the wanted types, the next one counts, unless the section has cut it open
  // there.
  for (let nearest = meantOf(hits); nearest; nearest = meantOf(hits)) {
    const owner = ownerOf(nearest);
    const instance = instanceOf(nearest);
    const isDetail = owner instanceof PartDetails;
    const intersect = resolvePickingIntersect(
      hits.filter(hit => ownerOf(hit) === owner),
      types ?? (isDetail ? pickableDetails : instance ? pickable : undefined),
      isDetail && !types,
    );
    const element = intersect && elementOf(intersect);
    if (element) return { instance, element, intersect };
    if (nearest.isCap) return null;
    hits = hits.filter(hit => ownerOf(hit) !== owner);
  }
  return null;
}

/**
 * The instance or body that the user has touched, told by one of its elements. A place where a section has cut it
 * open counts too.
 */
export function pickBody(event: ViewTouchEvent): PickedBody | null {
  const hits = hitsUnder(event);
  const first = (type: ElementType) => hits.find(hit => elementOf(hit)?.type === type);
  // Beside the finger there may be an edge of another body.
  const hit = first(FACE) ?? first(EDGE);
  const element = hit && elementOf(hit);
  return element ? { instance: instanceOf(hit), element } : null;
}

function hitsUnder(event: ViewTouchEvent): readonly RayHit[] {
  const { elementObj3dList, tempObj3dList } = elementManager;
  const objects = [...elementObj3dList, ...tempObj3dList, ...assemblyManager.instanceObj3dList];
  return scene?.calcIntersections(objects, event) ?? [];
}

/** Annotations are drawn over all else, and the lines of a sketch lie on faces. */
function meantOf(hits: readonly RayHit[]): RayHit | null {
  const nearest = resolvePickingEntity(hits);
  if (!nearest || !scene) return nearest;
  const hiddenFrom = nearest.distance + hiddenDepth(scene.camera);
  const isMeant = (hit: RayHit) => {
    const type = elementOf(hit)?.type;
    if (!type || !(ownerOf(hit) instanceof PartDetails)) return false;
    return annotations.includes(type) || (type !== DATUMPLANE && hit.distance < hiddenFrom);
  };
  return hits.find(isMeant) ?? nearest;
}

/** The object in the scene that stands for an instance or its details. */
function placedOf({ object }: RayHit): Object3D | null {
  let at: Object3D | null = object;
  while (at && !at.instanceRef) at = at.parent;
  return at;
}

const instanceOf = (hit: RayHit): Instance | null => placedOf(hit)?.instanceRef ?? null;

/** What the hit belongs to: an instance, its details, or a body of the assembly itself. */
function ownerOf(hit: RayHit): PartDetails | Instance | EntityId | undefined {
  const placed = placedOf(hit);
  return placed instanceof PartDetails ? placed : (placed?.instanceRef ?? elementOf(hit)?.entityId);
}
