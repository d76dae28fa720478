// With whom projects and folders are shared, and what those people may do.
import { randomUUID } from 'node:crypto';
import type { Data } from './data.ts';
import { findItem } from './projects.ts';
import type { ItemKind, Share, User } from './records.ts';
import { type LocalServer, refuse } from './server.ts';
import { userPaths } from './users.ts';

const allRights = ['Copy', 'Export', 'Comment', 'Share'];

export const shareOf = (data: Data, user: User, kind: ItemKind, id: string): Share | undefined =>
  data.shares.find(share => share.kind === kind && share.itemId === id && share.targetName === user.username);

export function sharingPaths(server: LocalServer, data: Data): void {
  const { on, onForm } = userPaths(server, data);

  on('GET /prod/shareInfos/:kind/:id', (_, { params }) =>
    data.shares.filter(({ kind, itemId }) => kind === params.kind && itemId === params.id),
  );
  on('GET /prod/accessRights/:kind/:id', (user, { params }) => {
    const { kind, id = '' } = params as { kind: ItemKind; id: string };
    return findItem(data, kind, id)?.ownerId === user.id
      ? ['Owner', ...allRights]
      : shareOf(data, user, kind, id)?.accessRights;
  });
  for (const [path, kind, field] of [
    ['shareFolder', 'f', 'folderId'],
    ['shareProject', 'p', 'projectId'],
  ] as const)
    onForm(path, (user, { targets = '', permission = 'Read', [field]: itemId = '' }, form) => {
      if (!data.colleagues.includes(targets) && !data.users.some(({ username }) => username === targets))
        return refuse(404, '用户不存在');
      if (targets === user.username) return refuse(400, '不能分享给自己');
      // Sharing again with the same user replaces the old share.
      data.shares = data.shares.filter(share => share.itemId !== itemId || share.targetName !== targets);
      data.shares.push({
        targetId: randomUUID(),
        kind,
        itemId,
        targetName: targets,
        sharerId: user.id,
        permission,
        accessRights: form.getAll('accessRights').map(String),
        concatenated: false,
        shareTime: Date.now(),
      });
    });
  onForm('deleteAccessRight', (_, { targetId }) => {
    const place = data.shares.findIndex(share => share.targetId === targetId);
    if (place < 0) return refuse(404, '分享不存在');
    data.shares.splice(place, 1);
  });
}
