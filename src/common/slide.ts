import { flushSync } from 'react-dom';
import { stillness } from './motion.ts';

let latest: ViewTransition | undefined;

/**
 * Draws another screen, or another level of one, which slides over the old picture, or comes back from under it. Until it
 * is drawn no tap counts.
 */
export function slide(direction: 'forward' | 'back', draw: () => void): void {
  const page = document.documentElement.dataset;
  function show() {
    delete page.moving;
    draw();
  }
  // The finger has already pulled the old one away.
  const pulled = document.querySelector('[data-swiping]');
  if (pulled || stillness.matches || !document.startViewTransition) {
    show();
    return;
  }
  page.moving = '';
  page.direction = direction;
  const transition = document.startViewTransition(() => flushSync(show));
  latest = transition;
  // This fails when another change follows at once. That is no fault.
  transition.ready.catch(() => {});
  transition.finished.then(() => transition === latest && delete page.direction);
}
