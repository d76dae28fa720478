// Projects and the folders that hold them: how they are made, copied, renamed, put into the recycle bin and deleted.
import { randomUUID } from 'node:crypto';
import { isDeleted, restore } from './bin.ts';
import { lacksSheet } from './conversions.ts';
import type { Data } from './data.ts';
import { deleteForGood } from './deletion.ts';
import { copyDocuments, documentsOf } from './documents.ts';
import { drawingsMade } from './drawings.ts';
import { checkName } from './names.ts';
import type { Folder, ItemKind, Project, ProjectDocument, User } from './records.ts';
import { fieldsIn } from './requestBody.ts';
import { type LocalServer, type Need, ok, refuse } from './server.ts';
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
    const { projectName = '', privateOwned, folderCode = '0' } = fieldsIn(await body.json(), shape);
    checkName(projectName, '项目名称');
    const fields = { projectName, folderCode: String(folderCode), privateOwned: privateOwned === 'true' };
    addProject(data, newProject(user, fields));
    return ok();
  });
  onForm('newfolder', 'Owner', (user, { folderName = '', folderCode = '0' }) => {
    checkName(folderName, '文件夹名称');
    data.folders.unshift({ ...newItem(user), folderCode, folderName });
  });
  onForm('copyproject', 'Copy', async (user, { projectId = '' }) => {
    await drawingsMade(documentsOf(data, projectId));
    const project = data.projects.find(({ id }) => id === projectId);
    if (!project) return refuse(404, '项目不存在');
    const { projectName, labels, thumbnail } = project;
    const copy = newProject(user, { projectName, labels, thumbnail });
    // The copy of a drawing that has no sheet yet would never get one.
    const documents = documentsOf(data, projectId).filter(
      document => !isDeleted(data, document) && !lacksSheet(document),
    );
    const copies = copyDocuments(documents, copy.id);
    for (const [{ id }, { id: copyId }] of copies) data.memories.copy(id, copyId);
    project.copyCount += 1;
    addProject(data, copy, [...copies.values()]);
    const settings: Map<string, unknown>[] = [data.views, data.massOptions];
    for (const [original, document] of copies)
      for (const table of settings)
        if (table.has(original.id)) table.set(document.id, table.get(original.id));
  });

  /** Adds a path for one item of the user's own. */
  const onOwn = (
    path: string,
    kind: ItemKind,
    need: Exclude<Need, 'none'>,
    answer: (item: Folder | Project, fields: Fields) => unknown,
  ) =>
    onForm(path, need, (_, fields) => {
      const item = findItem(data, kind, fields.ids ?? fields.id);
      return item ? answer(item, fields) : refuse(404, '项目不存在');
    });
  // Somebody whose list is old asks once more for what has been done already.
  const inBin = { inBin: 'Owner' } as const;
  for (const kind of ['p', 'f'] as const) {
    const name = kind === 'p' ? 'projectName' : 'folderName';
    const [rename, bin] =
      kind === 'p' ? ['renameproject', 'putintotrash'] : ['renamefolder', 'recyclefolder'];
    const end = kind === 'p' ? '' : 'folder';
    onOwn(rename, kind, 'Owner', (item, { newName }) => {
      checkName(newName);
      Object.assign(item, { [name]: newName, lastEditTime: Date.now() });
    });
    onOwn(bin, kind, inBin, item => void Object.assign(item, { inTrash: true }));
    onOwn(`restore${end}`, kind, inBin, item => restore(data, item));
    onOwn(`delete${end}`, kind, inBin, item =>
      item.inTrash ? deleteForGood(data, item) : refuse(409, '已不在回收站中'),
    );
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

/** Adds a new project with its documents. Without entries of its own it would be filled like a sample project. */
export function addProject(data: Data, project: Project, documents: ProjectDocument[] = []): void {
  data.projects.unshift(project);
  data.documents.set(project.id, documents);
  data.comments.set(project.id, []);
}
