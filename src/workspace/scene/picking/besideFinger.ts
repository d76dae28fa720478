// A finger covers what it touches and comes down some pixels beside it. So it means the nearest line and the nearest
// point around it. Past half of the way from an edge to the middle of a face it means the face.
import type { OrthographicCamera, Ray, Vector3 } from 'three';
import { ElementType } from '../enums.ts';
import { Element } from '../registry/Element.ts';
import { PointOnCurveType } from '../sketchPlane/pointTypes.ts';
import type { ElementView, RayHit } from '../types.ts';
import { pixelSize } from '../viewportLayout.ts';
import { mouseReach } from './dynamicRaycaster.ts';
import { elementOf, placeOf } from './elementOf.ts';
import { isBehind, isSeenSurface } from './hiding.ts';

/** How far around a finger a line or a point is taken, in pixels. */
export const usualReach = 9;

/** Half-way to the middle of a face, the line on its other side is three times as far as the nearest. */
const halfWay = 3;
export const fingerSearch = (camera: OrthographicCamera, reach: number) =>
  halfWay * reach * pixelSize(camera);

/** Points that are closer to each other than this lie at one place, in pixels. */
const onePlace = 0.01;

/** A hit on a line or a point. */
interface Thin {
  hit: RayHit;
  /** The shortest way from the ray to the hit. */
  offset: Vector3;
  aside: number;
  /** How deep it lies behind the surface under the finger. */
  behind: number;
}

/** These points belong to an edge or a curve. */
const ofLines: ReadonlySet<ElementType | undefined> = new Set([ElementType.VERTEX, ElementType.POINTONCURVE]);

const isPoint = ({ object }: RayHit) => 'isPoints' in object;
const isThin = (hit: RayHit) => isPoint(hit) || 'isLine' in hit.object;

/** Leaves only those hits that the finger may mean. */
export function takeBesideFinger(
  hits: readonly RayHit[],
  ray: Ray,
  camera: OrthographicCamera,
  reach: number,
): RayHit[] {
  const near = mouseReach(camera);
  const far = reach * pixelSize(camera);
  const surface = hits.find(isSeenSurface);
  const thin = hits.filter(isThin).map(hit => measure(hit, ray, surface));
  // Beside the model, the lines of its outline lie over each other, and the user sees the front one. The pieces of one curve
  // are equally far away, so there the distance from the finger decides.
  const pixels = (length: number) => Math.round(length / pixelSize(camera));
  const nearestFirst = (a: Thin, b: Thin) =>
    (!surface && (pixels(a.aside) - pixels(b.aside) || pixels(a.hit.distance) - pixels(b.hit.distance))) ||
    a.aside - b.aside;
  const seen = thin
    .filter(
      ({ hit, behind }) => !(surface && isBehind(hit, behind, surface, camera)) && !isOnlyHitDirectly(hit),
    )
    .sort(nearestFirst);
  const [points, lines] = [seen.filter(({ hit }) => isPoint(hit)), seen.filter(({ hit }) => !isPoint(hit))];
  const line = lines[0];
  // Several points may lie at one place, such as the origin and the middle of a line, and the sign of a constraint beside
  // them. Whoever looks for one kind finds it.
  const places = points.filter(({ hit }) => elementOf(hit)?.type !== ElementType.CONSTRAINT);
  const here = places.filter(({ aside }) => aside - (places[0]?.aside ?? 0) < onePlace * pixelSize(camera));

  const isTaken = (one: Thin) =>
    here.includes(one) || one === points[0] || one === line
      ? one.aside <= far
      : // Lines may cross right under the finger.
        one.aside <= near && !points.includes(one);
  const yieldsTo = (one: Thin) => {
    if (here.includes(one) && line && coversShort(one, line)) return elementOf(line.hit)?.type;
    const isFace = isPoint(one.hit)
      ? isBetween(points) || (one.aside > near && isBetween(lines))
      : isBetween(lines);
    return surface && isFace ? elementOf(surface)?.type : undefined;
  };
  const meant = thin.filter(isTaken).map(one => {
    const { hit, aside, behind } = one;
    // On a steep face an edge beside the finger lies much deeper, though nothing hides it.
    const depth = aside > near ? Math.max(0, behind) : behind;
    const distance = surface ? surface.distance + depth : hit.distance;
    return { ...hit, distance, yieldsTo: yieldsTo(one), isByFinger: true };
  });
  return [...hits.filter(hit => !isThin(hit)), ...meant];
}

/** True if the finger lies in the middle between the nearest line and another one on its other side. */
function isBetween([nearest, ...others]: readonly Thin[]): boolean {
  return others.some(
    ({ aside, offset }) => nearest && aside < halfWay * nearest.aside && offset.dot(nearest.offset) < 0,
  );
}

/** The ends of a short edge would take every touch of the edge. */
function coversShort(point: Thin, line: Thin): boolean {
  const { length = Number.POSITIVE_INFINITY } = elementOf(line.hit)?.params ?? {};
  if (!ofLines.has(elementOf(point.hit)?.type)) return false;
  return line.aside < point.aside / 2 && 8 * point.aside > length;
}

/**
 * These must be hit exactly. Datums are as long as the model and would cover the faces beside them, and the middle of
 * an edge would cover the edge.
 */
function isOnlyHitDirectly(hit: RayHit): boolean {
  const element: (ElementView & { pntType?: PointOnCurveType }) | null = elementOf(hit);
  if (element?.type === ElementType.POINTONCURVE)
    return (
      element.pntType === PointOnCurveType.Middle &&
      Element.findElementRefofElement(element).type === ElementType.EDGE
    );
  return datums.has(element?.type);
}

const datums: ReadonlySet<ElementType | undefined> = new Set([
  ElementType.DATUMLINE,
  ElementType.DATUMPLANE,
  ElementType.DATUMPLANEPOINT,
]);

function measure(hit: RayHit, { origin, direction }: Ray, surface?: RayHit): Thin {
  const offset = placeOf(hit).sub(origin);
  const depth = offset.dot(direction);
  offset.addScaledVector(direction, -depth);
  const behind = surface ? depth - depthBeside(surface, offset, direction) : 0;
  return { hit, offset, aside: offset.length(), behind };
}

/** How deep the surface lies at that place, if it goes on as flat as it is under the finger. */
function depthBeside({ distance, face, object }: RayHit, offset: Vector3, direction: Vector3): number {
  if (!face) return distance;
  const normal = face.normal.clone().transformDirection(object.matrixWorld);
  return distance - normal.dot(offset) / normal.dot(direction);
}
