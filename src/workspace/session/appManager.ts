import { LiveState } from '../../common/LiveState.ts';
import { userSession } from '../../common/userSession.ts';

/** The current project as the service describes it. */
export type ProjectInfo = { id?: string | number; projectName?: string; archiveMode?: boolean };

/** The project that the user opened last. */
class AppManager extends LiveState<{ projectId: string; projectInfo?: ProjectInfo }> {
  get projectId(): string {
    return this.state.projectId;
  }

  /** Undefined until the service has sent it. */
  get projectInfo(): ProjectInfo | undefined {
    return this.state.projectInfo;
  }

  openProject(projectId: string): void {
    if (projectId !== this.projectId) this.set({ projectId, projectInfo: undefined });
  }

  setProjectInfo(projectInfo: ProjectInfo): void {
    this.set({ projectInfo });
  }
}

export const appManager = new AppManager({ projectId: '' });

userSession.onEnd(() => appManager.openProject(''));
