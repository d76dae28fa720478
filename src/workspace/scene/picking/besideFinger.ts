// A finger covers what it touches and comes down some pixels beside it. So it also takes the nearest line and the
// nearest point around it, unless it lies right on one. Between two lines it means the face.
import { type BufferGeometry, type Object3D, type Ray, Vector3 } from 'three';
import { ElementType } from '../enums.ts';
import { Element } from '../registry/Element.ts';
import type { RayHit } from '../types.ts';

/** A hit on a line or a point. */
interface Thin {
  hit: RayHit;
  /** From the ray, across it. */
  offset: Vector3;
  aside: number;
  /** How deep it lies behind the surface under the finger. */
  behind: number;
}

/** As long as the model and often drawn across it: they would cover the faces beside them. */
const datums: ReadonlySet<ElementType | undefined> = new Set([
  ElementType.DATUMLINE,
  ElementType.DATUMPLANE,
  ElementType.DATUMPLANEPOINT,
]);

type Drawn = Object3D & { geometry?: BufferGeometry };

const isPoint = ({ object }: RayHit) => 'isPoints' in object;
const isThin = (hit: RayHit) => isPoint(hit) || 'isLine' in hit.object;

/** Of the hits within a finger's reach, leaves those that it means. `near` is how far a mouse reaches. */
export function takeBesideFinger(hits: readonly RayHit[], ray: Ray, near: number): RayHit[] {
  const surface = hits.find(({ face }) => face);
  const thin = hits.filter(isThin).map(hit => measure(hit, ray, surface));
  const seen = thin.filter(
    ({ hit, behind }) => behind < near && !datums.has(Element.findElementRef(hit.object)?.type),
  );
  const beside = [
    nearestBeside(
      seen.filter(({ hit }) => isPoint(hit)),
      near,
      false,
    ),
    nearestBeside(
      seen.filter(({ hit }) => !isPoint(hit)),
      near,
      surface !== undefined,
    ),
  ];
  const meant = thin.flatMap(one => {
    const { hit, aside, behind } = one;
    if (aside > near && !beside.includes(one)) return [];
    // On a steep face an edge beside the finger lies much deeper, though nothing hides it.
    return surface ? { ...hit, distance: surface.distance + (aside > near ? 0 : behind) } : hit;
  });
  return [...hits.filter(hit => !isThin(hit)), ...meant];
}

function nearestBeside(thin: readonly Thin[], near: number, mayMeanFace: boolean): Thin | undefined {
  const [nearest, ...others] = [...thin].sort((a, b) => a.aside - b.aside);
  if (!nearest || nearest.aside <= near) return undefined;
  const isBetween = others.some(
    ({ aside, offset }) => aside < 2 * nearest.aside && offset.dot(nearest.offset) < 0,
  );
  return mayMeanFace && isBetween ? undefined : nearest;
}

function measure(hit: RayHit, { origin, direction }: Ray, surface?: RayHit): Thin {
  const offset = placeOf(hit).sub(origin);
  const depth = offset.dot(direction);
  offset.addScaledVector(direction, -depth);
  return {
    hit,
    offset,
    aside: offset.length(),
    behind: surface ? depth - depthBeside(surface, offset, direction) : 0,
  };
}

/** A ray's hit on a point names the place on the ray. */
function placeOf({ object, point, index = 0 }: RayHit): Vector3 {
  const { position } = (object as Drawn).geometry?.attributes ?? {};
  if (!('isPoints' in object) || !position) return point.clone();
  return new Vector3().fromBufferAttribute(position, index ?? 0).applyMatrix4(object.matrixWorld);
}

/** How deep the surface lies there, if it goes on as flat as it is under the finger. */
function depthBeside({ distance, face, object }: RayHit, offset: Vector3, direction: Vector3): number {
  if (!face) return distance;
  const normal = face.normal.clone().transformDirection(object.matrixWorld);
  return distance - normal.dot(offset) / normal.dot(direction);
}
