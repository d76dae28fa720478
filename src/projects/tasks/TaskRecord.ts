import type { ServiceTime } from '../../common/time.ts';

export const TaskType = { UPLOAD: 'UPLOAD', DOWNLOAD: 'DOWNLOAD', CONVERTING: 'CONVERTING' } as const;
export type TaskType = keyof typeof TaskType;

export const TaskStatus = {
  START: 'START',
  WAITING: 'WAITING',
  DECOMPRESSION: 'DECOMPRESSION',
  RUNNING: 'RUNNING',
  CANCEL: 'CANCEL',
  SUCCESS: 'SUCCESS',
  FAILURE: 'FAILURE',
} as const;
export type TaskStatus = keyof typeof TaskStatus;

/** A task as the service describes it. */
export type ServiceTask = {
  _id?: string;
  id?: string;
  name?: string;
  type?: string;
  description?: string;
  status?: string;
  createUserId?: string;
  createUserName?: string;
  createTime?: ServiceTime;
  lastEditTime?: ServiceTime;
  projectId?: string;
  documentId?: string;
};

/** One task as this client holds it. */
export class TaskRecord {
  id = '';
  name = '';
  type = '';
  description = '';
  status: string | -1 = -1;
  userId = '';
  userName = '';
  createTime?: string;
  lastEditTime?: string;
  /** Whether it came from the service's list instead of being created by this client. */
  loaded = false;
  projectId = '';

  static build(task: ServiceTask): TaskRecord {
    const record = new TaskRecord();
    record.id = task._id || task.id || '';
    record.name = task.name ?? '';
    record.type = task.type ?? '';
    record.description = task.description ?? '';
    record.status = task.status ?? -1;
    record.userId = task.createUserId ?? '';
    record.userName = task.createUserName ?? '';
    record.createTime = localeTime(task.createTime);
    record.lastEditTime = localeTime(task.lastEditTime);
    record.projectId = task.projectId ?? '';
    return record;
  }
}

const localeTime = (time?: ServiceTime) => (time ? new Date(time).toLocaleString() : undefined);
