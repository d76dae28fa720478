// Vertices, sketch points, snap points, the origin, match points, and the shapes of a sketch preview.
import { pointSize } from '../enums.ts';
import { dashesToCopy, materialSet, onTop, points, thinLine, unseen, wideDashes } from './pens.ts';

/**
 * Takes the place of the default `onTop`, so the depth test stays on and faces in front can hide
 * these points.
 */
const behindFaces = { transparent: true };
const { normal, originPoint, snowFlake, skipPoint, viewEffect, relatedViewEffect } = pointSize;

export const PointMaterials = materialSet('PointMaterials', {
  normal: points('POINT.NORMAL', 7, 'spritePoint'),
  highlight: points('GENERAL.HIGHLIGHT', 10, 'spritePoint'),
  selected: points('GENERAL.SELECT', 10, 'spritePoint'),
  outwork: points('POINT.OUTWORK', 7, 'spritePoint', behindFaces),
});

/**
 * Spreading this table into `VertexMaterials` passes on the same objects, so a size set through
 * either table counts for both.
 */
const flakes = {
  snowFlake: points('SKETCH.NORMAL', snowFlake, 'snowFlake'),
  outworkSnowFlake: points('SKETCH.OUTWORK', snowFlake, 'snowFlake'),
  fixSnowFlakePoint: points('SKETCH.FIX', snowFlake, 'snowFlake'),
  overSnowFlakePoint: points('SKETCH.OVER', snowFlake, 'snowFlake'),
  errorSnowFlakePoint: points('SKETCH.ERROR', snowFlake, 'snowFlake'),
  highlightSnowFlake: points('GENERAL.HIGHLIGHT', snowFlake + viewEffect, 'snowFlake'),
  selectedSnowFlake: points('GENERAL.SELECT', snowFlake + viewEffect, 'snowFlake'),
  refHighlightSnowFlake: points('CONSTRAINT.REF_HIGHLIGHT', snowFlake + relatedViewEffect, 'snowFlake'),
  refSelectedSnowFlake: points('CONSTRAINT.REF_SELECT', snowFlake + relatedViewEffect, 'snowFlake'),
};
/**
 * Sizes as they stand when the module loads, before a new colour scheme is announced. Each pair
 * holds the shared material itself, not a copy, so the callback below can write to it.
 */
const flakeSizes = Object.values(flakes).map(({ material }) => [material, material.size] as const);

/**
 * An options object replaces `onTop` as a whole, which is why `preview` spreads it again beside
 * its opacity. `hidden` has no paint and no image: a scheme change leaves it alone, and it writes
 * no colour.
 */
export const VertexMaterials = materialSet(
  'VertexMaterials',
  {
    preview: points('SKETCH.PREVIEW', normal, 'spriteVertex', { ...onTop, opacity: 0.5 }),
    fix: points('SKETCH.FIX', normal, 'spriteVertex'),
    normal: points('SKETCH.NORMAL', normal, 'spriteVertex'),
    over: points('SKETCH.OVER', normal, 'spriteVertex'),
    error: points('SKETCH.ERROR', normal, 'spriteVertex'),
    highlight: points('GENERAL.HIGHLIGHT', normal + viewEffect, 'spriteVertex'),
    selected: points('GENERAL.SELECT', normal + viewEffect, 'spriteVertex'),
    relatedHighlight: points('GENERAL.HIGHLIGHT', normal + relatedViewEffect, 'spriteVertex'),
    refHighlight: points('CONSTRAINT.REF_HIGHLIGHT', normal + relatedViewEffect, 'spriteVertex'),
    refSelected: points('CONSTRAINT.REF_SELECT', normal + relatedViewEffect, 'spriteVertex'),
    hidden: points(null, normal, undefined, { ...unseen, transparent: true }),
    outwork: points('SKETCH.OUTWORK', normal, 'spriteVertex', behindFaces),
    ...flakes,
  },
  () => {
    // Runs after the set has taken its new colours and undoes size changes made to the flakes
    // since loading. The other vertex looks keep whatever size they have.
    for (const [material, size] of flakeSizes) material.size = size;
  },
);

/**
 * `highlight` and `relatedHighlight` share a colour and differ in size alone. `preview` and
 * `normal` are made alike but are separate materials, so a change to one leaves the other as it
 * was.
 */
export const SnapPointMaterials = materialSet('SnapPointMaterials', {
  preview: points('POINT.NORMAL', originPoint, 'snapPointTex'),
  normal: points('POINT.NORMAL', originPoint, 'snapPointTex'),
  highlight: points('GENERAL.HIGHLIGHT', originPoint + viewEffect, 'snapPointTex'),
  selected: points('GENERAL.SELECT', originPoint + viewEffect, 'snapPointTex'),
  relatedHighlight: points('GENERAL.HIGHLIGHT', originPoint + relatedViewEffect, 'snapPointTex'),
  refHighlight: points('CONSTRAINT.REF_HIGHLIGHT', originPoint + relatedViewEffect, 'snapPointTex'),
  refSelected: points('CONSTRAINT.REF_SELECT', originPoint + relatedViewEffect, 'snapPointTex'),
});

/**
 * The store requests `normal` at start-up, which loads the image; the other looks with this
 * texture key reuse it when they are first requested. `hidden` names no texture, so nothing is
 * loaded for it.
 */
export const OriginPointMaterials = materialSet('OriginPointMaterials', {
  preview: points('POINT.OUTWORK', originPoint, 'originPointTex'),
  normal: points('POINT.OUTWORK', originPoint, 'originPointTex'),
  hidden: points(null, originPoint, undefined, unseen),
  highlight: points('GENERAL.HIGHLIGHT', originPoint + viewEffect, 'originPointTex'),
  selected: points('GENERAL.SELECT', originPoint + viewEffect, 'originPointTex'),
  refHighlight: points('CONSTRAINT.REF_HIGHLIGHT', originPoint + relatedViewEffect, 'originPointTex'),
  refSelected: points('CONSTRAINT.REF_SELECT', originPoint + relatedViewEffect, 'originPointTex'),
});

export const MatchPointMaterials = materialSet('MatchPointMaterials', {
  normal: points('MATCH_POINT.NORMAL', 15, 'spriteVertex'),
  highlight: points('GENERAL.HIGHLIGHT', 15, 'spriteVertex'),
});

/**
 * The looks from `dashesToCopy` are not among the dashed lines that the store tracks, so zooming
 * leaves them at dash 1 and gap 2, and a user has to fit its own copy. `intellLine` and
 * `guideLine` are resized by the store: at zoom 4 they get dash 0.5 and gap 1.
 */
export const PreviewGeoMaterials = materialSet('PreviewGeoMaterials', {
  pointPreview: points('SKETCH.PREVIEW', 10, 'spriteVertex'),
  pointRing: points('POINT.RING', 15, 'spriteVertex'),
  skipPoint: points('SKETCH.PREVIEW', skipPoint, 'spriteVertex', { ...onTop, opacity: 0.5 }),
  intellPoint: points('GENERAL.SELECT', normal + viewEffect, 'snapPointTex'),
  curvePreview: thinLine('SKETCH.PREVIEW', onTop),
  lineRefPreview: dashesToCopy('SKETCH.PREVIEW'),
  dashLine: dashesToCopy('SKETCH.GUIDE'),
  intellLine: wideDashes('GENERAL.SELECT', 2, 0.5),
  guideLine: wideDashes('SKETCH.GUIDE', 2, 0.5),
  noteCurve: thinLine('SKETCH.NOTE', onTop),
});
