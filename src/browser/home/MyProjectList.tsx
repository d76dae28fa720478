import { useEffect, useState } from 'react';
import { UpdatePrompt } from '../../common/update/UpdatePrompt.tsx';
import { useBusEvent } from '../../common/useBusEvent.ts';
import type { ListedItem } from '../list/ProjectListItem.tsx';
import { RowList } from '../list/RowList.ts';
import { ProjectType } from '../records/enums.ts';
import { loadOwn } from '../records/levels.ts';
import type { ProjectRecord } from '../records/ProjectRecord.ts';
import type { FolderRecord } from '../records/projectRequests.ts';
import { OwnProjects } from './OwnProjects.tsx';
import { openRow } from './openRow.ts';
import { type ListProps, useSorting } from './useSorting.ts';

/** The first list that a signed-in user sees: the top level of the user's own space. */
export function MyProjectList({ focused, search, show }: ListProps & { show: () => void }) {
  const [list] = useState(() => new RowList<ProjectRecord, FolderRecord>(loadOwn('0')));
  useSorting(list, focused);
  useEffect(() => void list.open(), [list]);
  useBusEvent('refresh', name => name === ProjectType.my && list.refresh());
  return (
    <>
      <OwnProjects
        list={list}
        folderCode="0"
        openRow={open}
        search={search}
        focused={focused}
        sharedFileComes={show}
      />
      <UpdatePrompt />
    </>
  );
}

const open = (row: ListedItem) => openRow(row, ProjectType.my);
