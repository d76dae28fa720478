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
 * to one of them would press another. So for a moment those that stand elsewhere or say something else take no taps. The
 * list itself can be scrolled all the while.
 */
export function restsAfterChange(list: HTMLElement | null): (() => void) | undefined {
  if (!list) return;
  const look = () => {
    const rows = [...list.children] as HTMLElement[];
    // In a sheet, a dialog, or a list that is scrolled to its end, what comes below moves the rows above it, too.
    const end = rows.at(-1)?.offsetTop;
    return rows.map(row => `${end} ${row.offsetTop} ${row.textContent}`);
  };
  let before = look();
  const changes = new MutationObserver(() => {
    const now = look();
    for (const [at, row] of [...list.children].entries()) if (now[at] !== before[at]) rest(row);
    before = now;
  });
  changes.observe(list, { childList: true, subtree: true });
  return () => changes.disconnect();
}
