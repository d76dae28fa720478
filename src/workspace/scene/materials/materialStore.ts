// One shared material for each look of the workspace. Whoever needs a look of their own clones the material.
import type { Material, OrthographicCamera, PointsMaterial, Texture } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { RenderMode } from '../enums.ts';
import { ConstraintMaterials } from './constraintMaterials.ts';
import { type DashedMaterial, DashedThinLineMaterial, DashedWideLineMaterial } from './dashedLines.ts';
import { DatumLineMaterials, DatumPlaneEdgeMaterials } from './datumMaterials.ts';
import { Curve3DMaterials, Edge2Materials, EdgeMaterials } from './edgeMaterials.ts';
import {
  DatumPlaneMaterials,
  NoHiddenLinesMaterialSet,
  NotShadedMaterialSet,
  ShadedMaterialSet,
  ShadedWithHiddenEdgesSet,
  ShadedWithoutEdgesMaterialSet,
  SketchRegionMaterials,
  TranslucentMaterialSet,
} from './faceMaterials.ts';
import { pictures } from './pens.ts';
import {
  OriginPointMaterials,
  PreviewGeoMaterials,
  SnapPointMaterials,
  VertexMaterials,
} from './pointMaterials.ts';
import { ReferenceMaterials, SketchCurveMaterials } from './sketchLineMaterials.ts';
import { loadTexture, type TextureKey, TextureUrls } from './textures.ts';

const sets = {
  ConstraintMaterials,
  Curve3DMaterials,
  DatumLineMaterials,
  DatumPlaneEdgeMaterials,
  DatumPlaneMaterials,
  Edge2Materials,
  EdgeMaterials,
  NotShadedMaterialSet,
  PreviewGeoMaterials,
  ReferenceMaterials,
  ShadedMaterialSet,
  NoHiddenLinesMaterialSet,
  ShadedWithHiddenEdgesSet,
  ShadedWithoutEdgesMaterialSet,
  SketchCurveMaterials,
  SketchRegionMaterials,
  SnapPointMaterials,
  TranslucentMaterialSet,
  VertexMaterials,
  OriginPointMaterials,
};
type Sets = typeof sets;

const faceSets = {
  [RenderMode.Shaded]: 'ShadedMaterialSet',
  [RenderMode.ShadedWithoutEdges]: 'ShadedWithoutEdgesMaterialSet',
  [RenderMode.NotShaded]: 'NotShadedMaterialSet',
  [RenderMode.Translucent]: 'TranslucentMaterialSet',
  [RenderMode.ShadedWithHiddenEdges]: 'ShadedWithHiddenEdgesSet',
  [RenderMode.NoHiddenLines]: 'NoHiddenLinesMaterialSet',
} as const;

const materials: readonly Material[] = Object.values(sets).flatMap(set => Object.values<Material>(set));
const isDashed = (material: Material): material is DashedMaterial =>
  material instanceof DashedWideLineMaterial || material instanceof DashedThinLineMaterial;
const dashedLines = materials.filter(isDashed);

class MaterialStore {
  private readonly textures = new Map<TextureKey, Texture>();

  constructor() {
    eventBus.on('zoomChange', fitDashes);
  }

  getMaterial<S extends keyof Sets, K extends keyof Sets[S]>(set: S, key: K): Sets[S][K] {
    const material = sets[set][key];
    const image = pictures.get(material as Material);
    if (image) this.giveTexture(material as PointsMaterial, image);
    return material;
  }

  /** The face look of a render mode. */
  getMaterialByRenderMode(mode: RenderMode = RenderMode.Shaded, key: 'preview' | 'normal') {
    return this.getMaterial(faceSets[mode], key);
  }

  /** The renderer ends with its scene, and a material that it still follows would keep it alive. */
  release(): void {
    for (const material of materials) for (const copy of [material, ...copiesOf(material)]) copy.dispose();
    for (const texture of this.textures.values()) texture.dispose();
  }

  private giveTexture(material: PointsMaterial, key: TextureKey): void {
    if (material.map) return;
    let texture = this.textures.get(key);
    if (!texture) {
      texture = loadTexture(TextureUrls[key]);
      this.textures.set(key, texture);
    }
    material.map = texture;
    material.needsUpdate = true;
  }
}

/** Dashes keep their length on the screen: at zoom 2 a dash of 1 and a gap of 2. */
function fitDashes(camera: OrthographicCamera): void {
  const dash = 2 / camera.zoom;
  for (const line of dashedLines) {
    setDash(line, dash);
    if (line.dotMaterial) setDash(line.dotMaterial, dash);
  }
}

function setDash(line: DashedMaterial, dash: number): void {
  line.dashSize = dash;
  line.gapSize = 2 * dash;
}

/** What was made from a shared material on first use and is shared like it. */
function copiesOf(material: Material): Material[] {
  const { dotMaterial, highlightMaterial, selectMaterial } = material as Material & Record<string, Material>;
  return [dotMaterial, highlightMaterial, selectMaterial].filter(copy => copy !== undefined);
}

export const materialStore = new MaterialStore();

// Every part shows its origin. The picture of it comes while the model does, so that the first frame has it.
materialStore.getMaterial('OriginPointMaterials', 'normal');
