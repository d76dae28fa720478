import { Vector3 } from 'three';
import { constraintSymbol } from '../../model/elements/constraintTypes.ts';
import { scene } from '../../scene/currentScene.ts';
import type { ConstraintKey } from '../../scene/materials/constraintMaterials.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { isEqualPoint } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { Mark } from '../preview/PreviewLayer.ts';
import type { Shape } from '../preview/shapes.ts';
import type { Inference } from './infer.ts';

/** Dashed lines to what the point is in line with. */
export const linesOf = ({ at, suggestions }: Inference): Shape => ({
  dashes: suggestions.flatMap(({ from }) => (from && !isEqualPoint(from, at) ? [[from, at]] : [])),
});

/** Where the i-th symbol stands beside the point, counted from 0. */
function besidePoint(point: Vector3, i: number): Vector3 {
  const step = 15 / (scene?.camera.zoom ?? 1);
  return new Vector3(point.x + step * (i + 1), point.y, point.z);
}

/** A row of symbols beside the point. On an orange plate stands what will be constrained. */
export function symbolsOf({ at, inferred, suggestions }: Inference): Mark[] {
  const look = (key: string) => materialStore.getMaterial('ConstraintMaterials', key as ConstraintKey);
  return suggestions.flatMap(({ type }, i) => {
    const symbol = constraintSymbol(type);
    const place = besidePoint(at, i);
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
