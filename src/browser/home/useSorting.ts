import { useBusEvent } from '../../common/useBusEvent.ts';
import type { Row, RowList } from '../list/RowList.ts';
import type { ProjectItem } from '../records/items.ts';

/** What the project tabs hand to each of their lists. */
export type ListProps = {
  /** The list's tab is the open one. */
  focused: boolean;
  /** What the user's search found among this list's projects; nothing outside search mode. */
  search?: RowList<ProjectItem>;
};

/** The sort menu stands above all lists; it orders the one that is open. */
export function useSorting<Item extends Row, Folder extends Row>(
  list: RowList<Item, Folder>,
  focused: boolean,
): void {
  useBusEvent('order-filtrate', ({ field, desc }) => list.sort(field, desc), focused);
}
