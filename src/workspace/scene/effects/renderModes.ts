// How each render mode shows the faces and edges of the model. Only bodies are restyled: sketches, datums and what
// carries `noRenderMode` look the same in all modes.
import { LineSegments, type Material, type MeshPhongMaterial, type Object3D } from 'three';
import { RenderMode } from '../enums.ts';
import { entityMaterialStore } from '../materials/entityMaterialStore.ts';
import { materialStore } from '../materials/materialStore.ts';
import { type FaceMesh, isFaceMesh } from '../merging/faceMesh.ts';
import { sceneAccess } from '../sceneAccess.ts';
import { plainEdges, withSilhouettes } from './silhouettes.ts';

const { Shaded, NotShaded, Translucent, ShadedWithHiddenEdges, NoHiddenLines, ShadedWithoutEdges } =
  RenderMode;

export function applyRenderMode(mode: RenderMode, objects: readonly Object3D[] = shownObjects()): void {
  const edges = edgeLook(mode);
  for (const object of objects) {
    if (object.noRenderMode) continue;
    const faces = object.children.filter(isFaceMesh).filter(face => !face.noRenderMode);
    for (const child of object.children)
      if (isEdges(child) && !child.noRenderMode) showEdges(child, edges, hasSilhouettes(mode) ? faces : null);
    for (const face of faces) face.material = faceLook(mode, face.material0);
    sceneAccess?.entityGroup.bodyChanged(object);
  }
}

const shownObjects = () => sceneAccess?.entityGroup.children ?? [];

/** Wide lines are meshes. */
const isEdges = (object: Object3D): object is LineSegments => object instanceof LineSegments;

export const hasFaces = (mode: RenderMode) => mode !== NotShaded && mode !== NoHiddenLines;

/** Modes in which the shades of faces don't tell the shape of a body, or not enough. */
const hasSilhouettes = (mode: RenderMode) => mode !== Shaded && mode !== ShadedWithoutEdges;

function faceLook(mode: RenderMode, own: MeshPhongMaterial): Material {
  if (!hasFaces(mode)) return materialStore.getMaterialByRenderMode(mode, 'normal');
  if (mode !== Translucent) return own;
  const { opacity } = materialStore.getMaterialByRenderMode(mode, 'normal');
  return entityMaterialStore.tryGetMaterial(own.color.getHex(), opacity);
}

function edgeLook(mode: RenderMode): Material | Material[] {
  if (mode === ShadedWithoutEdges) return materialStore.getMaterial('EdgeMaterials', 'hidden');
  const seen = materialStore.getMaterial('EdgeMaterials', hasSilhouettes(mode) ? 'silhouette' : 'outwork');
  if (mode !== ShadedWithHiddenEdges) return seen;
  return [seen, materialStore.getMaterial('EdgeMaterials', 'hiddenLine')];
}

/**
 * Lines with two materials are drawn once with each: where they are seen, and where something hides them. The lines get
 * the silhouettes of the `outlined` faces.
 */
function showEdges(
  edges: LineSegments,
  look: Material | Material[],
  outlined: readonly FaceMesh[] | null,
): void {
  const before = edges.geometry;
  const own = plainEdges(before);
  edges.material = look;
  if ((own !== before) !== (outlined !== null)) {
    edges.geometry = outlined ? withSilhouettes(own, outlined) : own;
    before.dispose();
  }
  if (Array.isArray(look) && edges.geometry.groups.length === 0)
    for (const place of look.keys()) edges.geometry.addGroup(0, Number.POSITIVE_INFINITY, place);
}
