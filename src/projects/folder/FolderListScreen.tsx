import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import { navigation } from '../../common/navigation.ts';
import { useBeforeRemove, useComeBack, useParams, useReturn } from '../../common/screen.ts';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { AppBar } from '../bars/AppBar.tsx';
import { Breadcrumbs } from '../bars/Breadcrumbs.tsx';
import { ItemDialogs, type ItemDialogsHandle } from '../dialogs/ItemDialogs.tsx';
import { OwnProjects } from '../home/OwnProjects.tsx';
import { openRow } from '../home/openRow.ts';
import { type LevelList, loadOwn, loadShared } from '../list/levels.ts';
import { type ListedItem, ProjectListItem } from '../list/ProjectListItem.tsx';
import { RowList } from '../list/RowList.ts';
import { RowListView } from '../list/RowListView.tsx';
import { HelpMenu, SortMenu } from '../menus/barMenus.tsx';
import { ProjectType } from '../records/enums.ts';
import styles from './FolderListScreen.module.css';

/** The folders and projects inside a folder. Each folder in it opens as another screen of this kind above it. */
export function FolderListScreen() {
  const { folderItem, parentRoute, order, around } = useParams<'FolderList'>();
  const { id, folderName } = folderItem;
  const isOwn = parentRoute === ProjectType.my;
  const [list] = useState<LevelList>(() => new RowList(isOwn ? loadOwn(id) : loadShared(id), order));
  useEffect(() => {
    list.open();
    return () => list.clear();
  }, [list]);
  useReturn(from => (from === 'FolderList' || !isOwn) && list.refresh());

  useBusEvent('orderChosen', (tab, chosen) => {
    if (tab === parentRoute) list.sort(chosen.field, chosen.ascending);
  });
  useBeforeRemove(() => {
    const chosen = list.state.order;
    if (chosen && chosen !== order) eventBus.emit('orderChosen', parentRoute, chosen);
    if (around) return;
    eventBus.emit('refresh', ProjectType.my);
    if (!isOwn) eventBus.emit('refresh', ProjectType.share);
  });

  const comeBack = useComeBack();
  const way = useMemo(
    () => [...(around ?? []), { id, folderName, comeBack }],
    [around, id, folderName, comeBack],
  );
  const open = useCallback(
    (row: ListedItem) => openRow(row, parentRoute as ProjectType, list.state.order, way),
    [parentRoute, list, way],
  );

  return (
    <div className={styles.screen}>
      <AppBar title={folderName} goBack={() => navigation.goBack()}>
        <HelpMenu items={['帮助手册', '问题反馈']} />
        <SortMenu list={list} />
      </AppBar>
      <Breadcrumbs
        projectName={way[0]?.folderName ?? folderName}
        gotoIndex={() => way[0]?.comeBack()}
        folders={way.slice(1)}
        titleOf={folder => folder.folderName}
        titleOnPress={folder => folder.comeBack()}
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
