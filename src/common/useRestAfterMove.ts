import { type RefObject, useLayoutEffect, useRef } from 'react';
import { rest } from './widgets/restsAfterChange.ts';

/**
 * Does for a long list what `restsAfterChange` does for others. Its rows also come and go while it scrolls, so only those
 * rest that stand where another one stood. Of `items`, those from `from` on are drawn.
 */
export function useRestAfterMove(
  list: RefObject<HTMLElement | null>,
  items: readonly { id: unknown }[],
  from: number,
): void {
  const shown = useRef(items);
  useLayoutEffect(() => {
    const former = shown.current;
    shown.current = items;
    // While a dialog lies above the list, no finger is on its way to a row.
    if (!list.current || list.current.closest('[inert]')) return;
    for (const [at, row] of [...list.current.children].entries()) {
      const place = from + at;
      if (former[place] && former[place].id !== items[place]?.id) rest(row);
    }
  }, [list, items, from]);
}
