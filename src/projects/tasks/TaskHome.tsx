import { useCallback, useEffect, useRef, useState } from 'react';
import { newestOnly } from '../../common/newestOnly.ts';
import { say } from '../../common/notice.ts';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { useLatest } from '../../common/useLatest.ts';
import { Toast, type ToastHandle } from '../../common/widgets/Toast.tsx';
import { openDocument } from '../../workspace/session/documents/openDocument.ts';
import { AppBar } from '../bars/AppBar.tsx';
import { useIsInSight } from '../bars/TabPanes.tsx';
import { TopTabs } from '../bars/TopTabs.tsx';
import { joinRuns } from '../joinRuns.ts';
import { RowList } from '../list/RowList.ts';
import { RowListView } from '../list/RowListView.tsx';
import styles from './TaskHome.module.css';
import { TaskItem } from './TaskItem.tsx';
import { TaskType } from './TaskRecord.ts';
import { findTaskDocument, loadTasks, type TaskRow } from './taskRequests.ts';

const tabs = [
  { name: TaskType.UPLOAD, title: '上传' },
  { name: TaskType.DOWNLOAD, title: '下载' },
  { name: TaskType.CONVERTING, title: '文件转换' },
];

/** What the service has done and still does for the user. */
export function TaskHome() {
  const [tab, setTab] = useState<TaskType>(TaskType.UPLOAD);
  const [list] = useState(() => new RowList<TaskRow>(loadTasks(tab)));
  const toast = useRef<ToastHandle>(null);
  useEffect(() => void list.open(loadTasks(tab)), [list, tab]);
  const [refresh] = useState(() => joinRuns(() => list.refresh()));
  // An import has ended, for example.
  useBusEvent('updateList', refresh);

  const isInSight = useLatest(useIsInSight());
  const [begin] = useState(newestOnly);
  const open = useCallback(
    async (task: TaskRow) => {
      const isNewest = begin();
      const isAwaited = () => isNewest() && isInSight.current();
      toast.current?.show('正在加载中...', false);
      try {
        const document = await findTaskDocument(task);
        if (!isAwaited()) return;
        const isOpen = document && (await openDocument(document.projectId, document.id));
        if (!isOpen && isAwaited()) say('该文档不存在');
      } catch (error) {
        console.warn('task', error);
        if (isAwaited()) say('加载失败，请稍后再试！');
      } finally {
        if (isNewest()) toast.current?.hide();
      }
    },
    [begin, isInSight],
  );
  const renderRow = useCallback((task: TaskRow) => <TaskItem task={task} open={open} />, [open]);

  return (
    <div className={styles.screen}>
      <AppBar title="任务" />
      <TopTabs tabs={tabs} active={tab} change={setTab} />
      <div className={styles.list}>
        <RowListView list={list} renderRow={renderRow} />
      </div>
      <Toast ref={toast} />
    </div>
  );
}
