import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import { canMean, letThrough } from '../../scene/picking/canMean.ts';

/**
 * For the buttons beside the prompt, which begin anew where they move. A finger that was on its way by then, and comes
 * down where they were, is aimed at them.
 */
export function keepAim(element: HTMLElement): () => void {
  letThrough(element);
  return () => {
    // Nobody can mean what he hasn't seen.
    if (element.inert) return;
    const prompt = element.parentElement;
    const boxes = Array.from(element.querySelectorAll('button'), button => button.getBoundingClientRect());
    const goneSince = performance.now();
    let aimed = -1;
    const forget = claimGestures('handle', {
      press({ clientX: x, clientY: y, time }) {
        if (canMean(goneSince, time)) {
          forget();
          return false;
        }
        aimed = boxes.findIndex(box => x > box.left && x < box.right && y > box.top && y < box.bottom);
        return aimed >= 0;
      },
      // By now they stand elsewhere, or have gone for good.
      lift({ isTap }) {
        if (isTap) prompt?.querySelectorAll('button')[aimed]?.click();
      },
    });
  };
}
