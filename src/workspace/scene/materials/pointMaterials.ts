// Vertices, sketch points, snap points, the origin, and the shapes of a sketch preview.
import { Colors } from '../colors.ts';
import { pointSize } from '../enums.ts';
import { onTop, points, unseen, wideDashes } from './pens.ts';

const behindFaces = { transparent: true };
const { normal, originPoint, snowFlake, viewEffect, relatedViewEffect } = pointSize;

export const VertexMaterials = {
  preview: points(Colors.SKETCH.PREVIEW, normal, 'spriteVertex', { ...onTop, opacity: 0.5 }),
  fix: points(Colors.SKETCH.FIX, normal, 'spriteVertex'),
  normal: points(Colors.SKETCH.NORMAL, normal, 'spriteVertex'),
  over: points(Colors.SKETCH.OVER, normal, 'spriteVertex'),
  error: points(Colors.SKETCH.ERROR, normal, 'spriteVertex'),
  highlight: points(Colors.GENERAL.HIGHLIGHT, normal + viewEffect, 'spriteVertex'),
  selected: points(Colors.GENERAL.SELECT, normal + viewEffect, 'spriteVertex'),
  relatedHighlight: points(Colors.GENERAL.HIGHLIGHT, normal + relatedViewEffect, 'spriteVertex'),
  refHighlight: points(Colors.CONSTRAINT.REF_HIGHLIGHT, normal + relatedViewEffect, 'spriteVertex'),
  refSelected: points(Colors.CONSTRAINT.REF_SELECT, normal + relatedViewEffect, 'spriteVertex'),
  hidden: points(0, normal, undefined, { ...unseen, transparent: true }),
  outwork: points(Colors.SKETCH.OUTWORK, normal, 'spriteVertex', behindFaces),
  snowFlake: points(Colors.SKETCH.NORMAL, snowFlake, 'snowFlake'),
  outworkSnowFlake: points(Colors.SKETCH.OUTWORK, snowFlake, 'snowFlake'),
  highlightSnowFlake: points(Colors.GENERAL.HIGHLIGHT, snowFlake + viewEffect, 'snowFlake'),
  selectedSnowFlake: points(Colors.GENERAL.SELECT, snowFlake + viewEffect, 'snowFlake'),
  refHighlightSnowFlake: points(Colors.CONSTRAINT.REF_HIGHLIGHT, snowFlake + relatedViewEffect, 'snowFlake'),
  refSelectedSnowFlake: points(Colors.CONSTRAINT.REF_SELECT, snowFlake + relatedViewEffect, 'snowFlake'),
};

export const SnapPointMaterials = {
  preview: points(Colors.POINT.NORMAL, originPoint, 'snapPointTex'),
  normal: points(Colors.POINT.NORMAL, originPoint, 'snapPointTex'),
  highlight: points(Colors.GENERAL.HIGHLIGHT, originPoint + viewEffect, 'snapPointTex'),
  selected: points(Colors.GENERAL.SELECT, originPoint + viewEffect, 'snapPointTex'),
  relatedHighlight: points(Colors.GENERAL.HIGHLIGHT, originPoint + relatedViewEffect, 'snapPointTex'),
  refHighlight: points(Colors.CONSTRAINT.REF_HIGHLIGHT, originPoint + relatedViewEffect, 'snapPointTex'),
  refSelected: points(Colors.CONSTRAINT.REF_SELECT, originPoint + relatedViewEffect, 'snapPointTex'),
};

export const OriginPointMaterials = {
  preview: points(Colors.POINT.OUTWORK, originPoint, 'originPointTex'),
  normal: points(Colors.POINT.OUTWORK, originPoint, 'originPointTex'),
  highlight: points(Colors.GENERAL.HIGHLIGHT, originPoint + viewEffect, 'originPointTex'),
  selected: points(Colors.GENERAL.SELECT, originPoint + viewEffect, 'originPointTex'),
  refHighlight: points(Colors.CONSTRAINT.REF_HIGHLIGHT, originPoint + relatedViewEffect, 'originPointTex'),
  refSelected: points(Colors.CONSTRAINT.REF_SELECT, originPoint + relatedViewEffect, 'originPointTex'),
};

export const PreviewGeoMaterials = {
  pointPreview: points(Colors.SKETCH.PREVIEW, normal, 'spriteVertex'),
  intellLine: wideDashes(Colors.GENERAL.SELECT, 2, 0.5),
};
