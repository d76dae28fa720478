// What changes nothing is no step: an undo would take back nothing. So each new state is compared with the one before.

import type { Content } from './content.ts';
import { differs, variableChanges } from './differences.ts';
import { isSamePart, type State } from './state.ts';

/** Takes over from the thing before whatever is still the same there. Where all of it is, that thing itself comes back. */
export function withSame<T extends object>(before: T, next: T): T {
  const kept = { ...next };
  let isSame = true;
  for (const key of Object.keys({ ...before, ...next }) as (keyof T)[])
    if (differs(before[key], next[key])) isSame = false;
    else kept[key] = before[key];
  return isSame ? before : kept;
}

/** The state to go to: the one before if nobody could tell the next one from it. */
export function stepFrom(before: State, next: State, contentOf: (state: State) => Content): State {
  const isSameSketch = before.open?.feature.key === next.open?.feature.key;
  const open = before.open && next.open && isSameSketch ? withSame(before.open, next.open) : next.open;
  const state = withSame(before, { ...next, open });
  // Whoever shows what shows already, or gives a body the name that it has, leaves a note that says nothing new.
  const { shown, looks, names } = before;
  const isNoted = state !== before && withSame(before, { ...state, shown, looks, names }) === before;
  return isNoted && !differs(contentOf(before).entities, contentOf(state).entities) ? before : state;
}

/** Whether variables have come or gone that shape nothing yet: an undo would take back nothing that shows. */
export function isUnseen(before: State, next: State, contentOf: (state: State) => Content): boolean {
  const { variables, open } = before;
  if (next.variables === variables || next.open !== open) return false;
  if (!isSamePart({ ...next, variables }, before)) return false;
  const { ModVariables } = variableChanges(variables, next.variables);
  return ModVariables.length === 0 && !differs(contentOf(before).elements, contentOf(next).elements);
}
