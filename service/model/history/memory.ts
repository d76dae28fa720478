// What is kept of a document when the service ends: the ids of its pieces and the steps of its history.
// When the document is opened again, the same steps are made again. So whoever changes what a step does changes every document
// that has one.
import { Ids } from '../messages/Ids.ts';

export type Step<State> =
  | { readonly way: 'go'; readonly user?: string; readonly state: State; readonly continues?: boolean }
  /** To be taken over by the states before and after it: no undo leads back from it. */
  | { readonly way: 'amend'; readonly user?: string; readonly state: State }
  | { readonly way: 'undo' | 'redo'; readonly user?: string };

export type Memory<State> = {
  /** The steps up to now. */
  readonly steps: readonly Step<State>[];
  /** There were more steps, and they can't be read any more. */
  readonly hasLost?: boolean;
  /** Gives the state that the document began with: the given one, unless there is an older one. */
  begin(first: State): State;
  /** The ids of a part of an assembly, or without a name the document's own. */
  ids(part?: string): Ids;
  /**
   * Call it before the step is made. It throws when the step can't be kept. One that is `passing` is kept with the next:
   * so are the moves of a finger, each of which replaces the one before.
   */
  keep(step: Step<State>, passing?: boolean): void;
};

/** For a document that ends with the service. */
export const noMemory = <State>(): Memory<State> => ({
  steps: [],
  begin: first => first,
  ids: () => new Ids(),
  keep() {},
});

/** By the ids of documents. */
export type Memories = {
  of<State>(documentId: string): Memory<State>;
  /** The copy begins with what all see of the document now. No step leads back from there. */
  copy(documentId: string, copyId: string): void;
  remove(documentId: string): void;
};

export const noMemories: Memories = { of: noMemory, copy() {}, remove() {} };
