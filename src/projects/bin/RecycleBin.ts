// What lies in the recycle bin and what can be done with it.
import { type ApiReply, expectList, formOf, httpClient } from '../../common/httpClient.ts';
import { RowList } from '../list/RowList.ts';
import { ItemType } from '../records/enums.ts';
import { type BasicItem, FolderItem, type ProjectItem } from '../records/items.ts';
import { type Page, Pages, type Source } from '../records/Pages.ts';
import { projectItemsOf } from '../records/projectRequests.ts';

export const RecycleBinOperateType = { Recover: 0, Delete: 1 } as const;
export type RecycleBinOperateType = (typeof RecycleBinOperateType)[keyof typeof RecycleBinOperateType];

export type BinItem = FolderItem | ProjectItem;
const pageSize = 15;
/** When the last page of folders is longer than this, it fills the screen and the projects can wait. */
const enoughFolders = 9;

export const openRecycleBin = () => new RowList<ProjectItem, FolderItem>(readBin);

/** Reads all folders first and then the projects. Each kind has pages of its own. */
function readBin(): Source<ProjectItem, FolderItem> {
  const folderPages = new Pages(pageSize, getFolderPage);
  const projectPages = new Pages(pageSize, getProjectPage);
  let foldersEnded = false;
  /** Folders that have been read while the projects behind them could not be. They come with the next page. */
  const waiting: FolderItem[] = [];
  return {
    async more() {
      if (!foldersEnded) {
        const { rows: folders } = await folderPages.more();
        waiting.push(...folders);
        foldersEnded = folders.length < pageSize;
        if (folders.length > enoughFolders) return { folders: waiting.splice(0), rows: [] };
      }
      const projects = await projectPages.more();
      return { folders: waiting.splice(0), ...projects };
    },
    lose: item => (item instanceof FolderItem ? folderPages : projectPages).lose(),
  };
}

async function getProjectPage(page: number): Promise<Page<ProjectItem>> {
  const found = projectItemsOf(await httpClient.post(`/recyclebin?pageNum=${page}&pageSize=${pageSize}`));
  return { ...found, last: found.rows.length < pageSize };
}

async function getFolderPage(page: number): Promise<Page<FolderItem>> {
  const found = expectList<FolderItem>(await httpClient.get(`/getrecyclefolders/${page}/${pageSize}`));
  const rows = found.map(({ id, folderName, lastEditTime, createUserName, ownerName }) =>
    FolderItem.builder()
      .setId(id)
      .setFolderName(folderName)
      .setLastEditTime(lastEditTime)
      .setCreateUserName(createUserName)
      .setOwnerName(ownerName)
      .build(),
  );
  return { rows };
}

export function operate(item: BasicItem, type: RecycleBinOperateType): Promise<ApiReply> {
  const path = type === RecycleBinOperateType.Delete ? '/delete' : '/restore';
  return httpClient.change(item.type === ItemType.Folder ? `${path}folder` : path, formOf({ ids: item.id }));
}

export type DocumentCounts = Partial<
  Record<'PartDocument' | 'AssemblyDocument' | 'DrawingDocument' | 'PdfDocument' | 'FolderDocument', number>
>;

export function countDocuments({ id }: BasicItem): Promise<DocumentCounts> {
  return httpClient.get(`/getDocTypeTotalByProjectId/${id}`);
}
