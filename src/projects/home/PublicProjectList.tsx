import { useCallback, useRef } from 'react';
import { useAttempt } from '../../common/attempt.ts';
import { eventBus } from '../../common/eventBus.ts';
import { accepted, formOf, httpClient } from '../../common/httpClient.ts';
import { say } from '../../common/notice.ts';
import { Spinner } from '../../common/widgets/Spinner.tsx';
import { useIsInSight } from '../bars/TabPanes.tsx';
import { ItemDialogs, type ItemDialogsHandle } from '../dialogs/ItemDialogs.tsx';
import { type ListedItem, ProjectListItem } from '../list/ProjectListItem.tsx';
import type { RowList } from '../list/RowList.ts';
import { SearchableList } from '../list/SearchableList.tsx';
import { SwipeOption, SwipeRow } from '../list/SwipeRow.tsx';
import { ProjectType } from '../records/enums.ts';
import type { ProjectRecord } from '../records/ProjectRecord.ts';
import { openRow } from './openRow.ts';
import styles from './PublicProjectList.module.css';
import { type ListProps, useProjectTab } from './useProjectTab.ts';

type Props = ListProps<RowList<ProjectRecord>> & { showMine: () => void };

export function PublicProjectList({ list, search, showMine }: Props) {
  useProjectTab(ProjectType.public, list);
  const dialogs = useRef<ItemDialogsHandle>(null);

  const renderRow = useCallback(
    (row: ListedItem) => (
      <PublicRow row={row} describe={() => dialogs.current?.describe(row)} showMine={showMine} />
    ),
    [showMine],
  );
  return (
    <>
      <SearchableList list={list} search={search} renderRow={renderRow} />
      <ItemDialogs ref={dialogs} />
    </>
  );
}

type RowProps = { row: ListedItem; describe: () => void; showMine: () => void };

function PublicRow({ row, describe, showMine }: RowProps) {
  const isInSight = useIsInSight();
  const [copy, isCopy] = useAttempt(async () => {
    eventBus.emit('slideHome');
    const form = formOf({ projectId: row.id, folderCode: row.folderCode ?? '' });
    await accepted(httpClient.change('/copyproject', form));
    say('复制成功');
    if (isInSight()) showMine();
    eventBus.emit('refresh', ProjectType.my, 'arrival');
  });
  return (
    <>
      <SwipeRow item={row} optionWidth={70}>
        <ProjectListItem
          item={row}
          onPress={() => openRow(row, ProjectType.public)}
          showInfoModal={describe}
        />
        <SwipeOption name="复制" width={70} color="#c05600" onPress={copy} />
      </SwipeRow>
      {isCopy && <CopyingOverlay />}
    </>
  );
}

function CopyingOverlay() {
  return (
    <div className={styles.copying}>
      <Spinner colour="var(--primary)" />
      正在复制...
    </div>
  );
}
