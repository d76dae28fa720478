import { useEffect, useState } from 'react';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { type Load, type Row, RowList } from '../list/RowList.ts';
import type { ProjectType } from '../records/enums.ts';
import type { ProjectItem } from '../records/items.ts';

/** What the project tabs hand to each of their lists. */
export type ListProps = {
  /** The list's tab is the open one. */
  focused: boolean;
  /** What the user's search found among this list's projects; nothing outside search mode. */
  search?: RowList<ProjectItem>;
};

/** The list of one project tab. The sort menu stands above all of them and orders the one that is open. */
export function useProjectTab<Item extends Row, Folder extends Row>(
  name: ProjectType,
  load: Load<Item, Folder>,
  focused: boolean,
): RowList<Item, Folder> {
  const [list] = useState(() => new RowList(load));
  useEffect(() => void list.open(), [list]);
  useBusEvent('refresh', changed => changed === name && list.refresh());
  useBusEvent('order-filtrate', ({ field, desc }) => list.sort(field, desc), focused);
  return list;
}
