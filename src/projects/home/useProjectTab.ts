import { useEffect } from 'react';
import { useBusEvent } from '../../common/useBusEvent.ts';
import type { Row, RowList } from '../list/RowList.ts';
import type { ProjectType } from '../records/enums.ts';
import type { ProjectItem } from '../records/items.ts';

/** What the project tabs hand to each of their lists. */
export type ListProps<List> = {
  list: List;
  /** What the user's search has found in this list. Undefined outside search mode. */
  search?: RowList<ProjectItem>;
};

/**
 * Loads the list of a project tab when that is first shown, and whenever `refresh` names it. Its folders share its order;
 * `time` is what its own rows show in place of the time of the last change.
 */
export function useProjectTab<Item extends Row, Folder extends Row>(
  name: ProjectType,
  list: RowList<Item, Folder>,
  time = 'lastEditTime',
): void {
  useEffect(() => void list.open(), [list]);
  useBusEvent('refresh', (tab, change) => {
    if (tab === name) change === 'arrival' ? list.showNew() : list.refresh();
  });
  useBusEvent('orderChosen', (tab, { field, ascending }) => {
    if (tab === name) list.sort(field === 'lastEditTime' ? time : field, ascending);
  });
}
