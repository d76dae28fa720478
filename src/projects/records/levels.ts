// How the folders and projects of one folder level are read, for a `RowList`.
import type { Page, RowList } from '../list/RowList.ts';
import type { ProjectRecord } from './ProjectRecord.ts';
import {
  type FolderRecord,
  getFolders,
  getMyProjects,
  getSharedFolders,
  getSharedProjects,
} from './projectRequests.ts';

export type LevelList = RowList<ProjectRecord, FolderRecord>;
type LevelPage = Page<ProjectRecord, FolderRecord>;

/** The user's own folders in one piece, the projects page by page. */
export const loadOwn =
  (folderCode: string | number) =>
  async (page: number): Promise<LevelPage> => {
    const [folders, rows] = await Promise.all([
      page === 0 ? getFolders(folderCode) : undefined,
      getMyProjects(folderCode, page),
    ]);
    return { folders, rows };
  };

/** What others shared comes at once. At the top, what was shared last stands first. */
export const loadShared = (folderCode: string | number) => async (): Promise<LevelPage> => {
  const [folders, rows] = await Promise.all([getSharedFolders(folderCode), getSharedProjects(folderCode)]);
  return { folders, rows: String(folderCode) === '0' ? rows.reverse() : rows, last: true };
};
