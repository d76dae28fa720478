import { useCallback, useEffect, useState } from 'react';
import { useReturn } from '../../common/screen.ts';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { WaitingToast } from '../../common/widgets/WaitingToast.tsx';
import { AppBar } from '../bars/AppBar.tsx';
import { TopTabs } from '../bars/TopTabs.tsx';
import { joinRuns } from '../joinRuns.ts';
import { RowList } from '../list/RowList.ts';
import { RowListView } from '../list/RowListView.tsx';
import styles from './TaskHome.module.css';
import { TaskItem } from './TaskItem.tsx';
import { TaskType } from './TaskRecord.ts';
import { loadTasks, type TaskRow } from './taskRequests.ts';
import { useOpenTask } from './useOpenTask.ts';

const tabs = [
  { name: TaskType.UPLOAD, title: '上传' },
  { name: TaskType.DOWNLOAD, title: '下载' },
  { name: TaskType.CONVERTING, title: '文件转换' },
];

/** The list of the user's uploads, downloads and conversions. `focused` says whether its tab is in front. */
export function TaskHome({ focused }: { focused: boolean }) {
  const [tab, setTab] = useState<TaskType>(TaskType.UPLOAD);
  const [list] = useState(() => new RowList<TaskRow>(loadTasks(tab)));
  // Tasks go on while the user is elsewhere. At first there is nothing to refresh: the list opens below.
  useEffect(() => {
    if (focused) list.refresh();
  }, [list, focused]);
  useReturn(() => focused && list.refresh());
  useEffect(() => void list.open(loadTasks(tab)), [list, tab]);
  const [refresh] = useState(() => joinRuns(() => list.refresh()));
  // An import that ends changes the tasks, too.
  useBusEvent('updateList', refresh);

  const { open, isOpening } = useOpenTask();
  const renderRow = useCallback((task: TaskRow) => <TaskItem task={task} open={open} />, [open]);

  return (
    <div className={styles.screen}>
      <AppBar title="任务" />
      <TopTabs tabs={tabs} active={tab} change={setTab} />
      <div className={styles.list}>
        <RowListView list={list} renderRow={renderRow} />
      </div>
      {isOpening && <WaitingToast text="正在加载中..." />}
    </div>
  );
}
