// Requests and texts for sharing a project or a folder with other users.
import { type ApiReply, expectList, formOf, httpClient } from '../../common/httpClient.ts';
import type { NamedItem } from '../records/namedItem.ts';
import type { Source } from '../records/Pages.ts';

export type SharerInfo = {
  targetName: string;
  permission: string;
  accessRights?: string[] | null;
  /** The share came with a folder around the item and is withdrawn there. */
  concatenated: boolean;
  sharerId: string | number;
  targetId: string | number;
};

export type Permission = 'Write' | 'Read';
export type Right = 'Copy' | 'Export' | 'Comment' | 'Share';

const rightTexts: Record<Right, string> = { Copy: '复制', Export: '导出', Comment: '注释', Share: '分享' };
const permissionTexts: Record<string, string> = { Owner: '所有者', Write: '编辑', Read: '只读' };
const rights = Object.keys(rightTexts) as Right[];

export const accessRightText = (permission: string) => permissionTexts[permission] ?? '';

export const accessRightsText = (granted: SharerInfo['accessRights']) =>
  rights
    .filter(right => granted?.includes(right))
    .map(right => rightTexts[right])
    .join(',');

/** Tells items apart: a folder and a project may have the same id. */
export const pathOf = ({ id, folderName }: NamedItem) => `${folderName ? 'f' : 'p'}/${id}`;

/** `isOwners`: the user owns the item, so he can take back what others have shared, too. */
export type Share = SharerInfo & { id: SharerInfo['targetId']; isOwners: boolean };

export const loadShares = (item: NamedItem) => (): Source<Share> => ({
  async more() {
    const [shares, ownRights] = await Promise.all([
      httpClient.get(`/shareInfos/${pathOf(item)}`).then(expectList<SharerInfo>),
      httpClient.get(`/accessRights/${pathOf(item)}`).then(expectList<string>),
    ]);
    const isOwners = ownRights.includes('Owner');
    return { rows: shares.map(share => ({ ...share, id: share.targetId, isOwners })), last: true };
  },
});

/** A user who may only read can't be given the right to export or to share the item further. */
export function grantedRights(permission: Permission, ticked: Record<Right, boolean>): Right[] {
  const possible = permission === 'Read' ? (['Copy', 'Comment'] as const) : rights;
  return possible.filter(right => ticked[right]);
}

export function shareItem(
  item: NamedItem,
  userName: string,
  permission: Permission,
  accessRights: Right[],
): Promise<ApiReply> {
  const [path, id] = item.folderName ? ['/shareFolder', 'folderId'] : ['/shareProject', 'projectId'];
  const form = formOf({
    targetType: '1',
    permission,
    accessRights,
    targets: userName.trim(),
    [id as string]: item.id,
  });
  return httpClient.change(path as string, form);
}

export function withdrawShare(item: NamedItem, { targetId }: SharerInfo): Promise<ApiReply> {
  return httpClient.change('/deleteAccessRight', formOf({ targetId, itemId: item.id }));
}
