import { useCallback, useEffect, useRef, useState } from 'react';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { ItemDialogs, type ItemDialogsHandle } from '../dialogs/ItemDialogs.tsx';
import { type ListedItem, ProjectListItem } from '../list/ProjectListItem.tsx';
import { RowList } from '../list/RowList.ts';
import { SearchableList } from '../list/SearchableList.tsx';
import { ProjectType } from '../records/enums.ts';
import { loadShared } from '../records/levels.ts';
import type { ProjectRecord } from '../records/ProjectRecord.ts';
import type { FolderRecord } from '../records/projectRequests.ts';
import { openRow } from './openRow.ts';
import { type ListProps, useSorting } from './useSorting.ts';

export function SharedProjectList({ focused, search }: ListProps) {
  const [list] = useState(() => new RowList<ProjectRecord, FolderRecord>(loadShared('0')));
  const dialogs = useRef<ItemDialogsHandle>(null);
  useSorting(list, focused);
  useEffect(() => void list.open(), [list]);
  useBusEvent('refresh', name => name === ProjectType.share && list.refresh());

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
