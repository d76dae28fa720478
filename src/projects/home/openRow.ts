import { navigation } from '../../common/navigation.ts';
import type { Routes } from '../../common/routes.ts';
import { appManager } from '../../workspace/session/appManager.ts';
import type { ListedItem } from '../list/ProjectListItem.tsx';
import type { ProjectType } from '../records/enums.ts';
import type { Order } from '../records/OrderHelper.ts';

/** Opens the documents of a project, or what lies in a folder, which keeps the order of the list around it. */
export function openRow(
  row: ListedItem,
  parentRoute: ProjectType,
  order?: Order,
  around?: Routes['FolderList']['around'],
): void {
  if (row.projectName) {
    appManager.openProject(String(row.id));
    navigation.navigate('DocumentList', { projectName: row.projectName, parentRoute });
  } else
    navigation.navigate('FolderList', {
      folderItem: { ...row, folderName: row.folderName ?? '' },
      parentRoute,
      order,
      around,
    });
}
