import { useCallback, useEffect, useRef, useState } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import { navigation } from '../../common/navigation.ts';
import { useBeforeRemove, useLevels, useParams } from '../../common/screen.ts';
import { slide } from '../../common/slide.ts';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { AppBar } from '../bars/AppBar.tsx';
import { Breadcrumbs } from '../bars/Breadcrumbs.tsx';
import { ItemDialogs, type ItemDialogsHandle } from '../dialogs/ItemDialogs.tsx';
import { OwnProjects } from '../home/OwnProjects.tsx';
import { openRow } from '../home/openRow.ts';
import { type ListedItem, ProjectListItem } from '../list/ProjectListItem.tsx';
import { RowList } from '../list/RowList.ts';
import { RowListView } from '../list/RowListView.tsx';
import { HelpMenu, SortMenu } from '../menus/barMenus.tsx';
import { ProjectType } from '../records/enums.ts';
import { type LevelList, loadOwn, loadShared } from '../records/levels.ts';
import type { ProjectRecord } from '../records/ProjectRecord.ts';
import type { FolderRecord } from '../records/projectRequests.ts';
import styles from './FolderListScreen.module.css';

type Folder = { id: string | number; folderName: string };

/** The folders and projects inside a folder, one level at a time. */
export function FolderListScreen() {
  const { folderItem, parentRoute, order } = useParams<'FolderList'>();
  const isOwn = parentRoute === ProjectType.my;
  const [folderStack, setFolderStack] = useState<readonly Folder[]>([folderItem]);
  const { id, folderName } = folderStack.at(-1) ?? folderItem;
  const [list] = useState(() => new RowList<ProjectRecord, FolderRecord>(loadOwn(id), order));

  useEffect(() => void list.open(isOwn ? loadOwn(id) : loadShared(id)), [list, isOwn, id]);
  useLevels(folderStack.length > 1, () => setFolderStack(folderStack.slice(0, -1)));
  useBeforeRemove(() => {
    const chosen = list.state.order;
    if (chosen && chosen !== order) eventBus.emit('orderChosen', parentRoute, chosen);
    eventBus.emit('refresh', ProjectType.my);
  });

  const open = useCallback(
    (row: ListedItem) => {
      const { folderName: name } = row;
      if (row.projectName || !name) openRow(row, parentRoute as ProjectType);
      else slide('forward', () => setFolderStack(stack => [...stack, { ...row, folderName: name }]));
    },
    [parentRoute],
  );
  const goTo = (folder: Folder) => setFolderStack(folderStack.slice(0, folderStack.indexOf(folder) + 1));

  return (
    <div className={styles.screen}>
      <AppBar title={folderName} goBack={() => navigation.goBack()}>
        <HelpMenu items={['帮助手册', '问题反馈']} />
        <SortMenu list={list} />
      </AppBar>
      <Breadcrumbs
        projectName={folderItem.folderName}
        gotoIndex={() => setFolderStack([folderItem])}
        folders={folderStack.slice(1)}
        titleOf={folder => folder.folderName}
        titleOnPress={goTo}
      />
      {isOwn ? (
        <OwnProjects list={list} folderCode={id} openRow={open} />
      ) : (
        <SharedLevel list={list} openRow={open} />
      )}
    </div>
  );
}

function SharedLevel({ list, openRow: open }: { list: LevelList; openRow: (row: ListedItem) => void }) {
  const dialogs = useRef<ItemDialogsHandle>(null);
  useBusEvent('updateList', () => list.refresh());
  const renderRow = useCallback(
    (row: ListedItem) => (
      <ProjectListItem
        item={row}
        onPress={() => open(row)}
        showInfoModal={() => dialogs.current?.describe(row)}
      />
    ),
    [open],
  );
  return (
    <>
      <RowListView list={list} renderRow={renderRow} />
      <ItemDialogs ref={dialogs} />
    </>
  );
}
