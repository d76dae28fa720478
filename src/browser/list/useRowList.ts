import { useSyncExternalStore } from 'react';
import type { ListState, Row, RowList } from './RowList.ts';

export function useRowList<Item extends Row, Folder extends Row>(
  list: RowList<Item, Folder>,
): ListState<Item, Folder> {
  return useSyncExternalStore(list.subscribe, list.getState);
}
