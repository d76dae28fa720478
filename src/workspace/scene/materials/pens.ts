// Material sets are tables: each key names a look that is made with one of these pens.
import {
  type Color,
  DoubleSide,
  LineBasicMaterial,
  type LineBasicMaterialParameters,
  LineDashedMaterial,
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
import { eventBus } from '../../../common/eventBus.ts';
import { type ColorName, colorOf, Effect } from '../colors.ts';
import { DashedThinLineMaterial, DashedWideLineMaterial } from './dashedLines.ts';
import { EdgeMaterial } from './EdgeMaterial.ts';
import { MatInfo } from './MatInfo.ts';
import { MetalMaterial } from './MetalMaterial.ts';
import { SilhouetteMaterial } from './SilhouetteMaterial.ts';
import type { TextureKey } from './textures.ts';

/** Drawn over everything, even what lies in front of it. */
export const noDepth = { depthTest: false, depthWrite: false };
export const onTop = { transparent: true, ...noDepth };
/** Invisible, but it can be picked. */
export const unseen = { colorWrite: false };
/** Shifts a face back (positive) or forward, so that edges and overlays in its plane don't flicker. */
export const offset = (polygonOffsetFactor: number, polygonOffsetUnits: number) => ({
  polygonOffset: true,
  polygonOffsetFactor,
  polygonOffsetUnits,
});

/** An entry of the colour table, a fixed colour text, or none. */
type Paint = ColorName | `#${string}` | null;
const isName = (paint: Paint): paint is ColorName => paint !== null && !paint.startsWith('#');
const colored = (paint: Paint) => (paint === null ? {} : { color: isName(paint) ? colorOf(paint) : paint });

function look<M extends Material>(material: M, paint: Paint, texture?: TextureKey): MatInfo<M> {
  return new MatInfo(material, texture, isName(paint) ? paint : undefined);
}

/** A square of `size` pixels that faces the viewer, filled with a sprite image. */
export const points = (
  paint: Paint,
  size: number,
  texture?: TextureKey,
  more: PointsMaterialParameters = onTop,
) => look(new PointsMaterial({ ...colored(paint), size, ...more }), paint, texture);

export const phong = (paint: Paint, more: MeshPhongMaterialParameters = {}) =>
  look(new MeshPhongMaterial({ ...colored(paint), side: DoubleSide, ...more }), paint);

export const metal = (paint: Paint, more: MeshPhongMaterialParameters = {}) =>
  look(
    new MetalMaterial({
      ...colored(paint),
      side: DoubleSide,
      emissive: Effect.METAL.EMISSIVE,
      specular: Effect.METAL.SPECULAR,
      shininess: Effect.METAL.SHININESS,
      reflectivity: Effect.METAL.REFLECTIVITY,
      ...offset(1, 0.05),
      ...more,
    }),
    paint,
  );

export const flat = (paint: Paint, more: MeshBasicMaterialParameters = {}) =>
  look(new MeshBasicMaterial({ ...colored(paint), side: DoubleSide, ...more }), paint);

export const thinLine = (paint: Paint, more: LineBasicMaterialParameters = {}) =>
  look(new LineBasicMaterial({ ...colored(paint), ...more }), paint);

export const edge = (paint: Paint) => look(new EdgeMaterial(colored(paint)), paint);

export const thinDashes = (paint: Paint, scale: number, more: LineDashedMaterialParameters = {}) =>
  look(new DashedThinLineMaterial({ ...colored(paint), scale, dashSize: 1, gapSize: 2, ...more }), paint);

/** A thin line for `withSilhouettes`. */
export const silhouette = (paint: Paint, more: LineBasicMaterialParameters = {}) =>
  look(new SilhouetteMaterial({ ...colored(paint), ...more }), paint);

/** For callers that copy it and fit the copy's dashes to the zoom themselves, from the sizes given here. */
export const dashesToCopy = (paint: Paint) =>
  look(new LineDashedMaterial({ ...colored(paint), scale: 1, dashSize: 1, gapSize: 2, ...onTop }), paint);

/** A line of `linewidth` pixels. */
export const wideLine = (paint: Paint, linewidth: number, more: LineMaterialParameters = onTop) =>
  look(new LineMaterial({ ...colored(paint), linewidth, ...more }), paint);

export const wideDashes = (
  paint: Paint,
  linewidth: number,
  dashScale: number,
  more: LineMaterialParameters = {},
) =>
  look(
    new DashedWideLineMaterial({
      ...colored(paint),
      linewidth,
      dashed: true,
      dashScale,
      dashSize: 1,
      gapSize: 2,
      ...onTop,
      ...more,
    }),
    paint,
  );

type Looks = Record<string, MatInfo>;

/**
 * A set colours its materials again when a new colour scheme is announced; `recolored` adds what the scheme
 * gives it beyond that.
 */
export function materialSet<N extends string, L extends Looks>(
  name: N,
  looks: L,
  recolored?: (looks: L) => void,
): { name: N } & L {
  eventBus.on('updateColorSchema', () => {
    for (const { material, color } of Object.values(looks))
      if (color) (material as Material & { color: Color }).color.set(colorOf(color));
    recolored?.(looks);
  });
  return { name, ...looks };
}

/** Dotted copies that exist already take the colour and width of their line. */
export function recolorDots(looks: Looks): void {
  for (const { material } of Object.values(looks)) {
    if (!(material instanceof DashedWideLineMaterial || material instanceof DashedThinLineMaterial)) continue;
    material.dotMaterial?.color.copy(material.color);
    if (material.dotMaterial) material.dotMaterial.linewidth = material.linewidth;
  }
}

export function setLineWidths(looks: Looks, width: number, keys: readonly string[]): void {
  for (const key of keys) {
    const material = looks[key]?.material as (Material & { linewidth: number }) | undefined;
    if (material) material.linewidth = width;
  }
}
