import { useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useLayoutEffect, useRef, useSyncExternalStore } from 'react';
import type { Document } from '../../workspace/session/documents/Document.ts';
import styles from './DocumentGrid.module.css';

type Props = {
  documents: readonly Document[];
  /** Each level remembers how far it was scrolled. */
  level: string;
  renderCard: (document: Document) => ReactNode;
};

const cardWidth = 200;
const rowHeight = 176;

/** Cards side by side; only the rows in sight exist. */
export function DocumentGrid({ documents, level, renderCard }: Props) {
  const scroller = useRef<HTMLDivElement>(null);
  const scrolled = useRef(new Map<string, number>());
  const width = useSyncExternalStore(onResize, () => innerWidth);
  const columns = columnsOf(width);
  const rows = useVirtualizer({
    count: Math.ceil(documents.length / columns),
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight,
    overscan: 2,
  });
  useLayoutEffect(() => {
    scroller.current?.scrollTo(0, scrolled.current.get(level) ?? 0);
  }, [level]);

  return (
    <div
      ref={scroller}
      className={styles.scroller}
      onScroll={({ currentTarget }) => scrolled.current.set(level, currentTarget.scrollTop)}
    >
      <div className={styles.content} style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ index, start }) => (
          <div
            key={index}
            className={styles.row}
            style={{
              height: rowHeight,
              gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
              transform: `translateY(${start}px)`,
            }}
          >
            {documents.slice(index * columns, (index + 1) * columns).map(renderCard)}
          </div>
        ))}
      </div>
    </div>
  );
}

export const columnsOf = (width: number) => (width > 650 ? Math.floor(width / cardWidth) : 2);

function onResize(changed: () => void): () => void {
  addEventListener('resize', changed);
  return () => removeEventListener('resize', changed);
}
