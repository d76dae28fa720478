import { eventBus } from '../../common/eventBus.ts';
import { copyWith } from './copyWith.ts';
import type { ProjectRecord } from './ProjectRecord.ts';

type Id = string | number;

/** A folder level that is shown, "0" for the top one, and the projects that are loaded of it. */
export type Level = { folderCode: string; projectList: ProjectRecord[] };

/**
 * The user's own projects on the level that is open. Dialogs and imports change them here and emit `updateList`; the
 * list then shows the change without loading anything. A folder opens on top of the level that it was opened from,
 * and that level is back when the folder closes.
 */
export class ProjectManager {
  private levels: Level[] = [{ folderCode: '0', projectList: [] }];

  /** Returns the function that closes it. */
  openLevel(level: Level): () => void {
    this.levels = [...this.levels, level];
    return () => {
      this.levels = this.levels.filter(other => other !== level);
    };
  }

  get level(): Level {
    return this.levels.at(-1) as Level;
  }

  get folderCode(): string {
    return this.level.folderCode;
  }

  get projectList(): ProjectRecord[] {
    return this.level.projectList;
  }

  set projectList(projects: ProjectRecord[]) {
    this.level.projectList = projects;
  }

  /** Does nothing for a project that lies in another folder than the open one. */
  addProject(record: ProjectRecord): void {
    const isHere = String(record.folderCode || 0) === this.folderCode;
    if (!isHere || this.getProjectById(record.id)) return;
    this.projectList = [record, ...this.projectList];
    eventBus.emit('updateList');
  }

  removeProject({ id }: { id: Id }): void {
    this.projectList = this.projectList.filter(project => project.id !== id);
  }

  renameProject(id: Id, projectName: string): void {
    this.change(id, 'projectName', projectName);
  }

  /** For a project that got its picture after it was listed. */
  showPicture(id: Id, thumbnail: string): void {
    const listed = this.getProjectById(id);
    if (!listed || listed.thumbnail === thumbnail) return;
    this.change(id, 'thumbnail', thumbnail);
    eventBus.emit('updateList');
  }

  getProjectById(id: Id): ProjectRecord | undefined {
    return this.projectList.find(project => project.id === id);
  }

  private change<Field extends 'projectName' | 'thumbnail'>(id: Id, field: Field, value: string): void {
    this.projectList = this.projectList.map(project =>
      project.id === id ? copyWith(project, field, value) : project,
    );
  }
}

export const projectManager = new ProjectManager();
