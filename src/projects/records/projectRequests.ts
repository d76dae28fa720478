// What the lists ask the service for.
import { formOf, httpClient } from '../../common/httpClient.ts';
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

/** A refusal comes as an envelope in place of the list: that is a failure, not an empty list. */
export function expectList<Item>(reply: unknown): Item[] {
  if (!Array.isArray(reply)) throw new Error(`no list: ${JSON.stringify(reply)?.slice(0, 200)}`);
  return reply;
}

export async function getFolders(code: string | number): Promise<FolderRecord[]> {
  return expectList(await httpClient.get(`/getfolders/${code}`));
}

export async function getSharedFolders(code: string | number): Promise<FolderRecord[]> {
  return expectList(await httpClient.get(`/sharedfolders/${code}`));
}

export async function getMyProjects(code: string | number, page: number): Promise<ProjectRecord[]> {
  return withThumbnails(await httpClient.post(`/myprojects/${code}?pageNum=${page}&pageSize=${pageSize}`));
}

export async function getSharedProjects(code: string | number): Promise<ProjectRecord[]> {
  return withThumbnails(await httpClient.get(`/sharedprojects/${code}`));
}

export async function getPublicProjects(page: number): Promise<ProjectRecord[]> {
  return withThumbnails(await httpClient.post(`/publicprojects?pageNum=${page}&pageSize=${pageSize}`));
}

async function withThumbnails(reply: unknown): Promise<ProjectRecord[]> {
  const records = ProjectRecord.parseProjectInfos(expectList<ServiceProject>(reply));
  if (records.length === 0) return records;
  const thumbnails = await getThumbnails(records.map(({ id }) => id));
  for (const record of records) record.thumbnail = thumbnails[record.id] ?? '';
  return records;
}

/** The projects as the search and the recycle bin hold them; these ask for all pictures in one field. */
export async function projectItemsOf(reply: unknown): Promise<ProjectItem[]> {
  const found = expectList<ServiceProject>(reply);
  if (found.length === 0) return [];
  const thumbnails = await getThumbnails(found.map(({ id }) => id).join(','));
  return found.map(project =>
    ProjectItem.parseObjectToProjectItem(project)
      .setThumbnail(thumbnails[String(project.id)] ?? '')
      .build(),
  );
}

/** Without an answer the rows show a default picture. */
async function getThumbnails(ids: readonly string[] | string): Promise<Record<string, string>> {
  try {
    return (await httpClient.post('/projectsthumbnails', formOf({ projectIds: ids }), true)) ?? {};
  } catch (error) {
    console.warn('thumbnails', error);
    return {};
  }
}
