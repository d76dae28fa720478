import { constraintSymbol } from '../../model/elements/constraintTypes.ts';
import type { ConstraintKey } from '../../scene/materials/constraintMaterials.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { computConstraintPos } from '../../scene/sketchPlane/circles.ts';
import { isEqualPoint } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { Mark } from '../preview/PreviewLayer.ts';
import type { Shape } from '../preview/shapes.ts';
import type { Inference } from './infer.ts';

/** Dashed lines to what the point is in line with. */
export const linesOf = ({ at, suggestions }: Inference): Shape => ({
  dashes: suggestions.flatMap(({ from }) => (from && !isEqualPoint(from, at) ? [[from, at]] : [])),
});

/** A row of symbols beside the point. On an orange plate stands what will be constrained. */
export function symbolsOf({ at, inferred, suggestions }: Inference): Mark[] {
  const look = (key: string) => materialStore.getMaterial('ConstraintMaterials', key as ConstraintKey);
  return suggestions.flatMap(({ type }, i) => {
    const symbol = constraintSymbol(type);
    const place = computConstraintPos(at, i);
    const plate = inferred.some(constraint => constraint.type === type) ? 'Normal3' : 'Normal2';
    // At one place the sprite that was made later is drawn over the other.
    return symbol
      ? [look(symbol + plate), look(`${symbol}Normal1`)].map(material => ({ material, at: place }))
      : [];
  });
}

/** The curves that will be parallel or tangent. */
export function highlightRelated({ inferred }: Inference): void {
  for (const { id, snap } of inferred)
    if (snap === PointOnCurveType.OnCurve)
      viewEffectManager.addHighlightElement(sketchManager.getElementById(id));
}
