// What both builders of element infos have in common.
import { Vector3 } from 'three';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { ElementType, EntityType, GeomType } from '../../scene/enums.ts';
import { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import type { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId, ElementView, Entity, EntityId, FeatureId } from '../../scene/types.ts';
import type { ElementInfo } from './ElementInfo.ts';
import { featureName, numbered } from './elementNames.ts';

/** An element as the model objects have it. */
export interface Picked extends ElementView {
  /** The feature that made it. */
  hi?: FeatureId;
  name?: string;
  normal?: Vector3;
  datumPlaneRef?: ElementView;
  pntType?: PointOnCurveType;
}

const { SKETCH, CURVE } = EntityType;

export const entityOf = ({ entityId, entityRef }: ElementView): Entity | undefined =>
  (entityId !== undefined && entityManager.getEntity(entityId)) || entityRef;

/** The curve that a point belongs to; a curve is its own. */
export const curveOf = (element: Picked): Picked => Element.findElementRefofElement(element);

/** The line, for a point on it that has no name of its own. */
export const wholeLine = (curve: Picked, acceptLine: boolean): Picked | undefined =>
  acceptLine && curve.params.type === GeomType.LINE ? curve : undefined;

/** From the origin along the line: the kernel doesn't know the axes of the document. */
export const verticesOf = (normal: Vector3) => [new Vector3(), normal] as const;

export const makeOriginPntInfo = (id: ElementId = 0): ElementInfo => ({
  name: 'originPoint',
  type: ElementType.ORIGINPOINT,
  id,
});

/** For all but the origin, datum lines and points on curves. */
export function makePlainInfo(element: Picked): ElementInfo {
  const { id, type } = element;
  const name = featureName(element.hi);
  if (type === ElementType.DATUMPLANE) return { name, type, id };
  const entity = type === ElementType.CURVE ? entityOf(element) : undefined;
  if (!entity || entity.type === SKETCH || entity.type === CURVE)
    return { name: numbered(name, type, element), type, id };
  const unknown = ElementType.UNKNOWN;
  return { name: numbered(entity.name, unknown, element), type: unknown, id };
}

export function makeEntityInfo(id: EntityId | undefined): ElementInfo | undefined {
  const entity = id === undefined ? undefined : entityManager.getEntity(id);
  if (!entity) return undefined;
  const { type, name, featureId } = entity;
  return { name: type === SKETCH ? featureName(featureId) : name, type, id: entity.id };
}

export function makePlainAssInfo(element: ElementView, instanceId: string, sketch = ''): ElementInfo {
  const { id, type } = element;
  const instance = assemblyManager.getInstance(instanceId);
  const owner = (instance?.name ?? '') + sketch;
  return { name: numbered(owner, type, element, instanceId), type, id, instanceId };
}

/** Two sketches of a part may have a curve each that looks alike. */
export const makeInsSketchElementInfo = (element: ElementView, instanceId: string): ElementInfo =>
  makePlainAssInfo(element, instanceId, `的草图${entityOf(element)?.featureId ?? ''}`);

/** For whatever was picked at an instance. */
export const makePlacedInfo = (element: ElementView, instanceId: string): ElementInfo =>
  element.type === ElementType.CURVE
    ? makeInsSketchElementInfo(element, instanceId)
    : makePlainAssInfo(element, instanceId);

/** In the open part, or in the part of an instance. */
export const elementAt = (id: ElementId, instanceId?: string | null): Picked | undefined =>
  instanceId ? assemblyManager.getElement(id, instanceId) : elementManager.getElement(id);
