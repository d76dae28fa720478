import { useCallback, useEffect } from 'react';
import { UpdatePrompt } from '../../common/update/UpdatePrompt.tsx';
import { tellOfBrokenUpload } from '../import/brokenUpload.ts';
import { SharedFiles } from '../import/SharedFiles.tsx';
import type { LevelList } from '../list/levels.ts';
import type { ListedItem } from '../list/ProjectListItem.tsx';
import { ProjectType } from '../records/enums.ts';
import { OwnProjects } from './OwnProjects.tsx';
import { openRow } from './openRow.ts';
import { type ListProps, useProjectTab } from './useProjectTab.ts';

type Props = ListProps<LevelList> & {
  /** Whether the user is looking at this list. */
  focused: boolean;
  show: () => void;
  endSearch: () => void;
};

/** The first list that a signed-in user sees: the top level of the user's own space. */
export function MyProjectList({ list, focused, search, show, endSearch }: Props) {
  useProjectTab(ProjectType.my, list);
  useEffect(() => void tellOfBrokenUpload(), []);
  const open = useCallback((row: ListedItem) => openRow(row, ProjectType.my, list.state.order), [list]);
  return (
    <>
      <OwnProjects
        list={list}
        folderCode="0"
        openRow={open}
        search={search}
        endSearch={endSearch}
        focused={focused}
      />
      <SharedFiles show={show} />
      <UpdatePrompt />
    </>
  );
}
