import { useCallback, useRef } from 'react';
import { ItemDialogs, type ItemDialogsHandle } from '../dialogs/ItemDialogs.tsx';
import { type ListedItem, ProjectListItem } from '../list/ProjectListItem.tsx';
import { SearchableList } from '../list/SearchableList.tsx';
import { ProjectType } from '../records/enums.ts';
import type { LevelList } from '../records/levels.ts';
import { openRow } from './openRow.ts';
import { type ListProps, useProjectTab } from './useProjectTab.ts';

export function SharedProjectList({ list, search }: ListProps<LevelList>) {
  useProjectTab(ProjectType.share, list);
  const dialogs = useRef<ItemDialogsHandle>(null);

  const renderRow = useCallback(
    (row: ListedItem & { accessRights?: string[] }) => (
      <ProjectListItem
        item={row}
        routeName="share"
        share={row.accessRights?.includes('Share')}
        onPress={() => openRow(row, ProjectType.share)}
        showInfoModal={() => dialogs.current?.describe(row)}
        showShareModal={() => dialogs.current?.share(row)}
      />
    ),
    [],
  );
  return (
    <>
      <SearchableList list={list} search={search} renderRow={renderRow} />
      <ItemDialogs ref={dialogs} />
    </>
  );
}
