import type { Data, Folder, Project, User } from './data.ts';
import { type Call, type LocalServer, refuse } from './server.ts';

export function projectPaths(server: LocalServer, data: Data): void {
  /** A path that only a signed-in user may ask for. */
  const on = (path: string, answer: (user: User, call: Call) => unknown) =>
    server.on(path, call => {
      const user = data.users.find(({ username }) => username === data.sessions.get(call.session));
      return user ? answer(user, call) : refuse(401, '请先登录');
    });

  const owned = <Item extends Folder | Project>(items: Item[], user: User, code: string | undefined) =>
    items.filter(
      ({ ownerId, folderCode, inTrash }) => ownerId === user.id && folderCode === code && !inTrash,
    );

  on('GET /prod/getfolders/:code', (user, { params }) => owned(data.folders, user, params.code));

  on('POST /prod/myprojects/:code', (user, { params, query }) =>
    pageOf(owned(data.projects, user, params.code), query.get('pageNum'), query.get('pageSize')),
  );

  on('POST /prod/projectsthumbnails', async (_, { request }) => {
    const ids = (await request.formData()).getAll('projectIds').flatMap(id => String(id).split(','));
    return Object.fromEntries(
      ids.map(id => [id, data.projects.find(project => project.id === id)?.thumbnail ?? '']),
    );
  });
}

function pageOf<Item>(items: Item[], page: unknown, size: unknown): Item[] {
  return items.slice(Number(page) * Number(size), (Number(page) + 1) * Number(size));
}
