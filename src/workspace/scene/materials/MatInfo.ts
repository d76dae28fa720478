import type { Material } from 'three';
import type { ColorName } from '../colors.ts';
import type { TextureKey } from './textures.ts';

/** One look of a material set: a shared material and the sprite image that it shows, if any. */
export class MatInfo<M extends Material = Material> {
  readonly material: M;
  readonly texture?: TextureKey;
  /** The entry of the colour scheme that colours it. Without one it keeps its colour. */
  readonly color?: ColorName;

  constructor(material: M, texture?: TextureKey, color?: ColorName) {
    this.material = material;
    this.texture = texture;
    this.color = color;
  }
}
