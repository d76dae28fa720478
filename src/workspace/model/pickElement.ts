import type { Object3D } from 'three';
import { scene } from '../scene/currentScene.ts';
import { ElementType } from '../scene/enums.ts';
import { elementOf, placeOf } from '../scene/picking/elementOf.ts';
import { annotations, withoutHidden } from '../scene/picking/hiding.ts';
import {
  resolvePickingEntity,
  resolvePickingIntersect,
  withoutYielding,
} from '../scene/picking/PickResolver.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import type { ElementView, Instance, RayHit, ViewTouchEvent } from '../scene/types.ts';
import { assemblyManager } from './assembly/assemblyManager.ts';
import { PartDetails } from './assembly/PartDetails.ts';

export interface PickedBody {
  /** Null for what belongs to the assembly itself. */
  instance: Instance | null;
  element: ElementView;
}

export interface InstancePickResult extends PickedBody {
  intersect: RayHit;
}

const { VERTEX, EDGE, FACE, MESH, CURVE, POINT, SKETCHTEXT, DATUMLINE, DATUMPLANE } = ElementType;
const pickable: readonly ElementType[] = [VERTEX, EDGE, FACE, MESH, CURVE];
/** What can be picked of a part besides its bodies. */
const pickableDetails = [...annotations, POINT, SKETCHTEXT, CURVE, DATUMLINE, DATUMPLANE];

/**
 * The element that the user has touched, with the instance in which he sees it. A tool names the `types` that it takes,
 * and gets one of the nearest body that has them.
 */
export function pickElement(
  event: ViewTouchEvent,
  types?: readonly ElementType[],
): InstancePickResult | null {
  const seen = withoutHidden(withSeenCorners(event));
  // The border of a datum plane beside the finger would keep a tool from the face under it.
  let hits = types ? withoutYielding(seen, types) : seen.filter(hit => !isAxisBehind(hit));
  // What is meant as one thing: an instance, or the body that a tool asks for. Whoever only taps in a part means all of it,
  // with the sketches inside.
  const wholeOf = (hit: RayHit) => instanceOrDetailsOf(hit) ?? (types && elementOf(hit)?.entityId);
  // If the nearest thing has no element of the wanted types, the next one counts, unless the section has cut it open
  // there, or it is a mesh, which hides the faces behind it.
  for (let nearest = meantOf(hits, types); nearest; nearest = meantOf(hits, types)) {
    const whole = wholeOf(nearest);
    const instance = instanceOf(nearest);
    const isDetail = whole instanceof PartDetails;
    const intersect = resolvePickingIntersect(
      hits.filter(hit => wholeOf(hit) === whole),
      types ?? (isDetail ? pickableDetails : instance ? pickable : undefined),
      isDetail && !types,
    );
    const element = intersect && elementOf(intersect);
    if (element) return { instance, element, intersect };
    if (nearest.isCap || (types?.includes(FACE) && elementOf(nearest)?.type === MESH)) return null;
    hits = hits.filter(hit => wholeOf(hit) !== whole);
  }
  return null;
}

/** Tells apart what `pickElement` finds. */
export function pickedId(event: ViewTouchEvent, types?: readonly ElementType[]): string {
  const { instance, element } = pickElement(event, types) ?? {};
  return `${instance?.id} ${element?.id}`;
}

/**
 * The instance or body that the user has touched, told by one of its elements. A place where a section has cut it
 * open counts too.
 */
export function pickBody(event: ViewTouchEvent): PickedBody | null {
  const hits = hitsUnder(event);
  const first = (...types: ElementType[]) =>
    hits.find(hit => types.some(type => type === elementOf(hit)?.type));
  // Beside the finger there may be an edge of another body.
  const hit = first(FACE, MESH) ?? first(EDGE);
  const element = hit && elementOf(hit);
  if (!element) return null;
  const instance = instanceOf(hit);
  // An instance may be a mesh. In a part that is no body for a tool, but hides those behind it.
  return instance || element.type !== MESH ? { instance, element } : null;
}

/** Tells apart what `pickBody` finds. */
export function pickedBodyId(event: ViewTouchEvent): string | number | null {
  const { instance, element } = pickBody(event) ?? {};
  return instance?.id ?? element?.entityId ?? null;
}

function hitsUnder(event: ViewTouchEvent): readonly RayHit[] {
  const { elementObj3dList, tempObj3dList } = elementManager;
  const objects = [...elementObj3dList, ...tempObj3dList, ...assemblyManager.instanceObj3dList];
  return scene?.calcIntersections(objects, event) ?? [];
}

/**
 * The hits of a touch, without corners that nobody sees. At a hole or a rounded edge the edge comes nearer to the viewer
 * than its own end, and would hide it. So whether a corner is seen is found out where it lies.
 */
const withSeenCorners = (event: ViewTouchEvent): RayHit[] =>
  hitsUnder(event).flatMap(hit => {
    if (elementOf(hit)?.type !== VERTEX) return hit;
    return isCornerSeen(hit, event) ? { ...hit, isSeen: true } : [];
  });

function isCornerSeen(corner: RayHit, { time }: ViewTouchEvent): boolean {
  const at = scene?.touchAt(placeOf(corner));
  if (!at) return false;
  return withoutHidden(hitsUnder({ ...at, touches: [], time })).some(
    hit => elementOf(hit) === elementOf(corner) && instanceOf(hit) === instanceOf(corner),
  );
}

/** Annotations are drawn over all else, and the lines of a sketch lie on faces. Without `types` a tap in a part means a body. */
function meantOf(hits: readonly RayHit[], types: readonly ElementType[] = []): RayHit | null {
  const isMeant = (hit: RayHit) => {
    const type = elementOf(hit)?.type;
    if (!type) return false;
    if (!(instanceOrDetailsOf(hit) instanceof PartDetails))
      return type === CURVE && types.includes(type) && !hit.isBehind;
    return annotations.includes(type) || (type !== DATUMPLANE && !hit.isBehind);
  };
  return hits.find(isMeant) ?? resolvePickingEntity(hits);
}

/** A tap selects no axis, so one that runs through the model must not keep it from being selected. */
const isAxisBehind = (hit: RayHit) => hit.isBehind && elementOf(hit)?.type === DATUMLINE;

/** The object in the scene that stands for an instance or its details. */
function placedOf({ object }: RayHit): Object3D | null {
  let at: Object3D | null = object;
  while (at && !at.instanceRef) at = at.parent;
  return at;
}

const instanceOf = (hit: RayHit): Instance | null => placedOf(hit)?.instanceRef ?? null;

/** The instance that was hit, or its details. Nothing for what belongs to the open document itself. */
function instanceOrDetailsOf(hit: RayHit): PartDetails | Instance | undefined {
  const placed = placedOf(hit);
  return placed instanceof PartDetails ? placed : placed?.instanceRef;
}
