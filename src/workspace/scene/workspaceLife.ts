// What tools and panels begin for the open document ends with it, all of it together.
import { watch } from '../../common/watch.ts';

export type End = () => void;

/** Ends what was begun in it, together and once. */
export class Lifetime {
  private readonly begun = new Set<End>();

  /** Hands over the end of something. It runs when the life ends or, earlier, when the result is called. */
  add(end: End): End {
    const endOnce = () => {
      if (this.begun.delete(endOnce)) end();
    };
    this.begun.add(endOnce);
    return endOnce;
  }

  /** The latest ends first: it may rest on what was begun before it. */
  end(): void {
    runEach([...this.begun].reverse());
  }
}

const openDocument = new Lifetime();
let clearing: readonly End[];
/** How many documents were closed. */
let closed = 0;

/** Hands over the end of a listener, a timer or a preview: `whileOpen(eventBus.on(...))`. */
export const whileOpen = (end: End): End => openDocument.add(end);

/** The result says, after an await, whether the document is still open and wasn't loaded anew. */
export const watchDocument = () => watch(() => closed);

/** What every document leaves behind, in the order in which it is cleared. `joinRooms.ts` hands it in. */
export function joinClearing(steps: readonly End[]): void {
  clearing = steps;
}

/** Leaves nothing of the open document. */
export function disposeWorkspace(): void {
  closed += 1;
  openDocument.end();
  runEach(clearing);
}

/** A step that fails is told and keeps none of the others from running. */
export function runEach(steps: readonly End[]): void {
  for (const step of steps)
    try {
      step();
    } catch (error) {
      console.error('closing the document', error);
    }
}
