// Questions about curves and what they belong to. `handles/placeOf.ts` asks the first one; the others are
// not called yet: for commands that take whole profiles, bodies or features.
import { Vector3 } from 'three';
import { ElementType, EntityType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import type { ElementView, Entity, FeatureId } from '../../scene/types.ts';

const { EDGE, FACE, DATUMPLANE, CURVE } = ElementType;

/** Tells whether two points are equal when rounded to so many decimals. */
export function checkSamePoint(a: Vector3, b: Vector3, digits = 10): boolean {
  return (['x', 'y', 'z'] as const).every(
    axis => Number(a[axis].toFixed(digits)) === Number(b[axis].toFixed(digits)),
  );
}

/** Tells whether a list holds the point. With `skipFirst`, the point itself is in the list. */
export const checkPointRepeat = (point: Vector3, points: readonly Vector3[], skipFirst = false): boolean =>
  points.filter(other => checkSamePoint(point, other)).length > (skipFirst ? 1 : 0);

/** Whether every end of these curves meets another one. */
export function checkClosedLoop(curves: readonly Pick<ElementView, 'params'>[]): boolean {
  const ends = curves.flatMap(({ params: { startPoint, endPoint } }) =>
    [startPoint, endPoint].flatMap(end => (end ? new Vector3(...end) : [])),
  );
  return ends.every(end => checkPointRepeat(end, ends, true));
}

/** The element by which an entity is shown and asked about. */
export function getElementByEntity(entity?: Pick<Entity, 'id' | 'type'>): Element | undefined {
  if (!entity) return undefined;
  const { id, type } = entity;
  const elements = elementManager.getElementsByEntity(id);
  if (type === EntityType.SHELL) return elements.findLast(element => element.type === FACE);
  return elements.find(element => [EDGE, FACE, DATUMPLANE, CURVE].some(wanted => wanted === element.type));
}

export const getElementByFeature = (
  feature: { id: FeatureId },
  types: readonly ElementType[] = [EDGE, FACE],
): Element | undefined =>
  elementManager.getElementsByFeature(feature).find(({ type }) => types.includes(type));

/** The faces that meet at an edge. */
export const getRelateFaces = (edge: Element): Element[] =>
  elementManager
    .getElementsByEntity(edge.entityId ?? '')
    .filter(({ type, topoRelations }) => type === FACE && topoRelations.flat().includes(edge));
