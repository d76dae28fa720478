import type { ReactNode } from 'react';
import { TabPanes } from '../bars/TabPanes.tsx';
import type { Row, RowList } from './RowList.ts';
import { Loading, RowListView } from './RowListView.tsx';

type Props<Item extends Row, Folder extends Row, Found extends Row> = {
  list: RowList<Item, Folder>;
  /** The results of a search. While they are given, they are shown instead of the list, which keeps its state. */
  search?: RowList<Found>;
  renderRow: (row: Item | Folder | Found) => ReactNode;
};

export function SearchableList<Item extends Row, Folder extends Row, Found extends Row>(
  props: Props<Item, Folder, Found>,
) {
  const { list, search, renderRow } = props;
  return (
    <TabPanes
      active={search ? 'search' : 'list'}
      panes={{
        list: () => <RowListView list={list} renderRow={renderRow} />,
        search: () =>
          search && (
            <RowListView list={search} renderRow={renderRow} opening={<Loading text="正在搜索项目" />} />
          ),
      }}
    />
  );
}
