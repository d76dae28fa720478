// Items of the recycle bin and of the project search. They hold what the service sent, as it came.
import type { Label, ServiceProject } from './ProjectRecord.ts';

type Time = string | number;

type Item = { id: string; lastEditTime?: Time; ownerName?: string; createUserName?: string };
export type FolderItem = Item & { folderName: string };
export type ProjectItem = Item & {
  projectName: string;
  privateOwned?: boolean;
  labels?: Label[];
  /** A picture's address, "" for a project without one. */
  thumbnail?: string;
  accessRights?: string[];
  likeCount?: number;
  copyCount?: number;
  shareTime?: Time;
};

export const isFolder = (item: FolderItem | ProjectItem): item is FolderItem => 'folderName' in item;

/** Takes over everything but the picture, which comes with another request. */
export function projectItemOf(source: ServiceProject): ProjectItem {
  const sent = sentFields.filter(field => field in source).map(field => [field, source[field]]);
  return Object.fromEntries(sent) as ProjectItem;
}

const sentFields: readonly (keyof ProjectItem)[] = [
  ...(['id', 'projectName', 'privateOwned', 'labels', 'accessRights', 'likeCount', 'copyCount'] as const),
  ...(['shareTime', 'lastEditTime', 'createUserName', 'ownerName'] as const),
];
