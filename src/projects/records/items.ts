// Items of the recycle bin and of the project search. They hold what the service sent, as it came.
import { type Builder, builderOf } from './builder.ts';
import { ItemType } from './enums.ts';
import type { Label, ServiceProject } from './ProjectRecord.ts';

type Time = string | number;

export class BasicItem {
  readonly type: ItemType = ItemType.Null;
  id = '';
  createTime?: Time;
  lastEditUser?: unknown;
  lastEditTime?: Time;
  ownerName?: string;
  ownerId?: string;
  ownerType?: string;
  createUserName?: string;
  createUserId?: string;

  static builder(): Builder<BasicItem> {
    return builderOf(new BasicItem());
  }
}

export class FolderItem extends BasicItem {
  override readonly type = ItemType.Folder;
  folderName = '';

  static override builder(): Builder<FolderItem> {
    return builderOf(new FolderItem());
  }
}

export class ProjectItem extends BasicItem {
  override readonly type = ItemType.Project;
  projectName = '';
  privateOwned?: boolean;
  labels?: Label[];
  /** A picture's address, "" for a project without one. */
  thumbnail?: string;
  accessRights?: string[];
  likeCount?: number;
  copyCount?: number;
  shareTime?: Time;

  static override builder(): Builder<ProjectItem> {
    return builderOf(new ProjectItem());
  }

  /** Takes over everything but the picture, which comes with another request. */
  static parseObjectToProjectItem(source: ServiceProject): Builder<ProjectItem> {
    const item = new ProjectItem();
    for (const field of sentFields) if (field in source) Reflect.set(item, field, source[field]);
    return builderOf(item);
  }
}

const sentFields = [
  ...['id', 'projectName', 'privateOwned', 'labels', 'accessRights', 'likeCount', 'copyCount', 'shareTime'],
  ...['createTime', 'createUserId', 'createUserName', 'lastEditTime', 'lastEditUser'],
  ...['ownerId', 'ownerName', 'ownerType'],
];
