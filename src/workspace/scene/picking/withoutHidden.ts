import { ElementType } from '../enums.ts';
import { scene } from '../sceneAccess.ts';
import type { RayHit } from '../types.ts';
import { hiddenDepth } from './dynamicRaycaster.ts';
import { elementOf, opaque } from './PickResolver.ts';

const { FACE, MESH, SURFACE, EDGE, VERTEX, SKETCHREGION, DATUMPLANE } = ElementType;
type Types = ReadonlySet<ElementType | undefined>;
const surfaces: Types = new Set([FACE, MESH, SURFACE]);
const others: Types = new Set([EDGE, VERTEX, SKETCHREGION, DATUMPLANE]);

/** Of all surfaces under the finger the user sees only the nearest, whatever it belongs to. */
export function withoutHidden(hits: readonly RayHit[]): readonly RayHit[] {
  const isOpaque = scene && opaque.has(scene.renderMode);
  const nearest = hits.find(hit => (isOpaque || hit.isCap) && surfaces.has(elementOf(hit)?.type));
  if (!nearest || !scene) return hits;
  const hiddenFrom = nearest.distance + hiddenDepth(scene.camera);
  return hits.filter(hit => {
    const type = elementOf(hit)?.type;
    return surfaces.has(type) ? hit === nearest : !others.has(type) || hit.distance < hiddenFrom;
  });
}
