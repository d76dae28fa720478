import type { State } from '../state/state.ts';
import { History } from './History.ts';
import type { Step } from './memory.ts';
import { PartHistory } from './PartHistory.ts';

/** What a document has gone through, up to what all see of it. */
export type Past<Whole> = { take(step: Step<Whole>): boolean; readonly shared: Whole };

export function pastOf<Whole>(first: Whole): Past<Whole>;
export function pastOf(first: State | { readonly instances: unknown }) {
  // Only assemblies have instances.
  return 'instances' in first ? new History(first) : new PartHistory(first);
}
