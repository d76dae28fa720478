// The list that all project screens use, with pull to refresh, further pages at its end, and messages for an empty or
// failed list.
import { memo, type ReactNode, useEffect, useMemo, useRef } from 'react';
import { useLive } from '../../common/LiveState.ts';
import { say } from '../../common/notice.ts';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { useLatest } from '../../common/useLatest.ts';
import { useRestAfterMove } from '../../common/useRestAfterMove.ts';
import { useWindow } from '../../common/useWindow.ts';
import { LoadFailure } from '../../common/widgets/LoadFailure.tsx';
import { Spinner } from '../../common/widgets/Spinner.tsx';
import { useIsInSight } from '../bars/TabPanes.tsx';
import { debounce } from '../debounce.ts';
import { EmptyView } from './EmptyView.tsx';
import { ListSeparator } from './ProjectListItem.tsx';
import { PullToRefresh } from './PullToRefresh.tsx';
import type { Row, RowList } from './RowList.ts';
import styles from './RowListView.module.css';

type Texts = { more: string; end: string; allLoaded: string };

const usualTexts: Texts = {
  more: '正在加载中...',
  end: '没有更多了~',
  allLoaded: '没有更多了~',
};

type Props<Item extends Row, Folder extends Row> = {
  list: RowList<Item, Folder>;
  /** Pass the same function each time, or all rows are drawn again. */
  renderRow: (row: Item | Folder) => ReactNode;
  texts?: Partial<Texts>;
  /** Shown until the first rows are there. */
  opening?: ReactNode;
};

export function RowListView<Item extends Row, Folder extends Row>(props: Props<Item, Folder>) {
  const { list, renderRow, opening = <Loading text="正在加载中..." /> } = props;
  const texts = { ...usualTexts, ...props.texts };
  const { folders, rows: pages, activity, failed, reason, asked, sought } = useLive(list);
  const all = useMemo(() => [...folders, ...pages], [folders, pages]);
  const pull = useMemo(() => debounce(() => list.refresh('fromTop')), [list]);
  const scroller = useRef<HTMLDivElement>(null);
  const grid = useRef<HTMLUListElement>(null);
  const rows = useWindow(scroller, grid, all.length, sought);
  useRestAfterMove(grid, all, rows.from);
  const end = useEndReached(list, all.length, activity === 'refreshing');

  useBusEvent('loadAnew', () => void list.refresh('quietly'));
  const isInSight = useLatest(useIsInSight());
  useEffect(() => {
    if (failed === 'refresh' && reason && isInSight.current()) say(reason);
  }, [failed, reason, isInSight]);

  const isOpening = activity === 'opening' && list.isEmpty;
  return (
    <div ref={scroller} className={styles.scroller}>
      {isOpening && <div className={styles.opening}>{opening}</div>}
      <PullToRefresh
        disabled={isOpening}
        onRefresh={async () => pull()}
        renderText={status =>
          ({
            pulling: '下拉刷新',
            canRelease: '松开刷新',
            refreshing: <Busy text="刷新中" />,
            complete: failed === 'refresh' ? '刷新失败' : '刷新完毕',
          })[status]
        }
      >
        {failed === 'all' && <LoadFailure reason={reason} retry={() => list.refresh()} />}
        {list.isEmpty && asked && failed !== 'all' && !isOpening && <EmptyView />}
        <div style={{ height: rows.height }}>
          <ul ref={grid} className={styles.rows} style={{ transform: `translateY(${rows.top}px)` }}>
            {all.slice(rows.from, rows.to).map((row, place) => (
              <Cell
                key={rows.from + place < folders.length ? `folder ${row.id}` : row.id}
                row={row}
                renderRow={renderRow}
              />
            ))}
          </ul>
        </div>
        <div ref={end} className={styles.footer}>
          {activity === 'more' || (activity === 'refreshing' && !list.isEmpty) ? (
            <Busy text={texts.more} />
          ) : failed === 'more' ? (
            <button type="button" onClick={() => list.loadMore()}>
              加载失败，点击重试
            </button>
          ) : (
            !list.isEmpty && (list.isAllLoaded ? texts.allLoaded : texts.end)
          )}
        </div>
      </PullToRefresh>
    </div>
  );
}

type CellProps<Item> = { row: Item; renderRow: (row: Item) => ReactNode };

const Cell = memo(function Cell<Item>({ row, renderRow }: CellProps<Item>) {
  return (
    <li className={styles.row}>
      {renderRow(row)}
      <ListSeparator />
    </li>
  );
}) as <Item>(props: CellProps<Item>) => ReactNode;

/**
 * Loads the next page whenever the end of the list comes into view. It looks again after new rows, which may have
 * left the end in view. An empty page adds no rows, so nothing is asked again until the user returns to the end.
 */
function useEndReached(list: { loadMore(): void }, length: number, isRefreshing: boolean) {
  const end = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: new rows ask the question anew
  useEffect(() => {
    if (!end.current) return;
    const root = end.current.closest(`.${styles.scroller}`);
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && list.loadMore(), {
      root,
      rootMargin: '0px 0px 5% 0px',
    });
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [list, length, isRefreshing]);
  return end;
}

export function Loading({ text }: { text: string }) {
  return (
    <div className={styles.spinner}>
      <Spinner size={40} colour="var(--primary)" />
      <span>{text}</span>
    </div>
  );
}

function Busy({ text }: { text: string }) {
  return (
    <span className={styles.busy}>
      <Spinner size={14} colour="var(--primary)" /> {text}
    </span>
  );
}
