// Sketch curves by the state of their solution, construction curves dashed.
import { materialSet, recolorDots, setLineWidths, thinLine, unseen, wideDashes, wideLine } from './pens.ts';

/**
 * These keys occur in both sets below. `setLineWidths` silently passes over a key that a set
 * lacks, so a look renamed there must be renamed here too.
 */
const emphasized = ['highlight', 'select', 'refHighlight', 'refSelected'];

export const ReferenceMaterials = materialSet(
  'ReferenceMaterials',
  {
    preview: wideDashes('SKETCH.PREVIEW', 2, 0.3),
    fix: wideDashes('SKETCH.FIX', 2, 0.3),
    normal: wideDashes('SKETCH.NORMAL', 2, 0.3),
    over: wideDashes('SKETCH.OVER', 2, 0.3),
    error: wideDashes('SKETCH.ERROR', 2, 0.3),
    outwork: wideDashes('SKETCH.OUTWORK', 2, 0.3),
    highlight: wideDashes('GENERAL.HIGHLIGHT', 3, 0.3),
    select: wideDashes('GENERAL.SELECT', 3, 0.3),
    refHighlight: wideDashes('CONSTRAINT.REF_HIGHLIGHT', 3, 0.3),
    refSelected: wideDashes('CONSTRAINT.REF_SELECT', 3, 0.3),
    ctrlpDashLine: wideDashes('SKETCH.OUTWORK', 2, 0.3),
  },
  looks => {
    // Sets every line to 2 first, the emphasized ones included, so the next call has to follow it
    // to bring those back to 3.
    setLineWidths(looks, 2, Object.keys(looks));
    setLineWidths(looks, 3, emphasized);
    // Comes last because dotted copies take the width of their line as well as its colour: the
    // dots of `select` get 3 only once the line has it.
    recolorDots(looks);
  },
);

export const SketchCurveMaterials = materialSet(
  'SketchCurveMaterials',
  {
    preview: wideLine('SKETCH.PREVIEW', 2),
    outwork: wideLine('SKETCH.OUTWORK', 2),
    opaque: thinLine('SKETCH.OUTWORK'),
    fix: wideLine('SKETCH.FIX', 2),
    normal: wideLine('SKETCH.NORMAL', 2),
    over: wideLine('SKETCH.OVER', 2),
    error: wideLine('SKETCH.ERROR', 2),
    highlight: wideLine('GENERAL.HIGHLIGHT', 3),
    refHighlight: wideLine('CONSTRAINT.REF_HIGHLIGHT', 3),
    select: wideLine('GENERAL.SELECT', 3),
    refSelected: wideLine('CONSTRAINT.REF_SELECT', 3),
    hidden: thinLine(null, { ...unseen, transparent: true }),
    intpDirLine: thinLine('SKETCH.OUTWORK'),
    extendLine: wideLine('#A8E84C', 2),
    combLine: wideLine('#FF0000', 1),
  },
  looks => {
    // `hidden`, `extendLine` and `combLine` are in neither list, so a scheme change leaves their
    // widths alone; `combLine` stays at 1.
    setLineWidths(looks, 2, [
      'preview',
      'outwork',
      'opaque',
      'fix',
      'normal',
      'over',
      'error',
      'intpDirLine',
    ]);
    setLineWidths(looks, 3, emphasized);
  },
);
