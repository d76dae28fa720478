// How the folders and projects of one folder level are read, for a `RowList`.
import { Pages, type Source } from '../list/Pages.ts';
import type { RowList } from '../list/RowList.ts';
import type { ProjectRecord } from './ProjectRecord.ts';
import {
  type FolderRecord,
  getFolders,
  getMyProjects,
  getPublicProjects,
  getSharedFolders,
  getSharedProjects,
  pageSize,
} from './projectRequests.ts';

export type LevelList = RowList<ProjectRecord, FolderRecord>;
type LevelSource = Source<ProjectRecord, FolderRecord>;

/** The user's own folders in one piece, the projects page by page. */
export const loadOwn = (folderCode: string | number) => (): LevelSource =>
  new Pages(pageSize, async page => {
    const [folders, projects] = await Promise.all([
      page === 0 ? getFolders(folderCode) : undefined,
      getMyProjects(folderCode, page),
    ]);
    return { folders, ...projects };
  });

/**
 * What others have shared comes in one piece. At the top level the service sends the latest share last, so the order
 * is turned round.
 */
export const loadShared = (folderCode: string | number) => (): LevelSource => ({
  async more() {
    const [folders, { rows, later }] = await Promise.all([
      getSharedFolders(folderCode),
      getSharedProjects(folderCode),
    ]);
    return { folders, rows: String(folderCode) === '0' ? rows.reverse() : rows, later, last: true };
  },
});

export const loadPublic = (): Source<ProjectRecord> => new Pages(pageSize, getPublicProjects);
