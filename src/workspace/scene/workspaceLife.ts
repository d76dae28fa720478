// What tools and panels begin for the open document ends with it, all of it together.

type End = () => void;

const begun = new Set<End>();

/**
 * Hands over the end of a listener, a timer or a preview: `whileOpen(eventBus.on(...))`. It runs once, when the
 * document closes or, earlier, when the result is called.
 */
export function whileOpen(end: End): End {
  const endOnce = () => {
    if (begun.delete(endOnce)) end();
  };
  begun.add(endOnce);
  return endOnce;
}

let clearing: readonly End[];

/** What every document leaves behind, in the order in which it is cleared. `joinRooms.ts` hands it in. */
export function joinClearing(steps: readonly End[]): void {
  clearing = steps;
}

/** Leaves nothing of the open document. What was begun last ends first: it may rest on what was there before. */
export function disposeWorkspace(): void {
  runEach([...begun].reverse());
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
