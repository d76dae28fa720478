// Datum lines, the three axes of the model's origin, and the frames of datum planes.
import { materialSet, onTop, recolorDots, thinDashes, thinLine, wideDashes, wideLine } from './pens.ts';

/**
 * `recolorDots` runs after the set has recoloured its own lines, so the dotted copies take the new
 * colours. The axes leave out `onTop`, so nearer geometry can hide them.
 */
export const DatumLineMaterials = materialSet(
  'DatumLineMaterials',
  {
    outwork: thinDashes('DATUM.LINE', 0.1, { linewidth: 2, ...onTop }),
    highlight: wideDashes('GENERAL.HIGHLIGHT', 2, 0.1),
    select: wideDashes('GENERAL.SELECT', 2, 0.1),
    x: thinDashes('AXIS.X', 0.3),
    y: thinDashes('AXIS.Y', 0.3),
    z: thinDashes('AXIS.Z', 0.3),
  },
  recolorDots,
);

/**
 * Given as the last argument, this replaces the default `onTop` of `wideLine` instead of adding to
 * it.
 */
const frame = { transparent: true, depthTest: false };

export const DatumPlaneEdgeMaterials = materialSet('DatumPlaneEdgeMaterials', {
  normal: thinLine('DATUM.EDGE'),
  highlight: wideLine('GENERAL.HIGHLIGHT', 2, frame),
  select: wideLine('GENERAL.SELECT', 2, frame),
  preview: thinLine('ENTITY.PREVIEW', { linewidth: 1.5, ...frame }),
});
