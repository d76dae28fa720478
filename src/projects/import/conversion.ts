// Follows the conversion of an imported file on the service until it ends, and tells the banners and the lists.
import { type ApiReply, formOf, httpClient } from '../../common/httpClient.ts';
import { newestOnly } from '../../common/newestOnly.ts';
import { pause } from '../../common/pause.ts';
import { getStampTime, type ServiceTime } from '../../common/time.ts';
import { userSession } from '../../common/userSession.ts';
import type { ProjectRecord } from '../records/ProjectRecord.ts';
import { projectManager } from '../records/projectManager.ts';
import { getTasksByPage, TaskStatus, TaskType } from '../tasks/taskRequests.ts';
import { currentImport } from './currentImport.ts';
import { announce, type NoticeKind } from './notices.ts';
import { countImport } from './quota.ts';

type Result = { status?: string; failureReason?: string } | null;

const interval = 2000;
/** The service may open the conversion task a moment after the upload, so it is looked for several times. */
const questions = 5;
/**
 * The poll gives up after `silence` questions in a row without an answer, or after `conversion` questions in all. It
 * counts questions instead of time because a sleeping phone asks none, and the conversion may still be running when
 * it wakes up.
 */
const patience = { silence: 30, conversion: 900 };

const unfinished: readonly (string | undefined)[] = [
  TaskStatus.START,
  TaskStatus.WAITING,
  TaskStatus.DECOMPRESSION,
  TaskStatus.RUNNING,
];
const reasons: Partial<Record<string, string>> = {
  NOT_SUPPORTED: '文件格式不支持',
  TASK_OUT_OF_LIMIT: '文件已超出转换限制，请稍后转换',
};
const outOfSight = '暂时无法得知转换结果，请稍后在“任务”中查看';

/** Asks how the one conversion that is followed goes on. */
let poll: ReturnType<typeof setInterval> | undefined;
const begin = newestOnly();

/**
 * Looks for the conversion of a file whose upload into this project began at `since`, and follows it. A project that
 * is new with the file appears in the lists at the end.
 */
export async function followImport(
  projectId: string,
  since: ServiceTime = 0,
  newProject?: ProjectRecord,
): Promise<void> {
  const isCurrent = begin();
  announce('上传完成，正在转换中...', 'loading');
  for (let asked = 0; asked < questions; asked += 1) {
    if (asked > 0) await pause(interval);
    if (!isCurrent()) return;
    const documentId = await findConversion(projectId)
      .then(found => found ?? findFinishedConversion(projectId, since))
      .catch(warn);
    if (!isCurrent()) return;
    if (documentId) return followConversion(documentId, newProject);
  }
  end(outOfSight, 'error', newProject);
}

export function followConversion(documentId: string, newProject?: ProjectRecord): void {
  stopFollowing();
  const form = formOf({ docId: documentId });
  let asked = 0;
  let heard = 0;
  const own = setInterval(async () => {
    asked += 1;
    if (asked - heard > patience.silence || asked > patience.conversion)
      return end(outOfSight, 'error', newProject);
    const result = await httpClient.post<Result>('/getDocConvertResultById', form, true).catch(warn);
    // Several questions may be open at once. Only the first answer that ends the conversion counts.
    if (result === undefined || poll !== own) return;
    heard = asked;
    if (unfinished.includes(result?.status)) return;
    if (result?.status === TaskStatus.SUCCESS) {
      countImport();
      end('转换完成！', 'success', newProject);
    } else end(result?.status === TaskStatus.FAILURE ? reasonOf(result) : undefined);
  }, interval);
  poll = own;
}

/** The conversion itself goes on. */
function stopFollowing(): void {
  begin();
  clearInterval(poll);
  poll = undefined;
}
userSession.onEnd(stopFollowing);

/** A new project exists even if nobody knows how its conversion ends. */
function end(text?: string, kind?: NoticeKind, newProject?: ProjectRecord): void {
  stopFollowing();
  if (newProject) projectManager.addProject(newProject);
  currentImport.end(text, kind);
}

/** The document that the project's first unfinished conversion makes. */
async function findConversion(projectId: string): Promise<string | undefined> {
  type Tasks = ApiReply<{ documentId: string }[] | null>;
  const { data } = await httpClient.get<Tasks>(`/task/getUndoneConvertTasks/${projectId}`);
  return data?.[0]?.documentId;
}

/**
 * A small file may be converted before the first question. Its task is then no longer unfinished, but among the
 * newest.
 */
async function findFinishedConversion(projectId: string, since: ServiceTime): Promise<string | undefined> {
  const { rows } = await getTasksByPage(TaskType.CONVERTING, 0);
  const begun = getStampTime(since);
  return rows.find(task => task.projectId === projectId && getStampTime(task.createTime ?? 0) >= begun)
    ?.documentId;
}

const reasonOf = ({ failureReason = '' }: NonNullable<Result>) => reasons[failureReason] ?? '转换失败';

function warn(error: unknown): undefined {
  console.warn('conversion', error);
}
