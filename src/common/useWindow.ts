import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { rest } from './widgets/restsAfterChange.ts';

/** Rows are added and removed in blocks of this many lines, so that most scrolling draws nothing. */
const block = 10;

type Lines = { pitch: number; gap: number; columns: number };
type Shown = Lines & { first: number; last: number };

/** The place of a row to scroll to. Each new object scrolls there, even if the place is the same. */
export type Sought = { readonly place: number };

/**
 * The rows near the visible part of a scrolling grid whose rows are all of one height. Sorting or opening a list of
 * thousands then costs no more than a short one. A new `sought` scrolls there, unless that row is in sight.
 */
export function useWindow(
  scroller: RefObject<HTMLElement | null>,
  grid: RefObject<HTMLElement | null>,
  count: number,
  sought?: Sought,
) {
  const [shown, setShown] = useState<Shown>({ first: 0, last: 2 * block, pitch: 0, gap: 0, columns: 1 });
  /** The lines as they are drawn. They have no height until a row was measured. */
  const drawn = useRef<Lines>(shown);
  /** The row at the top, with the share of it that is out of sight. It stays there when the phone is turned. */
  const topRow = useRef(0);

  const measure = useCallback(() => {
    // When a list that is scrolled far down becomes short, no row is drawn that could be measured.
    const lines = linesOf(grid.current) ?? drawn.current;
    const { pitch, columns } = lines;
    if (!scroller.current || pitch === 0) return;
    const { scrollTop, clientHeight } = scroller.current;
    const isDrawn = drawn.current.pitch === pitch && drawn.current.columns === columns;
    if (isDrawn) topRow.current = (scrollTop / pitch) * columns;
    const topLine = topRow.current / columns;
    const next = {
      ...lines,
      first: Math.max(0, Math.floor(topLine / block) - 1) * block,
      last: (Math.ceil((topLine + clientHeight / pitch) / block) + 1) * block,
    };
    setShown(old =>
      Object.entries(next).every(([key, value]) => old[key as keyof Shown] === value) ? old : next,
    );
  }, [scroller, grid]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the first rows are the first to be measured
  useLayoutEffect(measure, [measure, count]);
  useEffect(() => {
    const element = scroller.current;
    if (!element) return;
    const resized = new ResizeObserver(measure);
    resized.observe(element);
    element.addEventListener('scroll', measure, { passive: true });
    return () => {
      resized.disconnect();
      element.removeEventListener('scroll', measure);
    };
  }, [scroller, measure]);

  const { first, last, pitch, gap, columns } = shown;
  useLayoutEffect(() => {
    drawn.current = { pitch, gap, columns };
    scroller.current?.scrollTo(0, (topRow.current / columns) * pitch);
  }, [scroller, pitch, gap, columns]);

  // The list has its height once a row was measured.
  const isMeasured = pitch > 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each wish is fulfilled once
  useLayoutEffect(() => {
    if (!sought || !scroller.current || !isMeasured) return;
    const { scrollTop, clientHeight } = scroller.current;
    const top = Math.floor(sought.place / columns) * pitch;
    const isInSight = top >= scrollTop && top + pitch <= scrollTop + clientHeight;
    if (isInSight) return;
    scroller.current.scrollTo(0, top - pitch / 2);
    // Other rows now lie under a finger that is on its way.
    rest(grid.current);
  }, [sought, isMeasured]);

  return {
    from: first * columns,
    to: last * columns,
    /** Where the first drawn row stands, and the height of all rows together. */
    top: first * pitch,
    height: pitch ? Math.ceil(count / columns) * pitch + gap : undefined,
  };
}

function linesOf(grid: HTMLElement | null): Lines | undefined {
  const row = grid?.firstElementChild;
  if (!grid || !row) return;
  const { gridTemplateColumns, rowGap } = getComputedStyle(grid);
  const gap = Number.parseFloat(rowGap) || 0;
  return {
    pitch: row.getBoundingClientRect().height + gap,
    gap,
    columns: gridTemplateColumns.split(' ').length,
  };
}
