import type { Data } from './data.ts';
import { allDocuments, findDocument } from './documents.ts';
import { filesOf } from './keptFiles.ts';
import type { Folder, Project, ProjectDocument, User } from './records.ts';
import { endSessions } from './users.ts';

/** Deletes a project, or a folder with everything in it, and all that the service keeps of their documents. */
export function deleteForGood(data: Data, item: Folder | Project): void {
  const gone = new Set(withContents(data, item.id));
  const isLeft = ({ id }: { id: string }) => !gone.has(id);
  const lost = [...gone].flatMap(id => data.documents.get(id) ?? []);
  const documents = lost.map(({ id }) => id);
  data.folders = data.folders.filter(isLeft);
  data.projects = data.projects.filter(isLeft);
  data.shares = data.shares.filter(({ itemId }) => !gone.has(itemId));
  data.savedChanges = data.savedChanges.filter(({ documentId }) => !documents.includes(documentId));
  for (const table of [data.documents, data.comments]) for (const id of gone) table.delete(id);
  for (const [code, { projectId }] of data.accessCodes)
    if (gone.has(projectId)) data.accessCodes.delete(code);
  for (const table of [data.versions, data.views, data.massOptions])
    for (const id of documents) table.delete(id);
  // Files go last: if the records can't be changed, everything is still there.
  data.keeper.keep();
  for (const id of documents) data.memories.remove(id);
  removeUnused(
    data,
    lost.flatMap(({ imported = '', thumbnail }) => [imported, thumbnail]),
  );
}

/** Closes an account, with all that opens it and all that was shared with it. */
export function deleteUser(data: Data, user: User): void {
  endSessions(data, user);
  data.users = data.users.filter(({ id }) => id !== user.id);
  data.shares = data.shares.filter(({ userId }) => userId !== user.id);
}

/**
 * Gives a document files that have been written for it, and removes its old ones. Tells whether the document is still there:
 * if it was deleted for good meanwhile, nobody needs the new ones either.
 */
export function replaceFiles(
  data: Data,
  documentId: string,
  files: Pick<Partial<ProjectDocument>, 'imported' | 'thumbnail' | 'drawnFrom'>,
): boolean {
  const document = findDocument(data, documentId);
  const old = { ...document };
  if (document) Object.assign(document, files);
  data.keeper.keep();
  removeUnused(
    data,
    [old, files].flatMap(({ imported = '', thumbnail = '' }) => [imported, thumbnail]),
  );
  return document !== undefined;
}

/** Removes files that belonged to something. Copies of a document share its files. */
export function removeUnused(data: Data, names: readonly string[]): void {
  const documents = allDocuments(data);
  const used = new Set(documents.flatMap(({ imported, thumbnail }) => [imported, thumbnail]));
  for (const name of names) {
    if (used.has(name)) continue;
    for (const file of Object.values(filesOf(name))) data.files.remove(file);
    data.outdated.delete(name);
  }
}

/** What was put into the bin by itself stays there. */
const withContents = (data: Data, id: string): string[] => [
  id,
  ...[...data.folders, ...data.projects]
    .filter(({ folderCode, inTrash }) => folderCode === id && !inTrash)
    .flatMap(inside => withContents(data, inside.id)),
];
