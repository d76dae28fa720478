import { eventBus } from '../../common/eventBus.ts';
import { httpClient } from '../../common/httpClient.ts';
import { LiveState } from '../../common/LiveState.ts';
import { pause } from '../../common/pause.ts';
import { newestOnly } from '../../common/watch.ts';
import { appManager } from './appManager.ts';

/** In milliseconds: how long to wait before each attempt to load the rights. */
const pauses = [0, 1000, 2000];

type State = {
  /** Undefined until the service has sent them. */
  accessRights?: readonly string[] | undefined;
};

/** What this user may do in the current project. */
class ProjectAccessController extends LiveState<State> {
  /** Settles once the rights are known or all attempts have failed. */
  answered: Promise<void> = Promise.resolve();
  private readonly begin = newestOnly();

  get accessRights(): readonly string[] {
    return this.state.accessRights ?? [];
  }

  get isKnown(): boolean {
    return this.state.accessRights !== undefined;
  }

  /** Asks for the rights anew, and keeps those that are known meanwhile. A late answer of an earlier opening is dropped. */
  load(projectId: string): void {
    this.answered = this.ask(projectId, this.begin());
  }

  isWritable(): boolean {
    const entitled = this.accessRights.includes('Owner') || this.accessRights.includes('Write');
    return entitled && !appManager.projectInfo?.archiveMode;
  }

  dispose(): void {
    this.begin();
    this.set({ accessRights: undefined });
  }

  /** Without rights an owner would be locked out of his own project, so the user is offered to load it anew. */
  private async ask(projectId: string, isNewest: () => boolean): Promise<void> {
    for (const wait of pauses) {
      await pause(wait);
      if (!isNewest()) return;
      const rights = await httpClient.insist<unknown>(`/checkPermission/${projectId}`).catch(String);
      if (!isNewest()) return;
      if (Array.isArray(rights)) return this.set({ accessRights: rights.map(String) });
      console.warn('access rights', rights);
    }
    eventBus.emit('showRefreshTip');
  }
}

export const projectAccessController = new ProjectAccessController({});
