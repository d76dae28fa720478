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

/** The latest ends first: it may rest on what was begun before it. */
export function endWhatIsOpen(): void {
  runEach([...begun].reverse());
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
