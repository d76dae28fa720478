// What a document has gone through, up to what all see of it.
import type { State } from '../state/state.ts';
import type { Step } from './memory.ts';
import { PartHistory } from './PartHistory.ts';
import { UndoStack } from './UndoStack.ts';

export type Past<Whole> = { take(step: Step<Whole>): boolean; readonly shared: Whole };

export function pastOf<Whole>(first: Whole): Past<Whole>;
export function pastOf(first: State | { readonly instances: unknown }) {
  // Only assemblies have instances.
  return 'instances' in first ? new UndoStack(first) : new PartHistory(first);
}
