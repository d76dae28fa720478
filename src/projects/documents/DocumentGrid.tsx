import { type ReactNode, useLayoutEffect, useRef, useSyncExternalStore } from 'react';
import { onResize } from '../../common/onResize.ts';
import { useRestAfterMove } from '../../common/useRestAfterMove.ts';
import { type Sought, useWindow } from '../../common/useWindow.ts';
import type { Document } from '../../workspace/session/documents/Document.ts';
import styles from './DocumentGrid.module.css';

type Props = {
  documents: readonly Document[];
  sought?: Sought;
  level: string;
  /** How far each level was scrolled. */
  places: Map<string, number>;
  renderCard: (document: Document) => ReactNode;
};

export function DocumentGrid({ documents, sought, level, places, renderCard }: Props) {
  const scroller = useRef<HTMLDivElement>(null);
  const grid = useRef<HTMLDivElement>(null);
  const rows = useWindow(scroller, grid, documents.length, sought);
  useRestAfterMove(grid, documents, rows.from);
  const columns = columnsOf(useSyncExternalStore(onResize, () => innerWidth));
  // The grid has its height once a row was measured.
  const isMeasured = rows.height !== undefined;
  useLayoutEffect(() => {
    if (isMeasured) scroller.current?.scrollTo(0, places.get(level) ?? 0);
  }, [level, places, isMeasured]);

  return (
    <div
      ref={scroller}
      className={styles.scroller}
      onScroll={({ currentTarget }) => places.set(level, currentTarget.scrollTop)}
    >
      <div style={{ height: rows.height }}>
        <div
          ref={grid}
          className={styles.grid}
          style={{
            gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
            transform: `translateY(${rows.top}px)`,
          }}
        >
          {documents.slice(rows.from, rows.to).map(renderCard)}
        </div>
      </div>
    </div>
  );
}

const columnsOf = (width: number) => (width > 650 ? Math.floor(width / 200) : 2);
