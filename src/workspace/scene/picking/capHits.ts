// Where a ray hits the caps of a section. They are drawn in place of what the planes have opened, so they have no
// elements: a tap there must not go on to a face that nobody sees.
import type { Intersection, Plane, Ray } from 'three';
import { ElementType, EntityType } from '../enums.ts';
import type { RayHit } from '../types.ts';
import { elementOf } from './elementOf.ts';

/**
 * A ray that meets a closed body first from inside has entered it through its cap. It hits that instead, and no face
 * behind it. The hits come nearest first. With `intersection` the planes cut away only what lies beyond them all.
 */
export function hitCaps(
  hits: readonly RayHit[],
  ray: Ray,
  planes: readonly Plane[],
  intersection: boolean,
): RayHit[] {
  const depthOf = (plane: Plane) => ray.distanceToPlane(plane) ?? 0;
  const [cut] = planes
    .filter(({ normal }) => normal.dot(ray.direction) > 0)
    .sort((a, b) => (intersection ? depthOf(a) - depthOf(b) : depthOf(b) - depthOf(a)));
  if (!cut) return [...hits];
  const isHidden = (hit: RayHit) => isFace(hit) && hit.distance > depthOf(cut);
  const met = new Set<string>();
  const isOpened = (hit: RayHit) => {
    const body = elementOf(hit)?.entityRef;
    const place = `${hit.object.instanceRef?.id} ${body?.id}`;
    if (!isFace(hit) || body?.type !== EntityType.SOLID || met.has(place)) return false;
    met.add(place);
    return isFromInside(hit, ray);
  };
  const caps = hits.filter(isOpened).map(hit => capHit(hit, ray, cut));
  return caps.length > 0 ? [...caps, ...hits.filter(hit => !isHidden(hit))] : [...hits];
}

const isFace = (hit: RayHit) => elementOf(hit)?.type === ElementType.FACE;

function isFromInside({ face, object }: RayHit, { direction }: Ray): boolean {
  return !!face && face.normal.clone().transformDirection(object.matrixWorld).dot(direction) > 0;
}

function capHit(hit: RayHit, ray: Ray, plane: Plane): RayHit {
  const distance = ray.distanceToPlane(plane) ?? hit.distance;
  const normal = plane.normal.clone().transformDirection(hit.object.matrixWorld.clone().invert());
  const face = { ...(hit.face as NonNullable<Intersection['face']>), normal };
  return { ...hit, distance, point: ray.at(distance, hit.point.clone()), face, isCap: true };
}
