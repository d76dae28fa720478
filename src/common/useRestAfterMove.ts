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
    for (const [at, row] of [...(list.current?.children ?? [])].entries()) {
      const former = shown.current[from + at];
      if (former && former.id !== items[from + at]?.id) rest(row);
    }
    shown.current = items;
  }, [list, items, from]);
}
