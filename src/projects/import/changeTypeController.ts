// Follows a conversion on the service until it ends, and tells the banners and the lists.
import { eventBus } from '../../common/eventBus.ts';
import { type ApiReply, expectRecord, formOf, httpClient, isGone } from '../../common/httpClient.ts';
import { say } from '../../common/notice.ts';
import { pause } from '../../common/pause.ts';
import { getStampTime, type ServiceTime } from '../../common/time.ts';
import { userSession } from '../../common/userSession.ts';
import { newestOnly } from '../../common/watch.ts';
import { appManager } from '../../workspace/session/appManager.ts';
import type { ProjectRecord } from '../records/ProjectRecord.ts';
import { projectManager } from '../records/projectManager.ts';
import { announce, type NoticeKind } from '../tasks/notices.ts';
import { TaskStatus, TaskType } from '../tasks/TaskRecord.ts';
import { getTasksByPage } from '../tasks/taskRequests.ts';
import { awaitPicture } from './awaitPicture.ts';
import { currentImport } from './currentImport.ts';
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

export class ChangeTypeController {
  /** The one conversion that is followed. */
  timer?: ReturnType<typeof setInterval>;
  isChangeBusy = false;
  /** The new project that the file is converted for. Undefined when the file went into an existing project. */
  project?: ProjectRecord;
  /** Where the converted file belongs. Empty while no conversion is followed. */
  private projectId = '';
  private readonly begin = newestOnly();

  /**
   * Follows the conversion of a file whose upload began at `since`. Importers name the project because the user may
   * have opened another one during the upload.
   */
  async goOnChangeType(
    project?: ProjectRecord,
    projectId = project?.id ?? appManager.projectId,
    since: ServiceTime = 0,
  ): Promise<void> {
    this.project = project;
    this.projectId = projectId;
    const isCurrent = this.begin();
    announce('上传完成，正在转换中...', 'loading');
    for (let asked = 0; asked < questions; asked += 1) {
      if (asked > 0) await pause(interval);
      if (!isCurrent()) return;
      const documentId = await findConversion(projectId)
        .then(found => found ?? findFinishedConversion(projectId, since))
        .catch(warn);
      if (!isCurrent()) return;
      if (documentId) return this.pollingGetDocConvertResultById(documentId);
    }
    this.giveUp(project);
  }

  /**
   * Starts the conversion of a document, or goes on with the one that its project has under way. Not called yet:
   * for a menu of documents whose conversion has failed.
   */
  async changeType(document: { id: string; projectId: string }): Promise<void> {
    const isCurrent = userSession.watch();
    try {
      let documentId = await findConversion(document.projectId);
      if (!documentId) {
        if (this.isChangeBusy) return say('正在执行文件转换，请转换完成后再操作');
        this.isChangeBusy = true;
        await httpClient.get(`/convertingFile/${document.id}`);
        documentId = document.id;
      }
      announce('正在转换中...', 'loading');
      this.project = undefined;
      this.projectId = document.projectId;
      this.pollingGetDocConvertResultById(documentId);
    } catch (error) {
      warn(error);
      if (isCurrent()) this.end('转换失败');
    }
  }

  pollingGetDocConvertResultById(documentId: string): void {
    this.dispose();
    const { project, projectId } = this;
    const form = formOf({ docId: documentId });
    let asked = 0;
    let heard = 0;
    const timer = setInterval(async () => {
      asked += 1;
      if (asked - heard > patience.silence || asked > patience.conversion) return this.giveUp(project);
      const answer = httpClient.post<Result>('/getDocConvertResultById', form, true);
      // It may have been deleted on another device.
      const result = await answer.then(expectRecord).catch(error => (isGone(error) ? null : warn(error)));
      // Several questions may be open at once. Only the first answer that ends the conversion counts.
      if (result === undefined || this.timer !== timer) return;
      heard = asked;
      if (unfinished.includes(result?.status)) return;
      if (result?.status === TaskStatus.SUCCESS) this.succeed(projectId, project);
      else if (result?.status === TaskStatus.FAILURE) this.giveUp(project, reasonOf(result));
      else this.end();
    }, interval);
    this.timer = timer;
  }

  /** Nobody waits for what he has deleted. Otherwise the end of its conversion would bring it back into the list. */
  leave(deleted: { id: unknown }): void {
    if (this.projectId === String(deleted.id)) this.end();
  }

  /** Stops following. The conversion itself goes on. */
  dispose(): void {
    this.begin();
    clearInterval(this.timer);
    this.timer = undefined;
  }

  forget(): void {
    this.dispose();
    this.isChangeBusy = false;
    this.project = undefined;
    this.projectId = '';
  }

  private succeed(projectId: string, project?: ProjectRecord): void {
    if (project) projectManager.addProject(project);
    if (projectId) awaitPicture(projectId);
    countImport();
    this.end('转换完成！', 'success');
  }

  /** The new project exists even if its conversion has failed or nobody knows how it ends, so the list shows it. */
  private giveUp(project?: ProjectRecord, text = outOfSight): void {
    if (project) projectManager.addProject(project);
    this.end(text);
  }

  private end(text?: string, kind?: NoticeKind): void {
    this.forget();
    currentImport.end(text, kind);
  }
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

export const changeTypeController = new ChangeTypeController();
eventBus.on('updateList', deleted => deleted && changeTypeController.leave(deleted));
userSession.onEnd(() => changeTypeController.forget());
