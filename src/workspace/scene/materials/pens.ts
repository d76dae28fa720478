// Material sets are tables: each key names a look that is made with one of these pens.
import {
  DoubleSide,
  LineBasicMaterial,
  type LineBasicMaterialParameters,
  type LineDashedMaterialParameters,
  type Material,
  MeshBasicMaterial,
  type MeshBasicMaterialParameters,
  MeshPhongMaterial,
  type MeshPhongMaterialParameters,
  PointsMaterial,
  type PointsMaterialParameters,
} from 'three';
import { LineMaterial, type LineMaterialParameters } from 'three/addons/lines/LineMaterial.js';
import { DashedThinLineMaterial, DashedWideLineMaterial } from './dashedLines.ts';
import { SilhouetteMaterial } from './SilhouetteMaterial.ts';
import type { TextureKey } from './textures.ts';

/** Drawn over everything in front of it. */
export const noDepth = { depthTest: false, depthWrite: false };
export const onTop = { transparent: true, ...noDepth };
/** Not to be seen, but there for picking. */
export const unseen = { colorWrite: false };
/** Shifts a face back (positive) or forward, so that edges and overlays in its plane don't flicker. */
export const offset = (polygonOffsetFactor: number, polygonOffsetUnits: number) => ({
  polygonOffset: true,
  polygonOffsetFactor,
  polygonOffsetUnits,
});

/** The pictures that materials get when somebody first asks for them. */
export const pictures = new Map<Material, TextureKey>();

/** A square of `size` pixels that faces the viewer, filled with a sprite image. */
export const points = (
  color: number,
  size: number,
  texture?: TextureKey,
  more: PointsMaterialParameters = onTop,
) => {
  const material = new PointsMaterial({ color, size, ...more });
  if (texture) pictures.set(material, texture);
  return material;
};

export const phong = (color: number, more: MeshPhongMaterialParameters = {}) =>
  new MeshPhongMaterial({ color, side: DoubleSide, ...more });

/** A wide, soft highlight, as on machined metal. */
export const metal = (color: number, more: MeshPhongMaterialParameters = {}) =>
  phong(color, {
    emissive: 0x000000,
    specular: 0x2b2f36,
    shininess: 22,
    reflectivity: 0.4,
    ...offset(1, 0.05),
    ...more,
  });

export const flat = (color: number, more: MeshBasicMaterialParameters = {}) =>
  new MeshBasicMaterial({ color, side: DoubleSide, ...more });

export const thinLine = (color: number, more: LineBasicMaterialParameters = {}) =>
  new LineBasicMaterial({ color, ...more });

export const thinDashes = (color: number, scale: number, more: LineDashedMaterialParameters = {}) =>
  new DashedThinLineMaterial({ color, scale, dashSize: 1, gapSize: 2, ...more });

/** A thin line for `withSilhouettes`. */
export const silhouette = (color: number, more: LineBasicMaterialParameters = {}) =>
  new SilhouetteMaterial({ color, ...more });

/** A line of `linewidth` pixels. */
export const wideLine = (color: number, linewidth: number, more: LineMaterialParameters = onTop) =>
  new LineMaterial({ color, linewidth, ...more });

export const wideDashes = (
  color: number,
  linewidth: number,
  dashScale: number,
  more: LineMaterialParameters = {},
) =>
  new DashedWideLineMaterial({
    color,
    linewidth,
    dashed: true,
    dashScale,
    dashSize: 1,
    gapSize: 2,
    ...onTop,
    ...more,
  });
