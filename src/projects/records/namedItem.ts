// Dialogs act on what a row or a card shows: a project, a folder, or a document inside a project.
import { formOf, httpClient } from '../../common/httpClient.ts';

export type NamedItem = {
  id: string | number;
  projectName?: string;
  folderName?: string;
  /** A document's original name and the one that the user has given it. */
  name?: string;
  aliasName?: string;
  /** The project that a document lies in. */
  projectId?: string;
};

/** Where an item has the name that a user can change. */
export type NameField = 'projectName' | 'folderName' | 'aliasName';

/** "my" for rows of the project lists, "doc" for documents. */
export type ItemPage = 'my' | 'doc';

export function displayName(item: NamedItem, page: ItemPage): string {
  const names = page === 'doc' ? [item.aliasName, item.name] : [item.projectName, item.folderName];
  return names.find(Boolean) ?? '';
}

export function renameItem(item: NamedItem, page: ItemPage, newName: string) {
  const { id, projectId = '' } = item;
  if (page === 'doc') return send('/document/rename', { projectId, documentId: id, documentName: newName });
  return send(item.projectName ? '/renameproject' : '/renamefolder', { newName, id });
}

/** Moves a project or a folder into the recycle bin, and a document into the trash of its project. */
export function removeItem({ id, projectName, projectId = '' }: NamedItem, page: ItemPage) {
  if (page === 'doc') return send('/deleteDocument', { projectId, documentIds: id });
  return send(projectName ? '/putintotrash' : '/recyclefolder', { ids: id });
}

const send = (path: string, fields: Record<string, string | number>) =>
  httpClient.change(path, formOf(fields));
