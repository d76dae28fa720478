import { eventBus } from '../../common/eventBus.ts';
import { httpClient } from '../../common/httpClient.ts';
import { newestOnly } from '../../common/newestOnly.ts';
import { appManager } from './appManager.ts';

/** What this user may do in the current project. */
class ProjectAccessController {
  accessRights: readonly string[] = [];
  /** Settled once the service has answered the last question for the rights, or refused to. */
  answered: Promise<void> = Promise.resolve();
  private readonly begin = newestOnly();

  /** Asks for the rights anew and tells by "getAccess" when they are there; a late answer of an earlier opening is dropped. */
  load(projectId: string): void {
    this.dispose();
    this.answered = this.ask(projectId).catch(error => console.error('access rights', error));
  }

  private async ask(projectId: string): Promise<void> {
    const isNewest = this.begin();
    const rights = await httpClient.get<unknown>(`/checkPermission/${projectId}`);
    if (!isNewest() || !Array.isArray(rights)) return;
    this.accessRights = rights.map(String);
    eventBus.emit('getAccess');
  }

  isWritable(): boolean {
    const entitled = this.accessRights.includes('Owner') || this.accessRights.includes('Write');
    return entitled && !appManager.projectInfo?.archiveMode;
  }

  dispose(): void {
    this.begin();
    this.accessRights = [];
  }
}

export const projectAccessController = new ProjectAccessController();
