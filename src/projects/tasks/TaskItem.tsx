import { ChevronRight, Download, RefreshCw, Upload } from 'lucide-react';
import { getFormatTime } from '../../common/time.ts';
import { LongName } from '../../common/widgets/LongName.tsx';
import styles from './TaskItem.module.css';
import { TaskStatus, TaskType } from './TaskRecord.ts';
import type { TaskRow } from './taskRequests.ts';

const TaskStatusText: Partial<Record<string, string>> = {
  START: '开始',
  STOP: '被中断',
  WAITING: '等待',
  DECOMPRESSION: '解压',
  RUNNING: '转换中',
  EXPORT_CONVERT_SUCCESS: '输出中',
  CANCEL: '取消',
  SUCCESS: '成功',
  FAILURE: '失败',
  VERSION_NOT_SUPPORTED: '版本不支持',
};

const icons: Partial<Record<string, typeof Upload>> = {
  UPLOAD: Upload,
  DOWNLOAD: Download,
  CONVERTING: RefreshCw,
};

type Props = { task: TaskRow; open: (task: TaskRow) => void };

/** A finished conversion opens the document that it made. */
export function TaskItem({ task, open }: Props) {
  const { name, type = '', status = '', createTime, documentId } = task;
  const Icon = icons[type] ?? RefreshCw;
  const converts = type === TaskType.CONVERTING;
  const opens = converts && status === TaskStatus.SUCCESS && Boolean(documentId);
  return (
    <button type="button" className={styles.item} disabled={!opens} onClick={() => open(task)}>
      <span className={styles.icon}>
        <Icon />
      </span>
      <span className={styles.texts}>
        <span className={styles.name}>
          <LongName room={28}>{name ?? ''}</LongName>
        </span>
        <time>{createTime ? getFormatTime(createTime) : ''}</time>
      </span>
      <span className={styles.status} data-status={status}>
        {TaskStatusText[status]}
      </span>
      {converts && <ChevronRight className={styles.more} />}
    </button>
  );
}
