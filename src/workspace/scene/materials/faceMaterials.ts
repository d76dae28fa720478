// Faces: one set for each render mode, and the flat faces of datum planes and sketch regions.
import { Colors } from '../colors.ts';
import { flat, metal, noDepth, offset, phong, unseen } from './pens.ts';

const preview = () => phong(Colors.ENTITY.PREVIEW, { transparent: true, opacity: 0.8 });

export const ShadedMaterialSet = {
  // Pulled in front of a body's own faces at the same place.
  preview: phong(Colors.ENTITY.PREVIEW, { transparent: true, opacity: 0.8, ...offset(-2, 0.05) }),
  normal: metal(Colors.ENTITY.DEFAULT),
};

export const ShadedWithoutEdgesMaterialSet = {
  preview: preview(),
  normal: metal(Colors.ENTITY.DEFAULT),
};

/** Faces that neither show nor hide anything. */
export const NotShadedMaterialSet = {
  preview: preview(),
  normal: flat(Colors.ENTITY.DEFAULT, { ...unseen, ...noDepth, ...offset(1, 0.05) }),
};

export const TranslucentMaterialSet = {
  preview: preview(),
  normal: metal(Colors.ENTITY.DEFAULT, { transparent: true, opacity: 0.3, depthWrite: false }),
};

export const ShadedWithHiddenEdgesSet = {
  preview: preview(),
  // Only what hides something itself can tell which edges are hidden.
  normal: metal(Colors.ENTITY.DEFAULT),
};

/** Faces that don't show but hide the edges behind them. */
export const NoHiddenLinesMaterialSet = {
  preview: preview(),
  normal: metal(Colors.ENTITY.DEFAULT, unseen),
};

const datumPlane = { transparent: true, opacity: 0.1, depthWrite: false, ...offset(-0.5, 0) };

export const DatumPlaneMaterials = {
  preview: flat(Colors.DATUM.PREVIEW_PLANE, datumPlane),
  normal: flat(Colors.DATUM.PLANE, datumPlane),
};

export const SketchRegionMaterials = {
  preview: flat(Colors.SKETCH_REGION.PREVIEW, { transparent: true, opacity: 0.15 }),
  normal: flat(Colors.SKETCH_REGION.NORMAL, { transparent: true, opacity: 0.15, ...noDepth }),
  outwork: flat(Colors.SKETCH_REGION.NORMAL, { transparent: true, opacity: 0.15, depthWrite: false }),
  highlight: flat(Colors.GENERAL.HIGHLIGHT, { transparent: true, opacity: 0.2, ...noDepth }),
};
