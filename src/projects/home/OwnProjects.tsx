// One level of the user's own folders and projects, with all that can be done there.
import { useCallback, useEffect, useMemo, useRef } from 'react';
import { useLive } from '../../common/LiveState.ts';
import { useReturn } from '../../common/screen.ts';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { ItemDialogs, type ItemDialogsHandle } from '../dialogs/ItemDialogs.tsx';
import type { ImportDialogHandle } from '../import/ImportDialog.tsx';
import { ImportPanel } from '../import/ImportPanel.tsx';
import { newProjectImporter } from '../import/importers.ts';
import type { LevelList } from '../list/levels.ts';
import { type ListedItem, ProjectListItem } from '../list/ProjectListItem.tsx';
import type { RowList } from '../list/RowList.ts';
import { SearchableList } from '../list/SearchableList.tsx';
import { SwipeOption, SwipeRow } from '../list/SwipeRow.tsx';
import type { ProjectItem } from '../records/items.ts';
import { type Level, projectManager } from '../records/projectManager.ts';
import { getFolders } from '../records/projectRequests.ts';
import { CreateMenu } from './CreateMenu.tsx';

type Props = {
  list: LevelList;
  /** The open level, "0" at the top. */
  folderCode: string | number;
  openRow: (row: ListedItem) => void;
  /** Shown in place of the list while the user searches. */
  search?: RowList<ProjectItem>;
  endSearch?: () => void;
  focused?: boolean;
};

export function OwnProjects({ list, folderCode, openRow, search, endSearch, focused = true }: Props) {
  const dialogs = useRef<ItemDialogsHandle>(null);
  const imports = useRef<ImportDialogHandle>(null);
  useLevel(list, folderCode);
  // A project that was worked on comes first, and may show another picture.
  useReturn(from => {
    // The list of tasks leads straight into a document.
    if (from !== 'DocumentList' && from !== 'Workspace') return;
    list.refresh();
    search?.refresh();
  });
  useBusEvent('updateList', deleted => {
    if (deleted) search?.remove(deleted);
    search?.refresh();
  });
  useBusEvent('renamed', (...change) => {
    list.rename(...change);
    search?.rename(...change);
  });
  useBusEvent('refreshFolder', deleted => list.reloadFolders(() => getFolders(folderCode), deleted));

  const importDoc = () => imports.current?.checkImport(() => newProjectImporter.importDoc(folderCode));

  const created = () => {
    // It may not be what was sought, and the user would make it again.
    endSearch?.();
    return list.showNew();
  };

  const renderRow = useCallback(
    (row: ListedItem) => (
      <SwipeRow item={row} optionWidth={150}>
        <ProjectListItem
          item={row}
          share
          onPress={() => openRow(row)}
          showInfoModal={() => dialogs.current?.describe(row)}
          showShareModal={() => dialogs.current?.share(row)}
        />
        <SwipeOption
          name="重命名"
          width={80}
          color="var(--accent)"
          onPress={() => dialogs.current?.rename(row)}
        />
        <SwipeOption
          name="删除"
          width={70}
          color="var(--danger)"
          onPress={() => dialogs.current?.remove(row)}
        />
      </SwipeRow>
    ),
    [openRow],
  );
  return (
    <>
      <ImportPanel ref={imports} />
      <SearchableList list={list} search={search} renderRow={renderRow} />
      {focused && <CreateMenu folderCode={folderCode} created={created} importDoc={importDoc} />}
      <ItemDialogs ref={dialogs} />
    </>
  );
}

/** Hands the rows of the open level to `projectManager`, where dialogs and imports change them. */
function useLevel(list: LevelList, folderCode: string | number): void {
  const { rows } = useLive(list);
  const level = useMemo<Level>(() => ({ folderCode: String(folderCode), projectList: [] }), [folderCode]);
  useEffect(() => projectManager.openLevel(level), [level]);
  useEffect(() => {
    level.projectList = [...rows];
  }, [level, rows]);
  useBusEvent('updateList', (_, since) => {
    if (projectManager.level === level) list.change(level.projectList, since);
  });
}
