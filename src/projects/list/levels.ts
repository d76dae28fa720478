// How the folders and projects of one folder level are read, for a `RowList`.
import { userSession } from '../../common/userSession.ts';
import { Pages, type Source } from '../records/Pages.ts';
import type { ProjectRecord } from '../records/ProjectRecord.ts';
import {
  type FolderRecord,
  getFolders,
  getMyProjects,
  getPublicProjects,
  getSharedFolders,
  getSharedProjects,
  pageSize,
} from '../records/projectRequests.ts';
import type { RowList } from './RowList.ts';

export type LevelList = RowList<ProjectRecord, FolderRecord>;
type LevelSource = Source<ProjectRecord, FolderRecord>;

/** The user's own folders in one piece, the projects page by page. */
export const loadOwn = (folderCode: string | number) => (): LevelSource =>
  new Pages(
    pageSize,
    (page, size) => (page === 0 && takeEarly(folderCode)) || readOwn(folderCode, page, size),
    true,
  );

async function readOwn(folderCode: string | number, page: number, size?: number) {
  const [folders, projects] = await Promise.all([
    page === 0 ? getFolders(folderCode) : undefined,
    getMyProjects(folderCode, page, size),
  ]);
  return { folders, ...projects };
}

const top = '0';
let early: ReturnType<typeof readOwn> | undefined;
let isTopRead = false;
userSession.onEnd(() => {
  early = undefined;
});

/**
 * Asks for the first projects while the splash is shown. Their list takes them over when it first opens; later they
 * would be out of date.
 */
export function readAhead(): void {
  if (isTopRead) return;
  early = readOwn(top, 0);
  early.catch(error => console.warn('projects', error));
}

function takeEarly(folderCode: string | number): typeof early {
  if (String(folderCode) !== top) return undefined;
  isTopRead = true;
  const taken = early?.catch(() => readOwn(top, 0));
  early = undefined;
  return taken;
}

/**
 * What others have shared comes in one piece. At the top level the service sends the latest share last, so the order
 * is turned round.
 */
export const loadShared = (folderCode: string | number) => (): LevelSource => ({
  async more() {
    const [folders, { rows, ...page }] = await Promise.all([
      getSharedFolders(folderCode),
      getSharedProjects(folderCode),
    ]);
    return { folders, rows: String(folderCode) === '0' ? rows.reverse() : rows, ...page, last: true };
  },
});

export const loadPublic = (): Source<ProjectRecord> => new Pages(pageSize, getPublicProjects);
