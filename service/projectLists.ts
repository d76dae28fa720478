// The lists of projects and folders: the user's own, those shared with him, public ones, and the recycle bin.
import { rightsIn, sharesOf } from './access.ts';
import { isBinned, isDeleted } from './bin.ts';
import type { Data } from './data.ts';
import { documentsOf } from './documents.ts';
import { type Folder, type ItemKind, latestFirst, type Project, pageOf, type User } from './records.ts';
import { fieldsIn } from './requestBody.ts';
import type { LocalServer } from './server.ts';
import { userPaths } from './users.ts';

export function projectListPaths(server: LocalServer, data: Data): void {
  const { on } = userPaths(server, data);

  on('GET /prod/getfolders/:folderCode', 'Owner', (user, { params }) =>
    owned(data.folders, user, params.folderCode),
  );
  on('POST /prod/myprojects/:folderCode', 'Owner', (user, { params, query }) =>
    pageOf(owned(data.projects, user, params.folderCode), query.get('pageNum'), query.get('pageSize')),
  );
  on('GET /prod/sharedfolders/:folderCode', 'Read', (user, { params }) => {
    const folders = shared(data, 'f', user, params.folderCode);
    // Clients reverse the list of shared projects, but not that of the folders.
    return params.folderCode === '0' ? folders.reverse() : folders;
  });
  on('GET /prod/sharedprojects/:folderCode', 'Read', (user, { params }) =>
    shared(data, 'p', user, params.folderCode),
  );
  on('POST /prod/publicprojects', 'session', (user, { query }) =>
    pageOf(publicProjects(data, user), query.get('pageNum'), query.get('pageSize')),
  );

  on('POST /prod/search/:page/:size', 'session', async (user, { params, body }) => {
    const { type, projectName = '' } = fieldsIn(await body.json(), { type: 'text', projectName: 'text' });
    const searched = type === 'my' ? ownProjects : type === 'share' ? sharedProjects : publicProjects;
    const sought = projectName.toLowerCase();
    const found = searched(data, user).filter(project => project.projectName.toLowerCase().includes(sought));
    return pageOf(found, params.page, params.size);
  });

  on('GET /prod/getrecyclefolders/:page/:size', 'session', (user, { params }) =>
    pageOf(binned(data.folders, user), params.page, params.size),
  );
  on('POST /prod/recyclebin', 'session', (user, { query }) =>
    pageOf(binned(data.projects, user), query.get('pageNum'), query.get('pageSize')),
  );
  on('GET /prod/getDocTypeTotalByProjectId/:project', { inBin: 'Read' }, (_, { params }) => {
    const documents = documentsOf(data, params.project ?? '').filter(document => !isDeleted(data, document));
    const kinds = ['PartDocument', 'AssemblyDocument', 'DrawingDocument', 'PdfDocument', 'FolderDocument'];
    return Object.fromEntries(
      kinds.map(kind => [kind, documents.filter(({ documentType }) => documentType === kind).length]),
    );
  });
}

const owned = <Item extends Folder | Project>(items: Item[], user: User, code?: string) =>
  latestFirst(items).filter(item => item.ownerId === user.id && item.folderCode === code && !item.inTrash);
const binned = <Item extends Folder | Project>(items: Item[], user: User) =>
  latestFirst(items).filter(item => item.ownerId === user.id && item.inTrash);

/** At the top level what was shared with the user, in the order of sharing; below it what lies in a shared folder. */
function shared(data: Data, kind: ItemKind, user: User, code?: string) {
  const items: (Folder | Project)[] = kind === 'f' ? data.folders : data.projects;
  const own = data.shares.filter(share => share.kind === kind && share.userId === user.id);
  const inside = latestFirst(items.filter(({ folderCode }) => folderCode === code));
  // Several people may have shared the same thing with him.
  const ids = [...new Set(own.map(({ itemId }) => itemId))];
  const found = code === '0' ? ids.map(shared => items.find(({ id }) => id === shared)) : inside;
  return found
    .filter(item => item !== undefined)
    .filter(item => !isBinned(data, item))
    .map(asShared(data, user));
}

/** With what the user may do there, and since when. */
const asShared =
  (data: Data, user: User) =>
  <Item extends Folder | Project>(item: Item) => ({
    ...item,
    accessRights: rightsIn(data, { user, codes: [] }, item),
    shareTime: sharesOf(data, user, item)[0]?.shareTime,
  });

/** Those that are meant, in whichever folder they lie. */
const projectsOf = (data: Data, isMeant: (project: Project) => boolean) =>
  latestFirst(data.projects).filter(project => isMeant(project) && !isBinned(data, project));

const ownProjects = (data: Data, user: User) => projectsOf(data, ({ ownerId }) => ownerId === user.id);
const sharedProjects = (data: Data, user: User) =>
  projectsOf(data, project => sharesOf(data, user, project).length > 0).map(asShared(data, user));
/** The folders around them are for their owners, so others find them at the top level. */
const publicProjects = (data: Data, user: User) =>
  projectsOf(data, ({ privateOwned, ownerId }) => !privateOwned && ownerId !== user.id).map(project => ({
    ...project,
    folderCode: '0',
  }));
