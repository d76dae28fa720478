// With whom projects and folders are shared, and what those people may do.
import { randomUUID } from 'node:crypto';
import { rightsIn, visitorOf, withFolders } from './access.ts';
import { isBinned } from './bin.ts';
import type { Data } from './data.ts';
import { findItem } from './projects.ts';
import type { Folder, ItemKind, Project, Share, User } from './records.ts';
import { type Call, type LocalServer, ok, refuse } from './server.ts';
import { userPaths } from './users.ts';

type Person = Pick<User, 'id' | 'username'>;
type Granted = Pick<Share, 'permission' | 'accessRights'> & { sharerId?: string };

/** The owner decides anew what somebody may do. Others replace only what they have given themselves, and add to the rest. */
export function share(
  data: Data,
  item: Folder | Project,
  { id: userId, username }: Person,
  { sharerId = item.ownerId, ...granted }: Granted,
) {
  const isReplaced = (known: Share) =>
    known.itemId === item.id && known.userId === userId && [item.ownerId, known.sharerId].includes(sharerId);
  const kind = 'folderName' in item ? 'f' : 'p';
  const ids = { targetId: randomUUID(), itemId: item.id, userId, sharerId };
  data.shares = [
    ...data.shares.filter(known => !isReplaced(known)),
    { ...ids, kind, targetName: username, ...granted, shareTime: Date.now() },
  ];
}

export function sharingPaths(server: LocalServer, data: Data): void {
  const { on, onForm } = userPaths(server, data);

  const rightsAt = (call: Call, kind: ItemKind, id?: string) => {
    const item = findItem(data, kind, id);
    return item && !isBinned(data, item) ? rightsIn(data, visitorOf(data, call), item) : [];
  };
  on('GET /prod/checkPermission/:project', 'session', (_, call) => rightsAt(call, 'p', call.params.project));
  for (const kind of ['f', 'p'] as const) {
    on(`GET /prod/accessRights/${kind}/:id`, 'session', (_, call) => rightsAt(call, kind, call.params.id));
    on(`GET /prod/shareInfos/${kind}/:id`, 'Share', (_, { params }) => {
      const item = findItem(data, kind, params.id);
      const around = item ? withFolders(data, item) : [];
      return around.flatMap(({ id }) =>
        data.shares
          .filter(({ itemId }) => itemId === id)
          // Clients show by it that a share came with a folder.
          .map(known => ({ ...known, concatenated: id !== params.id })),
      );
    });
  }

  const findPerson = (name: string): Person | undefined =>
    data.users.find(({ username }) => username === name) ??
    (data.colleagues.includes(name) ? { id: name, username: name } : undefined);

  for (const [path, kind, field] of [
    ['shareFolder', 'f', 'folderId'],
    ['shareProject', 'p', 'projectId'],
  ] as const)
    onForm(path, 'Share', (user, { targets = '', permission, [field]: itemId }, form) => {
      const item = findItem(data, kind, itemId);
      const target = findPerson(targets);
      if (!item || !target) return refuse(404, '用户不存在');
      if (target.id === user.id) return refuse(400, '不能分享给自己');
      if (target.id === item.ownerId) return refuse(400, '不能分享给所有者');
      // Nobody can give more than he has.
      const own = rightsIn(data, { user, codes: [] }, item);
      const wanted = form.getAll('accessRights');
      share(data, item, target, {
        sharerId: user.id,
        permission: permission === 'Write' && own.includes('Write') ? 'Write' : 'Read',
        accessRights: own.filter(right => right !== 'Owner' && wanted.includes(right)),
      });
    });
  onForm('deleteAccessRight', 'Share', (user, { targetId }) => {
    const known = data.shares.find(shared => shared.targetId === targetId);
    const item = known && findItem(data, known.kind, known.itemId);
    if (![item?.ownerId, known?.sharerId].includes(user.id)) return refuse(403, '没有权限');
    data.shares = data.shares.filter(shared => shared !== known);
  });

  /** The code goes with a link to one of the project's documents. */
  on('GET /prod/createProjectAccessCode/:project', 'Share', ({ id: userId }, { params }) => {
    const code = randomUUID();
    data.accessCodes.set(code, { projectId: params.project ?? '', userId });
    return ok(code);
  });
}
