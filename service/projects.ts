// Projects and the folders that hold them: how they are made, copied, renamed, put into the recycle bin and deleted.
import { randomUUID } from 'node:crypto';
import { fieldsIn } from './body.ts';
import type { Data } from './data.ts';
import { deleteForGood } from './deletion.ts';
import { copyDocuments, documentsOf } from './documents.ts';
import type { Folder, ItemKind, Project, ProjectDocument, User } from './records.ts';
import { type LocalServer, ok, refuse } from './server.ts';
import { userPaths } from './users.ts';

type Fields = Record<string, string>;

export function findItem(data: Data, kind: ItemKind, id?: string): Folder | Project | undefined {
  const items: (Folder | Project)[] = kind === 'f' ? data.folders : data.projects;
  return items.find(item => item.id === id);
}

export function projectPaths(server: LocalServer, data: Data): void {
  const { on, onForm } = userPaths(server, data);

  on('GET /prod/project/:project', 'Read', (_, { params }) => findItem(data, 'p', params.project));

  on('POST /prod/newproject', 'Owner', async (user, { body }) => {
    const shape = { projectName: 'text', privateOwned: 'text', folderCode: 'plain' } as const;
    const { projectName, privateOwned, folderCode = '0' } = fieldsIn(await body.json(), shape);
    if (!projectName?.trim()) return refuse(400, '项目名称不能为空');
    const fields = { projectName, folderCode: String(folderCode), privateOwned: privateOwned === 'true' };
    addProject(data, newProject(user, fields));
    return ok();
  });
  onForm('newfolder', 'Owner', (user, { folderName, folderCode = '0' }) => {
    if (!folderName?.trim()) return refuse(400, '文件夹名称不能为空');
    data.folders.unshift({ ...newItem(user), folderCode, folderName });
  });
  onForm('copyproject', 'Copy', (user, { projectId }) => {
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

  /** Adds a path that changes one item of the user's own. */
  const onOwn = (path: string, kind: ItemKind, change: (item: Folder | Project, fields: Fields) => void) =>
    onForm(path, 'Owner', (_, fields) => {
      const item = findItem(data, kind, fields.ids ?? fields.id);
      if (!item) return refuse(404, '项目不存在');
      if (fields.newName?.trim() === '') return refuse(400, '名称不能为空');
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
