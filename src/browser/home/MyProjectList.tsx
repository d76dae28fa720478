import { useEffect, useState } from 'react';
import { navigation } from '../../common/navigation.ts';
import { ProjectListItem } from '../list/ProjectListItem.tsx';
import { RowList } from '../list/RowList.ts';
import { RowListView } from '../list/RowListView.tsx';
import { ProjectType } from '../records/enums.ts';
import type { ProjectRecord } from '../records/ProjectRecord.ts';
import { type FolderRecord, getFolders, getMyProjects } from '../records/projectRequests.ts';

export function MyProjectList() {
  const [list] = useState(
    () =>
      new RowList<ProjectRecord, FolderRecord>(async page => {
        const [folders, rows] = await Promise.all([page === 0 ? getFolders(0) : [], getMyProjects(0, page)]);
        return { folders, rows };
      }),
  );
  useEffect(() => void list.open(), [list]);
  return <RowListView list={list} renderRow={renderRow} />;
}

function renderRow(row: ProjectRecord | FolderRecord) {
  return <ProjectListItem item={row} onPress={() => openRow(row)} showInfoModal={() => {}} />;
}

function openRow(row: ProjectRecord | FolderRecord) {
  if ('projectName' in row)
    navigation.navigate('DocumentList', { projectName: row.projectName, parentRoute: ProjectType.my });
  else navigation.navigate('FolderList', { folderItem: row, parentRoute: ProjectType.my });
}
