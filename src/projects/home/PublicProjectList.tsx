import { SpinLoading } from 'antd-mobile';
import { useCallback, useRef, useState } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import { formOf, httpClient } from '../../common/httpClient.ts';
import { Toast, type ToastHandle } from '../../common/widgets/Toast.tsx';
import { ItemDialogs, type ItemDialogsHandle } from '../dialogs/ItemDialogs.tsx';
import { type ListedItem, ProjectListItem } from '../list/ProjectListItem.tsx';
import type { Load } from '../list/RowList.ts';
import { SearchableList } from '../list/SearchableList.tsx';
import { SwipeOption, SwipeRow } from '../list/SwipeRow.tsx';
import { ProjectType } from '../records/enums.ts';
import type { ProjectRecord } from '../records/ProjectRecord.ts';
import { getPublicProjects } from '../records/projectRequests.ts';
import { useSingleRun } from '../useSingleRun.ts';
import { openRow } from './openRow.ts';
import styles from './PublicProjectList.module.css';
import { type ListProps, useProjectTab } from './useProjectTab.ts';

const loadPublic: Load<ProjectRecord> = async page => ({ rows: await getPublicProjects(page) });

type Props = ListProps & { copied: () => void };

export function PublicProjectList({ focused, search, copied }: Props) {
  const list = useProjectTab(ProjectType.public, loadPublic, focused);
  const dialogs = useRef<ItemDialogsHandle>(null);
  const toast = useRef<ToastHandle>(null);

  const renderRow = useCallback(
    (row: ListedItem) => (
      <PublicRow
        row={row}
        describe={() => dialogs.current?.describe(row)}
        copied={copied}
        refused={() => toast.current?.show('操作失败，请稍后再试！')}
      />
    ),
    [copied],
  );
  return (
    <>
      <SearchableList list={list} search={search} renderRow={renderRow} />
      <ItemDialogs ref={dialogs} />
      <Toast ref={toast} />
    </>
  );
}

type RowProps = { row: ListedItem; describe: () => void; copied: () => void; refused: () => void };

function PublicRow({ row, describe, copied, refused }: RowProps) {
  const [isCopy, setIsCopy] = useState(false);
  const copy = useSingleRun(async () => {
    eventBus.emit('slideHome');
    setIsCopy(true);
    const form = formOf({ projectId: row.id, folderCode: row.folderCode ?? '' });
    const reply = await httpClient.post('/copyproject', form, true).catch(() => undefined);
    setIsCopy(false);
    if (reply?.code === 200) copied();
    else refused();
  });
  return (
    <>
      <SwipeRow item={row} optionWidth={70}>
        <ProjectListItem
          item={row}
          onPress={() => openRow(row, ProjectType.public)}
          showInfoModal={describe}
        />
        <SwipeOption name="复制" width={70} color="#f08a24" onPress={copy} />
      </SwipeRow>
      {isCopy && <CopyingOverlay />}
    </>
  );
}

function CopyingOverlay() {
  return (
    <div className={styles.copying}>
      <SpinLoading color="primary" style={{ '--size': '20px' }} />
      正在复制...
    </div>
  );
}
