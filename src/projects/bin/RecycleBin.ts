// What lies in the recycle bin and what can be done with it.
import { type ApiReply, formOf, httpClient } from '../../common/httpClient.ts';
import { type Page, RowList } from '../list/RowList.ts';
import { ItemType } from '../records/enums.ts';
import { type BasicItem, FolderItem, type ProjectItem } from '../records/items.ts';
import { expectList, projectItemsOf } from '../records/projectRequests.ts';

export const RecycleBinOperateType = { Recover: 0, Delete: 1 } as const;
export type RecycleBinOperateType = (typeof RecycleBinOperateType)[keyof typeof RecycleBinOperateType];

export type BinItem = FolderItem | ProjectItem;
type BinPage = Page<ProjectItem, FolderItem>;

const pageSize = 15;
/** A last page of folders with more rows than these fills the screen by itself. */
const enoughFolders = 9;

/** All folders first, then the projects: each kind has pages of its own. */
export function openRecycleBin(): RowList<ProjectItem, FolderItem> {
  let reading = { folderPage: 0, projectPage: 0, foldersEnded: false };
  return new RowList(async page => {
    if (page === 0) reading = { folderPage: 0, projectPage: 0, foldersEnded: false };
    // Answers for a reading that was started over count in that reading only.
    const place = reading;
    if (place.foldersEnded) return projectPage(place);
    const folders = await getFolderPage(place.folderPage);
    place.folderPage += 1;
    place.foldersEnded = folders.length < pageSize;
    if (folders.length > enoughFolders) return { folders, rows: [] };
    return { folders, ...(await projectPage(place)) };
  });
}

async function projectPage(place: { projectPage: number }): Promise<BinPage> {
  const url = `/recyclebin?pageNum=${place.projectPage}&pageSize=${pageSize}`;
  const rows = await projectItemsOf(await httpClient.post(url));
  place.projectPage += 1;
  return { rows, last: rows.length < pageSize };
}

async function getFolderPage(page: number): Promise<FolderItem[]> {
  const found = expectList<FolderItem>(await httpClient.get(`/getrecyclefolders/${page}/${pageSize}`));
  return found.map(({ id, folderName, lastEditTime, createUserName, ownerName }) =>
    FolderItem.builder()
      .setId(id)
      .setFolderName(folderName)
      .setLastEditTime(lastEditTime)
      .setCreateUserName(createUserName)
      .setOwnerName(ownerName)
      .build(),
  );
}

export function operate(item: BasicItem, type: RecycleBinOperateType): Promise<ApiReply> {
  const path = type === RecycleBinOperateType.Delete ? '/delete' : '/restore';
  return httpClient.post(
    item.type === ItemType.Folder ? `${path}folder` : path,
    formOf({ ids: item.id }),
    true,
  );
}

export type DocumentCounts = Partial<
  Record<'PartDocument' | 'AssemblyDocument' | 'DrawingDocument' | 'PdfDocument' | 'FolderDocument', number>
>;

export function countDocuments({ id }: BasicItem): Promise<DocumentCounts> {
  return httpClient.get(`/getDocTypeTotalByProjectId/${id}`);
}
