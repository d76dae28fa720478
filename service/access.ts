// Who may do what. Every path and every request to the hub says which right it needs, and is asked about it here.
import { isBinned } from './bin.ts';
import type { Data } from './data.ts';
import { findDocument } from './documents.ts';
import type { Folder, ProjectDocument, Right, Share, User } from './records.ts';
import { type Call, type Need, refuse } from './server.ts';
import { signInFirst, userOf } from './users.ts';

/** Somebody who asks for something, with the codes of the links that he has opened. */
type Visitor = { user: User | undefined; codes: readonly string[] };

type Place = Pick<Folder, 'id' | 'folderCode' | 'ownerId'> & { privateOwned?: boolean };

const allRights: readonly Right[] = ['Owner', 'Read', 'Write', 'Copy', 'Export', 'Comment', 'Share'];

/** What a user may do in a project or a folder. */
export function rightsIn(data: Data, { user, codes }: Visitor, place: Place): readonly Right[] {
  // Somebody may have closed his account while he had a document open.
  const isKnown = user && data.users.some(({ id }) => id === user.id);
  if (!isKnown) return [];
  if (place.ownerId === user.id) return allRights;
  const shares = sharesOf(data, user, place);
  const granted = shares.flatMap(({ permission, accessRights }) => [permission, ...accessRights]);
  if (place.privateOwned === false) granted.push('Copy');
  const isLinked = codes.some(code => opens(data, code, place));
  return granted.length > 0 || isLinked ? [...new Set<Right>([...granted, 'Read'])] : [];
}

/** What others have shared with the user: the place itself first, then the folders around it. */
export const sharesOf = (data: Data, user: User, place: Place): Share[] =>
  withFolders(data, place).flatMap(({ id }) =>
    data.shares.filter(({ userId, itemId }) => userId === user.id && itemId === id),
  );

/** A link lets nobody in any more once its maker may not share the project. */
function opens(data: Data, code: string, place: Place): boolean {
  const { projectId, userId } = data.accessCodes.get(code) ?? {};
  const maker = data.users.find(({ id }) => id === userId);
  return projectId === place.id && rightsIn(data, { user: maker, codes: [] }, place).includes('Share');
}

/** The place, and the folders that it lies in. */
export function withFolders(data: Data, place: Place): Place[] {
  const folder = data.folders.find(({ id }) => id === place.folderCode);
  return [place, ...(folder ? withFolders(data, folder) : [])];
}

const project = (data: Data, id = '') => data.projects.find(known => known.id === id);
const folder = (data: Data, id: string) => data.folders.find(known => known.id === id);
const item = (data: Data, id = '') => project(data, id) ?? folder(data, id);
const version = (data: Data, id: string) => {
  const all = [...[...data.versions.values()].flat(), ...data.savedChanges];
  return findDocument(data, all.find(known => known.id === id)?.documentId ?? '');
};
const share = (data: Data, id: string) =>
  item(data, data.shares.find(({ targetId }) => targetId === id)?.itemId);
/** Projects and documents lie in folders of their own kind. The top level "0" is the user's. */
const level = (data: Data, id: string, user: User) =>
  id === '0'
    ? { id, folderCode: id, ownerId: user.id, inTrash: false }
    : (folder(data, id) ?? findDocument(data, id));

type Find = (
  data: Data,
  id: string,
  user: User,
) => (Place & { inTrash: boolean }) | ProjectDocument | undefined;

const documentNames = ['document', 'documentId', 'documentIds', 'docId', 'curDocumentId'];
const versionNames = ['version', 'versionId', 'fromNodeId', 'curBranchHead', 'activeNodeId'];

/** What the fields of requests name, in their paths, bodies and headers. */
const things: readonly [what: string, fields: readonly string[], find: Find][] = [
  ['项目', ['project', 'projectId'], project],
  ['文件夹', ['folderId'], folder],
  ['项目', ['id', 'ids'], item],
  ['文件夹', ['folderCode'], level],
  ['文档', [...documentNames, 'drawingDocId', 'modelDocId'], findDocument],
  ['版本', versionNames, version],
  ['分享', ['targetId'], share],
];

/** Says why the visitor may not do this, if so. He needs the right wherever something lies that the fields name. */
export function refusalOf(
  data: Data,
  visitor: Visitor,
  need: Need,
  fields: Iterable<readonly [name: string, value: unknown]>,
) {
  const { user } = visitor;
  if (need === 'none') return undefined;
  if (!user) return signInFirst();
  if (need === 'session') return undefined;
  const reachesBin = typeof need === 'object';
  const right = reachesBin ? need.inBin : need;
  let isNamed = false;
  for (const [name, value] of fields) {
    const [what, , find] = things.find(([, names]) => names.includes(name)) ?? [];
    const id = String(value ?? '');
    if (!find || !id) continue;
    const thing = find(data, id, user);
    const place = thing && 'projectId' in thing ? project(data, thing.projectId) : thing;
    if (!thing || !place || (!reachesBin && isBinned(data, thing))) return refuse(404, `${what}不存在`);
    if (!rightsIn(data, visitor, place).includes(right)) return refuse(403, '没有权限');
    isNamed = true;
  }
  return isNamed ? undefined : refuse(404, '项目不存在');
}

export const visitorOf = (data: Data, { cookies }: Pick<Call, 'cookies'>) => ({
  user: userOf(data, { cookies }),
  token: cookies.get('session') ?? '',
  codes: [...cookies].flatMap(([name, value]) => (name.startsWith(linkCookie) ? value : [])),
});

/** Cookies of this name and a project's id hold the codes of the links that somebody has opened. */
const linkCookie = 'code-';

/** Opens a project for reading to whoever comes by a link, also if he signs in only later. */
export function openLink(data: Data, call: Call, projectId: string, code: string): void {
  const place = project(data, projectId);
  if (place && opens(data, code, place)) call.setCookie(linkCookie + projectId, code);
}

/** The server asks the guard before it hands a request on. No body is read before its sender is known. */
export const guard = (data: Data) => async (need: Need, call: Call) => {
  const visitor = visitorOf(data, call);
  const isForAll = need === 'none' || need === 'session';
  return refusalOf(data, visitor, need, isForAll || !visitor.user ? [] : await everyField(call));
};

async function everyField({ params, request, body }: Call) {
  const type = request.headers.get('Content-Type') ?? '';
  const fields = type.includes('json')
    ? Object.entries(await body.json())
    : type.includes('form')
      ? await body.form()
      : [];
  return [...Object.entries(params), ...fields];
}
