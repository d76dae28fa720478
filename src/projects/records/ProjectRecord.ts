// One project as the lists show it. The service has two spellings for most fields: older paths send
// them with a capital first letter.
export type Label = { labelName: string };

/** A project as the service sends it, unchecked. */
export type ServiceProject = { readonly [field: string]: unknown };

export class ProjectRecord {
  id = '';
  projectName = '';
  userId = '';
  owner = '';
  createTime?: Date;
  lastEditTime?: Date;
  lastEditUser = '';
  isPrivate?: boolean;
  screenShot = '';
  labels?: Label[];
  folderCode = '';
  isInTrash?: boolean;
  isSelected = false;
  activeVersionId = '';
  likeCount = 0;
  copyCount = 0;
  /** The picture's address; "unset" until the lists have asked for it, "" for a project without one. */
  thumbnail = 'unset';
  duringOp = false;
  teamOwned = false;
  accessRights?: string[];
  shareTime?: string | number;

  static parseProject(source: ServiceProject): ProjectRecord {
    // biome-ignore lint/suspicious/noExplicitAny: the service's fields are taken as they come
    const from = source as Record<string, any>;
    const record = new ProjectRecord();
    record.id = from.Id || from.id;
    record.projectName = from.ProjectName || from.projectName;
    record.userId = from.ownerId || from.CreateUserId || from.createUserId;
    record.owner = from.ownerName || from.CreateUserName || from.createUserName;
    record.createTime = dateOf(from.CreateTime || from.createTime);
    record.lastEditTime = dateOf(from.LastEditTime || from.lastEditTime);
    record.lastEditUser = from.lastEditUser?.username ?? '';
    record.isPrivate = from.IsPrivate || from.privateOwned;
    record.screenShot = from.ScreenShot === null ? '/images/placeholder.jpg' : from.ScreenShot;
    record.labels = from.Labels || from.labels;
    record.folderCode = from.FolderCode || from.folderCode;
    record.isInTrash = from.IsInTrash || from.inTrash;
    record.activeVersionId = from.ActiveVersionId || from.activeVersionId;
    record.likeCount = from.likeCount ?? 0;
    record.copyCount = from.copyCount ?? 0;
    record.teamOwned = from.ownerType === 'TEAM';
    record.accessRights = from.accessRights || [];
    record.shareTime = from.shareTime || '';
    return record;
  }

  static parseProjectInfos(sources: readonly ServiceProject[]): ProjectRecord[] {
    return sources.map(source => ProjectRecord.parseProject(source));
  }

  /** In place, greatest first when `descending`. */
  static sortList(list: ProjectRecord[], field: keyof ProjectRecord, descending: boolean): void {
    list.sort((a, b) => (descending ? compare(b[field], a[field]) : compare(a[field], b[field])));
  }
}

function dateOf(time: string | number | undefined): Date | undefined {
  return time ? new Date(time) : undefined;
}

/** Compares with plain < and >. A missing value counts as equal to every other, so such rows keep their order. */
export function compare(a: unknown, b: unknown): number {
  const [left, right] = [a as number, b as number];
  return left > right ? 1 : left < right ? -1 : 0;
}
