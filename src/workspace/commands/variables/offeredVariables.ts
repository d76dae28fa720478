import { DimensionElement } from '../../model/annotations/DimensionElement.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { cacheVariableManager, heldExpression } from './cacheVariableManager.ts';
import type { Variable } from './Variable.ts';
import { variableManager } from './variableManager.ts';

/**
 * What the user may want to make an expression of. Expressions that were typed for a single value stay among the variables
 * when that changes, so only those are offered that a size of the open sketch or the running command has now.
 */
export function offeredVariables(): readonly Variable[] {
  const sizes = sketchManager.elementList.filter(element => element instanceof DimensionElement);
  const used = new Set([
    ...sizes.map(({ variable }) => variable.variableName),
    ...cacheVariableManager.given.values(),
  ]);
  return variableManager.variableList.filter(
    ({ variableName }) => !heldExpression(variableName) || used.has(variableName),
  );
}
