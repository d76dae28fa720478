// A finger pushes a row of tools aside. A mouse finds arrows where the row under it goes on, and its wheel, which turns one
// way only, moves the row as well.
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type MouseEvent, useEffect, useReducer, useRef, useState } from 'react';
import styles from './SidewaysRows.module.css';
import { wheelOver } from './wheelOver.ts';

export function SidewaysRows() {
  const arrows = useRef<HTMLDivElement>(null);
  const [row, setRow] = useState<Element>();
  const [, lookAgain] = useReducer((count: number) => count + 1, 0);

  useEffect(() => {
    let known: Element | undefined;
    const enter = ({ target, pointerType }: PointerEvent) => {
      if (arrows.current?.contains(target as Node)) return;
      const found = pointerType === 'mouse' ? rowAround(target as Element) : undefined;
      // React keeps whatever it is told until the next drawing, and a finger may bring none for hours.
      if (found !== known) setRow(found);
      known = found;
    };
    addEventListener('pointerover', enter, { capture: true });
    return () => removeEventListener('pointerover', enter, { capture: true });
  }, []);

  useEffect(() => {
    if (!row) return;
    const ended = new AbortController();
    const options = { passive: true, signal: ended.signal };
    addEventListener('wheel', wheelOver(row), options);
    // Scrolling doesn't bubble. The row moves with whatever lies around it, too.
    addEventListener('scroll', lookAgain, { ...options, capture: true });
    addEventListener('resize', lookAgain, options);
    return () => ended.abort();
  }, [row]);

  if (!row?.isConnected) return null;
  const { clientWidth, scrollLeft, scrollWidth } = row;
  const place = placeIn(row);
  const push = (way: number) => row.scrollBy({ left: way * place.width * 0.75, behavior: 'smooth' });
  return (
    <div ref={arrows} className={styles.arrows} style={place} aria-hidden>
      <Arrow Sign={ChevronLeft} hidden={scrollLeft < 1} press={() => push(-1)} />
      <Arrow Sign={ChevronRight} hidden={scrollWidth - clientWidth - scrollLeft < 1} press={() => push(1)} />
    </div>
  );
}

type ArrowProps = { Sign: typeof ChevronLeft; hidden: boolean; press: () => void };

function Arrow({ Sign, hidden, press }: ArrowProps) {
  // A press leaves the focus in the field above a row of keys.
  const stay = (event: MouseEvent) => event.preventDefault();
  return (
    <button type="button" tabIndex={-1} data-hidden={hidden} onMouseDown={stay} onClick={press}>
      <Sign />
    </button>
  );
}

/** Whatever else scrolls sideways shows a scrollbar. */
function rowAround(element: Element | null): Element | undefined {
  for (let row = element; row; row = row.parentElement)
    if (getComputedStyle(row).scrollbarWidth === 'none' && row.scrollWidth > row.clientWidth) return row;
  return undefined;
}

/** Where the row scrolls in the window. Some have a title at their start that stays. */
function placeIn(row: Element) {
  const { x, y } = row.getBoundingClientRect();
  const [first] = row.children;
  const title = first && getComputedStyle(first).position === 'sticky' ? first.clientWidth : 0;
  return {
    left: x + row.clientLeft + title,
    top: y + row.clientTop,
    width: row.clientWidth - title,
    height: row.clientHeight,
  };
}
