// The face materials of bodies: one for each colour, opacity and texture, shared by every mesh that asks.
import { Color, type ColorRepresentation, type MeshPhongMaterial } from 'three';
import { FlatShadingMode } from '../displayToggles.ts';
import { textureStore } from './appearanceTextures.ts';
import { ShadedMaterialSet } from './faceMaterials.ts';
import { CosmeticThreadTexture } from './textures.ts';

const keyOf = (color: Color, opacity: number, textureName: string) =>
  `${color.getHexString()}${opacity}${textureName}`;

export class EntityMaterialStore {
  private readonly materialMap = new Map<string, MeshPhongMaterial>();

  constructor() {
    this.addMaterial(ShadedMaterialSet.normal.material);
  }

  /** The renderer ends with its scene. Materials that it still listens to would keep it in memory. */
  release(): void {
    for (const material of this.materialMap.values()) {
      material.map?.dispose();
      material.dispose();
    }
  }

  /** Without a colour the material is white. A texture that the catalogue lacks is left out. */
  tryGetMaterial(
    colour: ColorRepresentation | null | undefined,
    opacity: number,
    textureName = '',
  ): MeshPhongMaterial {
    const color = new Color(colour ?? 0xffffff);
    const texture = isKnown(textureName) ? textureName : '';
    const material =
      this.materialMap.get(keyOf(color, opacity, texture)) ?? this.make(color, opacity, texture);
    if (material.flatShading !== FlatShadingMode) {
      material.flatShading = FlatShadingMode;
      material.needsUpdate = true;
    }
    return material;
  }

  /** Replaces a material of the same colour, opacity and texture. */
  addMaterial(material: MeshPhongMaterial): void {
    this.materialMap.set(keyOf(material.color, material.opacity, material.map?.name ?? ''), material);
  }

  // Made from the look of the shaded mode. A body that is first seen in another render mode would otherwise keep the
  // look of that mode.
  private make(color: Color, opacity: number, textureName: string): MeshPhongMaterial {
    const material = ShadedMaterialSet.normal.material.clone();
    material.color.copy(color);
    material.opacity = opacity;
    if (opacity < 1) {
      material.transparent = true;
      material.depthWrite = false;
      // Glass that touches another face would flicker there.
      material.polygonOffsetFactor = 1.5;
    }
    const texture =
      textureName === 'thread' ? CosmeticThreadTexture.clone() : textureStore.getTextureByName(textureName);
    if (texture) {
      texture.name = textureName;
      texture.repeat.set(1, 1);
      texture.needsUpdate = true;
      material.map = texture;
    }
    this.addMaterial(material);
    return material;
  }
}

const isKnown = (textureName: string) =>
  textureName === 'thread' || textureStore.searchTextureByName(textureName) !== null;

export const entityMaterialStore = new EntityMaterialStore();
