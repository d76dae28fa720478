import {
  type BufferGeometry,
  DoubleSide,
  MeshBasicMaterial,
  RepeatWrapping,
  TextureLoader,
  Texture as ThreeTexture,
} from 'three';
import { picture } from '../../../common/picture.ts';
import { sceneAccess } from '../sceneAccess.ts';

const constraintIcons = [
  'Coincident',
  'Horizontal',
  'Vertical',
  'Parallel',
  'Tangent',
  'Equal',
  'Perpendicular',
  'PointOnObject',
  'Fix',
  'Symmetry',
  'Offset',
  'Collinear',
  'Penetration',
  'Intersection',
] as const;
type ConstraintIcon = (typeof constraintIcons)[number];

const constraintImages = Object.fromEntries(
  constraintIcons.flatMap(name =>
    ['1', '2'].map(digit => [`sprite${name}${digit}`, `/images/sketch/constraint/${name}${digit}.png`]),
  ),
) as Record<`sprite${ConstraintIcon}${1 | 2}`, string>;

/** The image of each sprite and texture. */
export const TextureUrls = {
  spriteVertex: '/images/sprites/vertex.png',
  snowFlake: '/images/sprites/snowflake.png',
  snapPointTex: '/images/sprites/disc.png',
  spritePoint: '/images/sprites/point.png',
  spriteRectangle: '/images/sprites/rectangle.png',
  originPointTex: '/images/sprites/disc.png',
  ...constraintImages,
  clipLine: '/images/clipcovers/clipline.jpg',
  thread: '/images/thread/thread.jpg',
  spriteConvertEdge1: '/images/sketch/constraint/ConvertEdge1.svg',
  spriteConvertEdge2: '/images/sketch/constraint/ConvertEdge2.svg',
};
export type TextureKey = keyof typeof TextureUrls;

const loader = new TextureLoader();

/** The texture is there at once; the scene is drawn again when its image has arrived. */
export function loadTexture(path: string): ThreeTexture {
  // Scripts and tests build models without a page, where no image can be loaded.
  if (typeof document === 'undefined') return new ThreeTexture();
  return loader.load(picture(path.replace('/images/', '')), () => sceneAccess?.render());
}

function repeating(key: TextureKey, times: number): ThreeTexture {
  const texture = loadTexture(TextureUrls[key]);
  texture.wrapS = RepeatWrapping;
  texture.wrapT = RepeatWrapping;
  texture.repeat.set(times, times);
  return texture;
}

/** The lines of a hatched cut surface. Not called yet, so the picture isn't loaded before. */
export const Texture = () => repeating('clipLine', 50);

/** Never changed: clone it and give the clone the repeat of `textureWrap`. */
export const CosmeticThreadTexture = repeating('thread', 0.2);

/** The repeat that keeps the thread's density on faces of any size. */
export function textureWrap(geometry: BufferGeometry): number {
  if (!geometry.boundingSphere) geometry.computeBoundingSphere();
  return 2 / (geometry.boundingSphere?.radius ?? 1);
}

export const SketchPlaneMaterial = new MeshBasicMaterial({
  color: 0x9dcff9,
  transparent: true,
  opacity: 0.1,
  side: DoubleSide,
  depthWrite: false,
});
