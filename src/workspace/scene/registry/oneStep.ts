// A model message touches thousands of elements, and a click on a body selects all its faces. What concerns the
// whole model or tells listeners waits for the end of such a step and then runs once.

type Job = () => void;

let depth = 0;
const waiting = new Set<Job>();

/** Runs the work as one step; steps inside belong to the outermost one. */
export function inOneStep<T>(work: () => T): T {
  depth += 1;
  try {
    return work();
  } finally {
    if (depth === 1) finishStep();
    depth -= 1;
  }
}

/** At once outside a step, else once at its end, however often the same function was given. */
export function atEndOfStep(job: Job): void {
  if (depth === 0) job();
  else waiting.add(job);
}

/** A job may give rise to others. One that fails doesn't keep the rest from running. */
function finishStep(): void {
  for (const job of waiting) {
    waiting.delete(job);
    try {
      job();
    } catch (error) {
      console.error('A change of the model was not followed everywhere', error);
    }
  }
}
