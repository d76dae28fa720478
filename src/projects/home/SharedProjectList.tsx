import { useCallback, useEffect, useRef } from 'react';
import { useReturn } from '../../common/screen.ts';
import { ItemDialogs, type ItemDialogsHandle } from '../dialogs/ItemDialogs.tsx';
import type { LevelList } from '../list/levels.ts';
import { type ListedItem, ProjectListItem } from '../list/ProjectListItem.tsx';
import { SearchableList } from '../list/SearchableList.tsx';
import { ProjectType } from '../records/enums.ts';
import { openRow } from './openRow.ts';
import { type ListProps, useProjectTab } from './useProjectTab.ts';

/** `focused` says whether the user is looking at this list. */
export function SharedProjectList({ list, search, focused }: ListProps<LevelList> & { focused: boolean }) {
  // Others share while he is elsewhere. At first there is nothing to refresh: the list opens below.
  useEffect(() => {
    if (focused) list.refresh();
  }, [list, focused]);
  useReturn(() => focused && list.refresh());
  useProjectTab(ProjectType.share, list, 'shareTime');
  const dialogs = useRef<ItemDialogsHandle>(null);

  const open = useCallback(
    (row: ListedItem) => {
      const { order } = list.state;
      // What lies in a shared folder has no time of sharing.
      const inside = order?.field === 'shareTime' ? { ...order, field: 'lastEditTime' } : order;
      openRow(row, ProjectType.share, inside);
    },
    [list],
  );
  const renderRow = useCallback(
    (row: ListedItem & { accessRights?: string[] }) => (
      <ProjectListItem
        item={row}
        routeName="share"
        share={row.accessRights?.includes('Share')}
        onPress={() => open(row)}
        showInfoModal={() => dialogs.current?.describe(row)}
        showShareModal={() => dialogs.current?.share(row)}
      />
    ),
    [open],
  );
  return (
    <>
      <SearchableList list={list} search={search} renderRow={renderRow} />
      <ItemDialogs ref={dialogs} />
    </>
  );
}
