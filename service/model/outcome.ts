import type { Assembly } from './assembly/state.ts';
import { History } from './History.ts';
import type { Step } from './memory.ts';
import { PartHistory } from './PartHistory.ts';
import type { State } from './state.ts';

/** Where the steps of a document have led to. What somebody is still sketching doesn't count: nobody else sees it. */
export function outcomeOf<Whole>(first: Whole, steps: readonly Step<Whole>[]): Whole;
export function outcomeOf(first: State | Assembly, steps: readonly Step<State & Assembly>[]) {
  const history = 'instances' in first ? new History(first) : new PartHistory(first);
  for (const step of steps) history.take(step);
  return history instanceof PartHistory ? history.shared : history.current;
}
