// What the lists ask the service for.
import { expectList, expectRecord, formOf, httpClient } from '../../common/httpClient.ts';
import { userSession } from '../../common/userSession.ts';
import type { Page } from '../list/Pages.ts';
import { copyWith } from './copyWith.ts';
import { ProjectItem } from './items.ts';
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
  const ids = rows.map(({ id }) => id);
  return { rows, later: withThumbnails(ids, ids) };
}

/** For the search and the recycle bin, which ask for all pictures with one comma-separated field. */
export function projectItemsOf(reply: unknown): Page<ProjectItem> {
  const rows = expectList<ServiceProject>(reply).map(project =>
    ProjectItem.parseObjectToProjectItem(project).build(),
  );
  const ids = rows.map(({ id }) => id);
  return { rows, later: withThumbnails(ids, ids.join(',')) };
}

/** Loads the pictures of these projects. `projectIds` is the form field that asks for them. */
async function withThumbnails<Row extends { id: string; thumbnail?: string }>(
  ids: readonly string[],
  projectIds: readonly string[] | string,
): Promise<(row: Row) => Row> {
  const pictures = ids.length > 0 ? await getThumbnails(projectIds) : {};
  return row => (ids.includes(row.id) ? copyWith(row, 'thumbnail', pictures[row.id] ?? '') : row);
}

/** By project id, as the service has last told them. */
let thumbnails: Readonly<Record<string, string>> = {};
userSession.onEnd(() => {
  thumbnails = {};
});

/** Without an answer the rows keep their pictures. */
export async function getThumbnails(ids: readonly string[] | string): Promise<typeof thumbnails> {
  try {
    const told = await httpClient.post<typeof thumbnails>('/projectsthumbnails', formOf({ projectIds: ids }));
    thumbnails = { ...thumbnails, ...expectRecord(told) };
  } catch (error) {
    console.warn('thumbnails', error);
  }
  return thumbnails;
}
