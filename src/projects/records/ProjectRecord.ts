export type Label = { labelName: string };

/** A project as the service sends it, unchecked. */
export type ServiceProject = { readonly [field: string]: unknown };

/** A project as the lists show it. */
export type ProjectRecord = {
  id: string;
  projectName: string;
  owner: string;
  lastEditTime?: Date;
  shareTime: string | number;
  isPrivate?: boolean;
  folderCode: string | number;
  labels?: Label[];
  likeCount: number;
  copyCount: number;
  accessRights: string[];
  /** The picture's address; "unset" until the lists have asked for it, "" for a project without one. */
  thumbnail: string;
};

/** The service has two spellings for most fields: older paths send them with a capital first letter. */
export function projectOf(source: ServiceProject): ProjectRecord {
  // biome-ignore lint/suspicious/noExplicitAny: the service's fields are taken as they come
  const from = source as Record<string, any>;
  const lastEditTime = from.LastEditTime || from.lastEditTime;
  return {
    id: from.Id || from.id,
    projectName: from.ProjectName || from.projectName,
    owner: from.ownerName || from.CreateUserName || from.createUserName,
    lastEditTime: lastEditTime ? new Date(lastEditTime) : undefined,
    shareTime: from.shareTime || '',
    isPrivate: from.IsPrivate || from.privateOwned,
    folderCode: from.FolderCode || from.folderCode,
    labels: from.Labels || from.labels,
    likeCount: from.likeCount ?? 0,
    copyCount: from.copyCount ?? 0,
    accessRights: from.accessRights || [],
    thumbnail: 'unset',
  };
}
