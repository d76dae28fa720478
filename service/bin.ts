// The recycle bin. What lies there, itself or with what holds it, is neither opened nor changed before it is restored.
import type { Data } from './data.ts';

/** A folder, a project or a document. */
type Item = { inTrash: boolean; folderCode: string; projectId?: string };

/** Documents have folders of their own. */
function folderOf(data: Data, { projectId, folderCode }: Item): Item | undefined {
  const folders = projectId === undefined ? data.folders : data.documents.get(projectId);
  return folders?.find(({ id }) => id === folderCode);
}

/** Whether it was deleted itself, or with a folder. A document stays as it is when its project is deleted. */
export function isDeleted(data: Data, item: Item): boolean {
  const folder = folderOf(data, item);
  return item.inTrash || (folder !== undefined && isDeleted(data, folder));
}

export function isBinned(data: Data, item: Item): boolean {
  const project = data.projects.find(({ id }) => id === item.projectId);
  return isDeleted(data, item) || (project !== undefined && isDeleted(data, project));
}

/** Brings back what went into the bin with it, too. Where its folder isn't there any more, it comes to the top level. */
export function restore(data: Data, item: Item): void {
  const folder = folderOf(data, item);
  if (!folder || isBinned(data, folder)) item.folderCode = '0';
  item.inTrash = false;
}
