// One shared material for each look of the workspace. Whoever needs a look of their own clones the material.
import type { Material, OrthographicCamera, Texture } from 'three';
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
import type { MatInfo } from './MatInfo.ts';
import {
  MatchPointMaterials,
  OriginPointMaterials,
  PointMaterials,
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
  PointMaterials,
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
  MatchPointMaterials,
};
type Sets = typeof sets;
type MaterialSetName = keyof Sets;
type MaterialKey<S extends MaterialSetName> = Exclude<keyof Sets[S], 'name'>;
type MaterialOf<Info> = Info extends MatInfo<infer M> ? M : never;

const faceSets = {
  [RenderMode.Shaded]: 'ShadedMaterialSet',
  [RenderMode.ShadedWithoutEdges]: 'ShadedWithoutEdgesMaterialSet',
  [RenderMode.NotShaded]: 'NotShadedMaterialSet',
  [RenderMode.Translucent]: 'TranslucentMaterialSet',
  [RenderMode.ShadedWithHiddenEdges]: 'ShadedWithHiddenEdgesSet',
  [RenderMode.NoHiddenLines]: 'NoHiddenLinesMaterialSet',
} as const;

export class MaterialStore {
  private readonly materials = new Map<string, Map<string, MatInfo>>();
  private readonly textures = new Map<TextureKey, Texture>();
  private readonly dashedLines = new Set<DashedMaterial>();

  constructor() {
    for (const set of Object.values(sets)) this.registerMaterialSet(set);
    eventBus.on('attenuateSize', camera => this.fitDashes(camera));
  }

  /** Undefined for a set or a key that nobody has registered. */
  getMaterial<S extends MaterialSetName, K extends MaterialKey<S>>(set: S, key: K): MaterialOf<Sets[S][K]>;
  getMaterial(set: string, key: string): Material | undefined;
  getMaterial(set: string, key: string): Material | undefined {
    const info = this.materials.get(set)?.get(key);
    if (info?.texture) this.giveTexture(info.material, info.texture);
    return info?.material;
  }

  /** The face look of a render mode; any other value gives that of `Shaded`. */
  getMaterialByRenderMode(mode: RenderMode | undefined, key: 'preview' | 'normal') {
    return this.getMaterial(faceSets[mode ?? RenderMode.Shaded] ?? 'ShadedMaterialSet', key);
  }

  /** A second set of the same name is merged into the first. */
  registerMaterialSet(set: { name?: string }): void {
    const { name, ...looks } = set;
    if (!name) {
      console.error('materialset missing name');
      return;
    }
    const registered = this.materials.get(name) ?? new Map<string, MatInfo>();
    this.materials.set(name, registered);
    for (const [key, info] of Object.entries(looks as Record<string, MatInfo>)) {
      registered.set(key, info);
      const { material } = info;
      if (material instanceof DashedWideLineMaterial || material instanceof DashedThinLineMaterial)
        this.dashedLines.add(material);
    }
  }

  /** The renderer ends with its scene. Materials that it still listens to would keep it in memory. */
  release(): void {
    for (const set of this.materials.values())
      for (const { material } of set.values())
        for (const copy of [material, ...copiesOf(material)]) copy.dispose();
    for (const texture of this.textures.values()) texture.dispose();
  }

  private giveTexture(material: Material, key: TextureKey): void {
    const textured = material as Material & { map?: Texture | null };
    if (textured.map) return;
    let texture = this.textures.get(key);
    if (!texture) {
      texture = loadTexture(TextureUrls[key]);
      this.textures.set(key, texture);
    }
    textured.map = texture;
    textured.needsUpdate = true;
  }

  /** Dashes keep their length on the screen: at zoom 2 a dash of 1 and a gap of 2. */
  private fitDashes(camera: OrthographicCamera): void {
    const dash = 2 / camera.zoom;
    for (const line of this.dashedLines) {
      setDash(line, dash);
      if (line.dotMaterial) setDash(line.dotMaterial, dash);
    }
  }
}

function setDash(line: DashedMaterial, dash: number): void {
  line.dashSize = dash;
  line.gapSize = 2 * dash;
}

/** Copies of a shared material that were made at their first use and are shared too. */
function copiesOf(material: Material): Material[] {
  const { dotMaterial, highlightMaterial, selectMaterial } = material as Material & Record<string, Material>;
  return [dotMaterial, highlightMaterial, selectMaterial].filter(copy => copy !== undefined);
}

export const materialStore = new MaterialStore();

// Every part shows its origin. Its image is loaded together with the model, so that the first frame has it.
materialStore.getMaterial('OriginPointMaterials', 'normal');
