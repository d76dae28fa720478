import { eventBus } from '../../common/eventBus.ts';
import { formOf, httpClient } from '../../common/httpClient.ts';
import { userSession } from '../../common/userSession.ts';
import { ProjectRecord, type ServiceProject } from '../records/ProjectRecord.ts';
import { projectManager } from '../records/projectManager.ts';
import { announce, type NoticeKind } from './notices.ts';
import { type ServiceTask, TaskRecord, TaskStatus, TaskType } from './TaskRecord.ts';

/**
 * Opens upload tasks and keeps the tasks that this client knows of. Not called yet: `getUndoneTasks` and, to follow them,
 * `getTaskStatusById`, for a screen that shows beside an import what else the service has under way for the user.
 */
export class TaskManager {
  /** What this client created stands first. */
  taskList: TaskRecord[] = [];
  undoneTaskList: TaskRecord[] = [];
  private poll?: ReturnType<typeof setInterval>;

  createTask(name: string, type: TaskType, projectId: string): Promise<ServiceTask | undefined> {
    return httpClient.post('/task/create/', formOf({ name, type, projectId }), true);
  }

  parseTaskRes(reply: ServiceTask | undefined): TaskRecord | undefined {
    if (!reply) return undefined;
    const task = TaskRecord.build(reply);
    this.taskList.unshift(task);
    return task;
  }

  async getUndoneTask(): Promise<void> {
    const reply = await httpClient.post<unknown>('/task/getUndoneTask');
    for (const task of tasksOf(reply)) {
      if (!this.undoneTaskList.some(({ id }) => id === task.id))
        this.undoneTaskList.push(Object.assign(task, { loaded: true }));
      this.follow(task);
    }
  }

  async checkTaskByUndoneStatus(): Promise<void> {
    const undoneTaskIds = [...new Set(this.undoneTaskList.map(({ id }) => id))];
    const reply = await httpClient.post<unknown>(
      '/task/checkTaskByUndoneTaskId',
      formOf({ undoneTaskIds }),
      true,
    );
    for (const task of tasksOf(reply)) {
      this.follow(task);
      announce(...noticeOf(task));
      if (task.status === TaskStatus.CANCEL) {
        this.deleteFinishedTask(task);
        this.stopPoll();
        later(1500, () => eventBus.emit('updateList'));
      } else if (task.status === TaskStatus.SUCCESS && task.type === TaskType.CONVERTING) {
        this.deleteFinishedTask(task);
        await this.showProject(task.projectId);
      }
    }
  }

  deleteFinishedTask({ id }: TaskRecord): void {
    this.undoneTaskList = this.undoneTaskList.filter(task => task.id !== id);
  }

  parseTasks(list: readonly ServiceTask[]): void {
    for (const task of list.map(TaskRecord.build))
      if (!this.taskList.some(({ id }) => id === task.id))
        this.taskList.push(Object.assign(task, { loaded: true }));
  }

  async getUndoneTasks(): Promise<void> {
    const reply = await httpClient.get<unknown>('/task/getUndoneTasks');
    if (!Array.isArray(reply)) return;
    if (reply.length === 0) this.undoneTaskList = [];
    for (const task of tasksOf(reply))
      if (!this.undoneTaskList.some(({ id }) => id === task.id)) this.undoneTaskList.push(task);
  }

  async getTaskStatusById(taskId: string): Promise<void> {
    const status = await httpClient.get<string>(`/task/getTaskStatusById/${taskId}`);
    if (status !== TaskStatus.SUCCESS) return;
    for (const task of this.taskList) if (task.id === taskId) task.status = status;
    this.stopPoll();
    this.poll = setInterval(
      () => this.checkTaskByUndoneStatus().catch(error => console.warn('tasks', error)),
      3000,
    );
  }

  reset(): void {
    this.taskList = [];
  }

  dispose(): void {
    this.reset();
    this.undoneTaskList = [];
    this.stopPoll();
  }

  /** Updates the listed task with this id. */
  private follow({ id, status, projectId }: TaskRecord): void {
    for (const task of this.taskList) if (task.id === id) Object.assign(task, { status, projectId });
  }

  private async showProject(projectId: string): Promise<void> {
    if (projectManager.getProjectById(projectId)) later(500, () => eventBus.emit('updateList'));
    else {
      const project = await httpClient.get<ServiceProject | null>(`/project/${projectId}`);
      const record = project && Object.assign(ProjectRecord.parseProject(project), { thumbnail: '' });
      // A refusal is an object as well, but it has no id.
      if (record?.id) later(500, () => projectManager.addProject(record));
    }
    this.stopPoll();
  }

  private stopPoll(): void {
    clearInterval(this.poll);
  }
}

/** Runs something later, unless the user has signed out by then. */
function later(milliseconds: number, run: () => void): void {
  const current = userSession.watch();
  setTimeout(() => current() && run(), milliseconds);
}

/** Some paths answer with a bare list, others with an envelope around it. */
function tasksOf(reply: unknown): TaskRecord[] {
  const list = Array.isArray(reply) ? reply : (reply as { data?: unknown } | null)?.data;
  return Array.isArray(list) ? list.map(TaskRecord.build) : [];
}

function noticeOf({ status, type }: TaskRecord): [text: string, kind: NoticeKind] {
  switch (status) {
    case TaskStatus.SUCCESS:
      if (type === TaskType.UPLOAD) return ['上传成功！', 'success'];
      return type === TaskType.CONVERTING ? ['转换完成！', 'success'] : ['', 'loading'];
    case TaskStatus.RUNNING:
      return ['上传完成，正在转换中...', 'loading'];
    case TaskStatus.START:
    case TaskStatus.WAITING:
      return ['上传完成，等待转换中...', 'loading'];
    case TaskStatus.CANCEL:
      return ['已取消转换！', 'success'];
    case TaskStatus.FAILURE:
      return ['文件转换失败！', 'error'];
    default:
      return ['', 'loading'];
  }
}

export const taskManager = new TaskManager();
userSession.onEnd(() => taskManager.dispose());
