// Datum lines, the three axes of the model's origin, and the frames of datum planes.
import { Colors } from '../colors.ts';
import { onTop, thinDashes, thinLine, wideDashes, wideLine } from './pens.ts';

export const DatumLineMaterials = {
  outwork: thinDashes(Colors.DATUM.LINE, 0.1, { linewidth: 2, ...onTop }),
  highlight: wideDashes(Colors.GENERAL.HIGHLIGHT, 2, 0.1),
  select: wideDashes(Colors.GENERAL.SELECT, 2, 0.1),
  x: thinDashes(Colors.AXIS.X, 0.3),
  y: thinDashes(Colors.AXIS.Y, 0.3),
  z: thinDashes(Colors.AXIS.Z, 0.3),
};

const frame = { transparent: true, depthTest: false };

export const DatumPlaneEdgeMaterials = {
  normal: thinLine(Colors.DATUM.EDGE),
  highlight: wideLine(Colors.GENERAL.HIGHLIGHT, 2, frame),
  select: wideLine(Colors.GENERAL.SELECT, 2, frame),
  preview: thinLine(Colors.ENTITY.PREVIEW, { linewidth: 1.5, ...frame }),
};
