// How each render mode shows the faces and edges of the model. Only bodies are restyled: sketches, datums and what
// carries `noRenderMode` look the same in all modes.
import { LineSegments, type Material, type MeshPhongMaterial, type Object3D } from 'three';
import { RenderMode } from '../enums.ts';
import { entityMaterialStore } from '../materials/entityMaterialStore.ts';
import { materialStore } from '../materials/materialStore.ts';
import { scene } from '../sceneAccess.ts';
import { isFaceMesh } from './faceMesh.ts';

const { NotShaded, Translucent, ShadedWithHiddenEdges, NoHiddenLines, ShadedWithoutEdges } = RenderMode;

export function applyRenderMode(mode: RenderMode, objects: readonly Object3D[] = shownObjects()): void {
  const edges = edgeLook(mode);
  for (const object of objects) {
    if (object.noRenderMode) continue;
    for (const child of object.children) {
      if (child.noRenderMode) continue;
      if (isEdges(child)) showEdges(child, edges);
      else if (isFaceMesh(child)) child.material = faceLook(mode, child.material0);
    }
  }
}

const shownObjects = () => scene?.entityGroup.children ?? [];

/** Wide lines are meshes. */
const isEdges = (object: Object3D): object is LineSegments => object instanceof LineSegments;

function faceLook(mode: RenderMode, own: MeshPhongMaterial): Material {
  if (mode !== NotShaded && mode !== NoHiddenLines && mode !== Translucent && mode !== ShadedWithHiddenEdges)
    return own;
  const look = materialStore.getMaterialByRenderMode(mode, 'normal');
  if (mode === NotShaded || mode === NoHiddenLines) return look;
  return entityMaterialStore.tryGetMaterial(own.color.getHex(), look.opacity);
}

function edgeLook(mode: RenderMode): Material | Material[] {
  if (mode === ShadedWithoutEdges) return materialStore.getMaterial('EdgeMaterials', 'hidden');
  const seen = materialStore.getMaterial('EdgeMaterials', 'outwork');
  if (mode !== ShadedWithHiddenEdges) return seen;
  return [seen, materialStore.getMaterial('EdgeMaterials', 'hiddenLine')];
}

/** Lines with two materials are drawn once with each: where they are seen, and where something hides them. */
function showEdges(edges: LineSegments, look: Material | Material[]): void {
  const { geometry } = edges;
  if (Array.isArray(look) && geometry.groups.length === 0)
    for (const place of look.keys()) geometry.addGroup(0, Number.POSITIVE_INFINITY, place);
  edges.material = look;
}
