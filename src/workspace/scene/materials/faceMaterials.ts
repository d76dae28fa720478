// Faces: one set for each render mode, and the flat faces of datum planes and sketch regions.
import { flat, materialSet, metal, noDepth, offset, phong, unseen } from './pens.ts';

const preview = () => phong('ENTITY.PREVIEW', { transparent: true, opacity: 0.8 });

export const ShadedMaterialSet = materialSet('ShadedMaterialSet', {
  // Pulled in front of a body's own faces at the same place.
  preview: phong('ENTITY.PREVIEW', { transparent: true, opacity: 0.8, ...offset(-2, 0.05) }),
  normal: metal('ENTITY.DEFAULT'),
});

export const ShadedWithoutEdgesMaterialSet = materialSet('ShadedWithoutEdgesMaterialSet', {
  preview: preview(),
  normal: metal('ENTITY.DEFAULT'),
});

/** Faces that neither show nor hide anything. */
export const NotShadedMaterialSet = materialSet('NotShadedMaterialSet', {
  preview: preview(),
  normal: flat('ENTITY.DEFAULT', { ...unseen, ...noDepth, ...offset(1, 0.05) }),
});

export const TranslucentMaterialSet = materialSet('TranslucentMaterialSet', {
  preview: preview(),
  normal: metal('ENTITY.DEFAULT', { transparent: true, opacity: 0.3, depthWrite: false }),
});

export const ShadedWithHiddenEdgesSet = materialSet('ShadedWithHiddenEdgesSet', {
  preview: preview(),
  // Hidden edges can only be told apart if the faces in front of them hide something.
  normal: metal('ENTITY.DEFAULT'),
});

/** Faces that don't show but hide the edges behind them. */
export const NoHiddenLinesMaterialSet = materialSet('NoHiddenLinesMaterialSet', {
  preview: preview(),
  normal: metal('ENTITY.DEFAULT', unseen),
});

const datumPlane = { transparent: true, opacity: 0.1, depthWrite: false, ...offset(-0.5, 0) };

export const DatumPlaneMaterials = materialSet('DatumPlaneMaterials', {
  preview: flat('DATUM.PREVIEW_PLANE', datumPlane),
  normal: flat('DATUM.PLANE', datumPlane),
});

export const SketchRegionMaterials = materialSet('SketchRegionMaterials', {
  preview: flat('SKETCH_REGION.PREVIEW', { transparent: true, opacity: 0.15 }),
  normal: flat('SKETCH_REGION.NORMAL', { transparent: true, opacity: 0.15, ...noDepth }),
  outwork: flat('SKETCH_REGION.NORMAL', { transparent: true, opacity: 0.15, depthWrite: false }),
  highlight: flat('GENERAL.HIGHLIGHT', { transparent: true, opacity: 0.2, ...noDepth }),
});
