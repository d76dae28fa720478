import { userSession } from '../../common/userSession.ts';
import type { DocumentType } from './documents/Document.ts';

/** The current project as the service describes it. */
export type ProjectInfo = { id?: string | number; projectName?: string; archiveMode?: boolean };

/** What the whole workspace knows of the project that the user is in, and which of its panels are open. */
class AppManager {
  /** The project that the user opened last. */
  projectId = '';
  projectInfo?: ProjectInfo;
  /** The type of the open document. */
  workspaceMode: DocumentType | '' = '';
  showVersionPanel = false;
  showCommentPanel = false;
  showTaskPanel = false;
  showFeatureStudio = false;
  showParametricPartPanel = false;

  /** `showFeatureStudio` and `showParametricPartPanel` outlive the document. */
  closeDocument(): void {
    this.showVersionPanel = false;
    this.showCommentPanel = false;
    this.showTaskPanel = false;
    this.workspaceMode = '';
  }
}

export const appManager = new AppManager();

userSession.onEnd(() => {
  appManager.projectId = '';
  appManager.projectInfo = undefined;
});
