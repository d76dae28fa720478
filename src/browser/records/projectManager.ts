import { eventBus } from '../../common/eventBus.ts';
import { ProjectRecord } from './ProjectRecord.ts';

/**
 * The user's own projects at the folder level that is open. Dialogs and imports change them here and announce
 * `updateList`; the list of that level then shows them without loading anything.
 */
export class ProjectManager {
  projectList: ProjectRecord[] = [];
  /** The open level, "0" at the top. */
  folderCode = '0';

  /** A list hands over its rows each time they change. */
  show(folderCode: string | number, projects: readonly ProjectRecord[]): void {
    this.folderCode = String(folderCode);
    this.projectList = [...projects];
  }

  /** A project that lies in another folder than the open one is no concern of the rows shown. */
  addProject(record: ProjectRecord): void {
    const here = String(record.folderCode || 0) === this.folderCode;
    if (!here || this.getProjectById(record.id)) return;
    this.projectList.unshift(record);
    eventBus.emit('updateList');
  }

  removeProject({ id }: Pick<ProjectRecord, 'id'>): void {
    this.projectList = this.projectList.filter(project => project.id !== id);
  }

  renameProject(id: ProjectRecord['id'], projectName: string): void {
    // A new record for the new name: rows are drawn again only when their record is another one.
    this.projectList = this.projectList.map(project =>
      project.id === id ? Object.assign(new ProjectRecord(), project, { projectName }) : project,
    );
  }

  getProjectById(id: ProjectRecord['id']): ProjectRecord | undefined {
    return this.projectList.find(project => project.id === id);
  }
}

export const projectManager = new ProjectManager();
