// What the lists ask the service for.
import { expectList, expectRecord, formOf, httpClient } from '../../common/httpClient.ts';
import { untilAnswered } from '../../common/untilAnswered.ts';
import { userSession } from '../../common/userSession.ts';
import { copyWith } from './copyWith.ts';
import { ProjectItem } from './items.ts';
import type { Page } from './Pages.ts';
import { ProjectRecord, type ServiceProject } from './ProjectRecord.ts';

/** A folder as the service sends it. */
export type FolderRecord = {
  id: string | number;
  folderName: string;
  folderCode: string | number;
  lastEditTime?: string | number;
  owner?: string;
  createUserName?: string;
};

export const pageSize = 10;

export async function getFolders(code: string | number): Promise<FolderRecord[]> {
  return expectList(await httpClient.get(`/getfolders/${code}`));
}

export async function getSharedFolders(code: string | number): Promise<FolderRecord[]> {
  return expectList(await httpClient.get(`/sharedfolders/${code}`));
}

export async function getMyProjects(
  code: string | number,
  page: number,
  size = pageSize,
): Promise<Page<ProjectRecord>> {
  return projectsOf(await httpClient.post(`/myprojects/${code}?pageNum=${page}&pageSize=${size}`));
}

export async function getSharedProjects(code: string | number): Promise<Page<ProjectRecord>> {
  return projectsOf(await httpClient.get(`/sharedprojects/${code}`));
}

export async function getPublicProjects(page: number, size: number): Promise<Page<ProjectRecord>> {
  return projectsOf(await httpClient.post(`/publicprojects?pageNum=${page}&pageSize=${size}`));
}

function projectsOf(reply: unknown): Page<ProjectRecord> {
  const rows = ProjectRecord.parseProjectInfos(expectList<ServiceProject>(reply));
  return withThumbnails(
    rows,
    rows.map(({ id }) => id),
  );
}

/** For the search and the recycle bin, which ask for all pictures with one comma-separated field. */
export function projectItemsOf(reply: unknown): Page<ProjectItem> {
  const rows = expectList<ServiceProject>(reply).map(project =>
    ProjectItem.parseObjectToProjectItem(project).build(),
  );
  return withThumbnails(rows, rows.map(({ id }) => id).join(','));
}

/** The form field that asks for the pictures of projects. */
type Ids = readonly string[] | string;

function withThumbnails<Row extends { id: string; thumbnail?: string }>(rows: Row[], ids: Ids): Page<Row> {
  const asked = new Set(rows.map(({ id }) => id));
  // They are asked for at once: while the splash is shown, there is no list yet that could do it.
  const early = asked.size > 0 ? askForThumbnails(ids) : Promise.resolve<Thumbnails>({});
  early.catch(error => console.warn('thumbnails', error));
  const isSignedIn = userSession.watch();
  const later = async (isShown: () => boolean) => {
    const thumbnails = await early.catch(() => getThumbnails(ids, () => isSignedIn() && isShown()));
    return (row: Row) => (asked.has(row.id) ? copyWith(row, 'thumbnail', thumbnails[row.id] ?? '') : row);
  };
  return { rows, later, keep: (row, { thumbnail }) => copyWith(row, 'thumbnail', thumbnail) };
}

type Thumbnails = Readonly<Record<string, string>>;

const askForThumbnails = async (ids: Ids) =>
  expectRecord(await httpClient.post<Thumbnails>('/projectsthumbnails', formOf({ projectIds: ids })));

/**
 * By project id. A lost answer is asked for again, as long as it is awaited. If it is refused, the rows show a default
 * picture.
 */
export async function getThumbnails(ids: Ids, isAwaited = () => true): Promise<Thumbnails> {
  const isSignedIn = userSession.watch();
  const ask = () => askForThumbnails(ids);
  try {
    return (await untilAnswered(ask, () => isSignedIn() && isAwaited())) ?? {};
  } catch (error) {
    console.warn('thumbnails', error);
    return {};
  }
}
