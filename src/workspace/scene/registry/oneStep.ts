// A model message touches thousands of elements, and a click on a body selects all its faces. Whatever concerns the
// whole model or informs listeners waits for the end of such a step and then runs once.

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

/** Runs the job at the end of the step, and only once however often it is given. Outside a step it runs at once. */
export function atEndOfStep(job: Job): void {
  if (depth === 0) job();
  else waiting.add(job);
}

/** Jobs may add further ones. If one fails, the others still run. */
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
