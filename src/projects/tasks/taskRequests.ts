import { expectList, formOf, httpClient, Refusal } from '../../common/httpClient.ts';
import { type Page, Pages } from '../records/Pages.ts';
import type { ServiceTask, TaskType } from './TaskRecord.ts';

/** A task as the service sends it. */
export type TaskRow = ServiceTask & { id: string };

const pageSize = 18;

export async function getTasksByPage(taskType: TaskType, pageNumber: number): Promise<Page<TaskRow>> {
  type Reply = { content?: unknown; totalPages?: number } | null;
  const form = formOf({ pageNumber, pageSize, taskType });
  const reply = await httpClient.post<Reply>('/task/getTasksByPage', form, true);
  const rows = expectList<ServiceTask>(reply?.content ?? reply);
  return {
    rows: rows.map(task => ({ ...task, id: task._id || task.id || '' })),
    last: pageNumber + 1 >= (reply?.totalPages ?? 0),
  };
}

/** Reads the tasks of this type, the newest first. */
export const loadTasks = (taskType: TaskType) => () =>
  new Pages(pageSize, page => getTasksByPage(taskType, page));

/** Finds the document that a conversion has made. Resolves to nothing when somebody has deleted it. */
export async function findTaskDocument(
  task: TaskRow,
): Promise<{ id: string; projectId: string } | undefined> {
  type Reply = { id?: string; projectId?: string | number; message?: string } | null;
  const document = await httpClient.insist<Reply>(`/documentById/${task.documentId}`);
  if (!document) return;
  if (!document.id) throw new Refusal(document.message);
  const projectId = document.projectId ?? task.projectId;
  if (projectId) return { id: document.id, projectId: String(projectId) };
}
