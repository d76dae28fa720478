/** In milliseconds: it takes an eye that long to see what has moved, and a finger to stop. */
const reaction = 350;

/**
 * Takes no taps for a moment, unless a dialog lies above it: then no finger is on its way there. It is also the `ref` of a button
 * that may come up where a finger means another one.
 */
export function rest(element: Element | null): void {
  if (!element?.closest('[inert]')) element?.animate({ pointerEvents: ['none', 'none'] }, reaction);
}

/**
 * The `ref` of a list that others add to while the user looks at it. Its rows then move, and a finger that is on its way
 * to one of them would press another. So for a moment they take no taps. The list itself can be scrolled all the while.
 */
export function restsAfterChange(list: HTMLElement | null): (() => void) | undefined {
  if (!list) return;
  const changes = new MutationObserver(() => {
    for (const row of list.children) rest(row);
  });
  changes.observe(list, { childList: true, subtree: true });
  return () => changes.disconnect();
}
