// Sketch curves by the state of their solution, construction curves dashed.
import { Colors } from '../colors.ts';
import { thinLine, wideDashes, wideLine } from './pens.ts';

export const ReferenceMaterials = {
  fix: wideDashes(Colors.SKETCH.FIX, 2, 0.3),
  normal: wideDashes(Colors.SKETCH.NORMAL, 2, 0.3),
  over: wideDashes(Colors.SKETCH.OVER, 2, 0.3),
  error: wideDashes(Colors.SKETCH.ERROR, 2, 0.3),
  outwork: wideDashes(Colors.SKETCH.OUTWORK, 2, 0.3),
  highlight: wideDashes(Colors.GENERAL.HIGHLIGHT, 3, 0.3),
  select: wideDashes(Colors.GENERAL.SELECT, 3, 0.3),
  refHighlight: wideDashes(Colors.CONSTRAINT.REF_HIGHLIGHT, 3, 0.3),
  refSelected: wideDashes(Colors.CONSTRAINT.REF_SELECT, 3, 0.3),
  ctrlpDashLine: wideDashes(Colors.SKETCH.OUTWORK, 2, 0.3),
};

export const SketchCurveMaterials = {
  preview: wideLine(Colors.SKETCH.PREVIEW, 2),
  outwork: wideLine(Colors.SKETCH.OUTWORK, 2),
  fix: wideLine(Colors.SKETCH.FIX, 2),
  normal: wideLine(Colors.SKETCH.NORMAL, 2),
  over: wideLine(Colors.SKETCH.OVER, 2),
  error: wideLine(Colors.SKETCH.ERROR, 2),
  highlight: wideLine(Colors.GENERAL.HIGHLIGHT, 3),
  refHighlight: wideLine(Colors.CONSTRAINT.REF_HIGHLIGHT, 3),
  select: wideLine(Colors.GENERAL.SELECT, 3),
  refSelected: wideLine(Colors.CONSTRAINT.REF_SELECT, 3),
  intpDirLine: thinLine(Colors.SKETCH.OUTWORK),
};
