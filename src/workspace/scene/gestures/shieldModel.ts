import { claimGestures } from './canvasGestures.ts';

/** For a button that goes with its tap: the second tap of a quick finger would reach the model, which now lies there. */
export function shieldModel(): void {
  const end = claimGestures('handle', { press: () => true });
  setTimeout(end, 350);
}
