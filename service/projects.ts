// Folders, projects, who may see them, and the recycle bin.
import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { Data } from './data.ts';
import { deleteForGood } from './deletion.ts';
import { copyDocuments, documentsOf } from './documents.ts';
import { filesOf } from './files.ts';
import {
  type Folder,
  latestFirst,
  type Project,
  type ProjectDocument,
  type Share,
  type User,
} from './records.ts';
import { type LocalServer, ok, refuse } from './server.ts';
import { userPaths } from './users.ts';

type Kind = Share['kind'];
type Fields = Record<string, string>;

const importsADay = 100;
const allRights = ['Copy', 'Export', 'Comment', 'Share'];

export function projectPaths(server: LocalServer, data: Data): void {
  const { on, onForm } = userPaths(server, data);

  const itemsOf = (kind: Kind): (Folder | Project)[] => (kind === 'f' ? data.folders : data.projects);
  const find = (kind: Kind, id?: string) => itemsOf(kind).find(item => item.id === id);
  const owned = <Item extends Folder | Project>(items: Item[], user: User, code?: string) =>
    latestFirst(items).filter(item => item.ownerId === user.id && item.folderCode === code && !item.inTrash);
  const binned = <Item extends Folder | Project>(items: Item[], user: User) =>
    latestFirst(items).filter(item => item.ownerId === user.id && item.inTrash);

  const shareOf = (user: User, kind: Kind, id: string) =>
    data.shares.find(
      share => share.kind === kind && share.itemId === id && share.targetName === user.username,
    );
  /**
   * At the top level what was shared with the user, in the order of sharing; below it what lies in a shared folder.
   */
  const shared = <Item extends Folder | Project>(items: Item[], user: User, kind: Kind, code?: string) => {
    const own = data.shares.filter(share => share.kind === kind && share.targetName === user.username);
    const inside = latestFirst(items.filter(({ folderCode }) => folderCode === code));
    const found = code === '0' ? own.map(({ itemId }) => items.find(({ id }) => id === itemId)) : inside;
    return found
      .filter(item => item !== undefined)
      .filter(({ inTrash }) => !inTrash)
      .map(item => {
        const { accessRights = [], shareTime = item.createTime } = shareOf(user, kind, item.id) ?? {};
        return { ...item, accessRights, shareTime };
      });
  };
  const publicProjects = (user: User) =>
    latestFirst(data.projects).filter(
      ({ privateOwned, inTrash, ownerId, folderCode }) =>
        !privateOwned && !inTrash && folderCode === '0' && ownerId !== user.id,
    );

  on('GET /prod/getfolders/:code', (user, { params }) => owned(data.folders, user, params.code));
  on('POST /prod/myprojects/:code', (user, { params, query }) =>
    pageOf(owned(data.projects, user, params.code), query.get('pageNum'), query.get('pageSize')),
  );
  on('GET /prod/sharedfolders/:code', (user, { params }) => {
    const folders = shared(data.folders, user, 'f', params.code);
    // Clients reverse the list of shared projects, but not that of the folders.
    return params.code === '0' ? folders.reverse() : folders;
  });
  on('GET /prod/sharedprojects/:code', (user, { params }) => shared(data.projects, user, 'p', params.code));
  on('POST /prod/publicprojects', (user, { query }) =>
    pageOf(publicProjects(user), query.get('pageNum'), query.get('pageSize')),
  );

  on('POST /prod/search/:page/:size', async (user, { params, request }) => {
    const { type, projectName } = (await request.json()) as Fields;
    const mine = latestFirst(data.projects).filter(({ ownerId, inTrash }) => ownerId === user.id && !inTrash);
    const searched =
      type === 'my' ? mine : type === 'share' ? shared(data.projects, user, 'p', '0') : publicProjects(user);
    const found = searched.filter(project => project.projectName.includes(projectName ?? ''));
    return pageOf(found, params.page, params.size);
  });

  on('GET /prod/project/:id', (_, { params }) => find('p', params.id));

  server.on('GET /prod/thumbnails/:file', async ({ params }) => {
    const name = params.file?.replace(/[^\w-]/g, '') ?? '';
    const own = data.files.read(filesOf(name).picture);
    const picture = own ?? (await readFile(`service/thumbnails/${name}.jpg`).catch(() => undefined));
    if (!picture) return new Response(null, { status: 404 });
    return new Response(Buffer.from(picture), {
      headers: { 'Content-Type': own ? 'image/png' : 'image/jpeg', 'Cache-Control': 'max-age=3600' },
    });
  });
  on('POST /prod/projectsthumbnails', async (_, { request }) => {
    const ids = (await request.formData()).getAll('projectIds').flatMap(id => String(id).split(','));
    const address = ({ thumbnail }: Project) => new URL(`/prod/thumbnails/${thumbnail}`, request.url).href;
    const known = data.projects.filter(({ id }) => ids.includes(id));
    return Object.fromEntries(known.map(project => [project.id, project.thumbnail && address(project)]));
  });

  on('POST /prod/newproject', async (user, { request }) => {
    const { projectName, privateOwned, folderCode } = (await request.json()) as Fields;
    if (!projectName?.trim()) return refuse(400, '项目名称不能为空');
    const fields = { projectName, folderCode: String(folderCode), privateOwned: privateOwned === 'true' };
    addProject(data, newProject(user, fields));
    return ok();
  });
  onForm('newfolder', (user, { folderName, folderCode = '0' }) => {
    if (!folderName?.trim()) return refuse(400, '文件夹名称不能为空');
    data.folders.unshift({ ...newItem(user), folderCode, folderName });
  });
  onForm('copyproject', (user, { projectId }) => {
    const project = data.projects.find(({ id }) => id === projectId);
    if (!project) return refuse(404, '项目不存在');
    project.copyCount += 1;
    const { projectName, labels, thumbnail } = project;
    const copy = newProject(user, { projectName, labels, thumbnail });
    const documents = documentsOf(data, project.id);
    const copies = copyDocuments(documents, copy.id);
    for (const [at, { id }] of documents.entries()) data.memories.copy(id, copies[at]?.id ?? '');
    addProject(data, copy, copies);
  });

  onForm('checkCanImportOrExportCADModel', ({ id }, { onlyCheck }) => {
    const midnight = new Date().setHours(0, 0, 0, 0);
    const times = [...(data.imports.get(id) ?? []), ...(onlyCheck === 'false' ? [Date.now()] : [])];
    const today = times.filter(time => time >= midnight);
    data.imports.set(id, today);
    const total = today.length;
    return { total, allowance: Math.max(0, importsADay - total) };
  });

  on('GET /prod/shareInfos/:kind/:id', (_, { params }) =>
    data.shares.filter(({ kind, itemId }) => kind === params.kind && itemId === params.id),
  );
  on('GET /prod/accessRights/:kind/:id', (user, { params }) => {
    const { kind, id = '' } = params as { kind: Kind; id: string };
    return find(kind, id)?.ownerId === user.id
      ? ['Owner', ...allRights]
      : shareOf(user, kind, id)?.accessRights;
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

  /** Adds a path that changes one item, which has to belong to the user. */
  const onOwn = (path: string, kind: Kind, change: (item: Folder | Project, fields: Fields) => void) =>
    onForm(path, (user, fields) => {
      const item = find(kind, fields.ids ?? fields.id);
      if (item?.ownerId !== user.id) return refuse(403, '没有权限');
      change(item, fields);
    });
  for (const kind of ['p', 'f'] as const) {
    const name = kind === 'p' ? 'projectName' : 'folderName';
    const [rename, bin] =
      kind === 'p' ? ['renameproject', 'putintotrash'] : ['renamefolder', 'recyclefolder'];
    const end = kind === 'p' ? '' : 'folder';
    onOwn(rename, kind, (item, { newName }) =>
      Object.assign(item, { [name]: newName, lastEditTime: Date.now() }),
    );
    onOwn(bin, kind, item => Object.assign(item, { inTrash: true }));
    onOwn(`restore${end}`, kind, item => Object.assign(item, { inTrash: false }));
    onOwn(`delete${end}`, kind, item => deleteForGood(data, item));
  }

  on('GET /prod/getrecyclefolders/:page/:size', (user, { params }) =>
    pageOf(binned(data.folders, user), params.page, params.size),
  );
  on('POST /prod/recyclebin', (user, { query }) =>
    pageOf(binned(data.projects, user), query.get('pageNum'), query.get('pageSize')),
  );
  on('GET /prod/getDocTypeTotalByProjectId/:id', (_, { params }) => {
    const documents = documentsOf(data, params.id ?? '');
    const kinds = ['PartDocument', 'AssemblyDocument', 'DrawingDocument', 'PdfDocument', 'FolderDocument'];
    return Object.fromEntries(
      kinds.map(kind => [kind, documents.filter(({ documentType }) => documentType === kind).length]),
    );
  });
}

const newItem = ({ id, nickname }: User) => ({
  id: randomUUID(),
  folderCode: '0',
  ownerId: id,
  ownerName: nickname,
  createUserId: id,
  createUserName: nickname,
  createTime: Date.now(),
  lastEditTime: Date.now(),
  inTrash: false,
});

export function newProject(user: User, fields: Partial<Project> & Pick<Project, 'projectName'>): Project {
  const counts = { likeCount: 0, copyCount: 0 };
  return { ...newItem(user), privateOwned: true, labels: [], thumbnail: '', ...counts, ...fields };
}

/** Adds a new project with its documents. Without an entry for them it would be filled like a sample project. */
export function addProject(data: Data, project: Project, documents: ProjectDocument[] = []): void {
  data.projects.unshift(project);
  data.documents.set(project.id, documents);
}

export function pageOf<Item>(items: Item[], page: unknown, size: unknown): Item[] {
  return items.slice(Number(page) * Number(size), (Number(page) + 1) * Number(size));
}
