// What hides what under a finger. This is decided nowhere else.
import { type OrthographicCamera, Vector3 } from 'three';
import { ElementType, RenderMode } from '../enums.ts';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';
import { sceneAccess } from '../sceneAccess.ts';
import type { RayHit } from '../types.ts';
import { pixelSize } from '../viewportLayout.ts';
import { hiddenDepth } from './dynamicRaycaster.ts';
import { elementOf, isFlatFace, isPlaneFace, placeOf, wholeElementOf } from './elementOf.ts';

const surfaces: ReadonlySet<ElementType | undefined> = new Set([
  ElementType.FACE,
  ElementType.MESH,
  ElementType.SURFACE,
]);

const opaque: ReadonlySet<RenderMode> = new Set([
  RenderMode.Shaded,
  RenderMode.ShadedWithoutEdges,
  RenderMode.NoHiddenLines,
]);

/** They are drawn over the model. */
export const annotations: readonly ElementType[] = [
  ElementType._3DDIMENSION,
  ElementType.DDIMENSION,
  ElementType.LABEL,
  ElementType.LABEL_TEXT,
];

/** Of a sketch and its points the user knows that they are inside the model. */
const alwaysFound: ReadonlySet<ElementType | undefined> = new Set([
  ElementType.CURVE,
  ElementType.POINT,
  ElementType.ORIGINPOINT,
  ...annotations,
]);

const ofBodies: ReadonlySet<ElementType | undefined> = new Set([ElementType.EDGE, ElementType.VERTEX]);

const isSurface = (hit: RayHit) => surfaces.has(elementOf(hit)?.type);

/** Of a model that is drawn by its edges alone, the user sees no surface but the cut of a section. */
export const isSeenSurface = (hit: RayHit) =>
  isSurface(hit) && (hit.isCap || sceneAccess?.renderMode !== RenderMode.NotShaded);

/** Whether something that is hit so much deeper than the surface in front of it is behind that, and not on it. */
export const isBehind = (hit: RayHit, depth: number, surface: RayHit, camera: OrthographicCamera) =>
  depth >= hiddenDepth(camera) || isUnderFlat(hit, surface, camera);

/** The edges of a flat face lie in its plane. Those right behind it are on the other side of thin sheet. */
function isUnderFlat(hit: RayHit, surface: RayHit, camera: OrthographicCamera): boolean {
  const { face, point, object } = surface;
  if (!face || !isFlatFace(surface) || !ofBodies.has(elementOf(hit)?.type)) return false;
  const normal = face.normal.clone().transformDirection(object.matrixWorld);
  const away = Math.sign(normal.dot(camera.getWorldDirection(new Vector3())));
  // Close to a detail of a large model, rounding alone is more than a pixel.
  const exactness = Math.max(pixelSize(camera) / 4, SceneBoundingBox.getBoundBoxSize() / 1e6);
  return placeOf(hit).sub(point).dot(normal) * away > exactness;
}

/**
 * Drops what lies behind the nearest thing that `hides` others, unless the render mode lets the user see through. The cut
 * of a section hides in every mode. Some things are found all the same: they are marked as lying behind.
 */
export function withoutHidden(hits: readonly RayHit[], hides = isSurface): readonly RayHit[] {
  const isOpaque = sceneAccess && opaque.has(sceneAccess.renderMode);
  const front = hits.find(hit => (isOpaque || hit.isCap) && hides(hit));
  if (!front || !sceneAccess) return hits;
  const { camera } = sceneAccess;
  return hits.flatMap(hit => {
    if (hit === front || hit.isSeen) return hit;
    const depth = hit.distance - front.distance;
    // Lines and points lie on a surface though they are hit a little behind it. Of surfaces only the nearest is seen.
    const isCovered = isPlaneFace(hit) || (isSurface(hit) && isSurface(front));
    if (isCovered ? depth < 0 : !isBehind(hit, depth, front, camera)) return hit;
    return isAlwaysFound(hit) ? { ...hit, isBehind: true } : [];
  });
}

export function isAlwaysFound(hit: RayHit): boolean {
  const owner: { type?: ElementType; datumPlaneRef?: unknown } | null = wholeElementOf(hit);
  return alwaysFound.has(owner?.type) || (owner?.type === ElementType.DATUMLINE && !owner.datumPlaneRef);
}
