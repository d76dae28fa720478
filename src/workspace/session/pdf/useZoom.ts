import { type RefObject, useEffect, useState } from 'react';
import { wheelPinch } from '../../../common/wheel.ts';
import { middleOf, moveToMiddle } from './middle.ts';

const most = 6;
/** In milliseconds without a turn of the wheel. */
const rest = 200;

type Point = { x: number; y: number };

/**
 * Two fingers, or the wheel with Ctrl, enlarge and move what scrolls in `view`. The factor stands in its CSS variable
 * `--zoom` at once. The result is the width of what scrolls once that has ended or the device was turned: time to redraw
 * it.
 */
export function useZoom(view: RefObject<HTMLElement | null>): number {
  const [width, setWidth] = useState(0);

  useEffect(() => {
    const element = view.current;
    const pages = element?.firstElementChild;
    if (!element || !(pages instanceof HTMLElement)) return;
    let zoom = 1;
    /** The factor with which the last gesture ended. */
    let settled = 1;
    let last: Pinch | undefined;
    let turning: ReturnType<typeof setTimeout>;
    let shownWidth = element.clientWidth;
    let middle = middleOf(element);

    /** What lay at `from` lies at `to` afterwards. */
    const enlarge = (factor: number, from: Point, to = from) => {
      const before = zoom;
      const x = element.scrollLeft + from.x - pages.offsetLeft;
      const y = element.scrollTop + from.y - pages.offsetTop;
      // Enlarged pages stop where they are as wide as the view. The next gesture can go on until a whole one shows.
      const least = settled > 1 ? 1 : Math.min(1, (element.clientHeight * zoom) / tallestOf(pages) || 1);
      zoom = Math.min(most, Math.max(least, zoom * factor));
      element.style.setProperty('--zoom', String(zoom));
      // Pages that are smaller than the view stand in its middle.
      const left = pages.offsetLeft + (x * zoom) / before - to.x;
      const top = pages.offsetTop + (y * zoom) / before - to.y;
      element.scrollTo({ left, top, behavior: 'instant' });
    };
    const settle = () => {
      settled = zoom;
      setWidth(element.clientWidth * zoom);
    };

    const follow = (event: TouchEvent) => {
      const next = pinchOf(event, element);
      if (last && next) {
        event.preventDefault();
        enlarge(next.spread / last.spread, last, next);
      }
      last = next;
    };
    const lift = (event: TouchEvent) => {
      if (last) settle();
      last = pinchOf(event, element);
    };
    const turnWheel = (event: WheelEvent) => {
      if (!event.ctrlKey) return;
      event.preventDefault();
      const { left, top } = element.getBoundingClientRect();
      enlarge(wheelPinch(event), { x: event.clientX - left, y: event.clientY - top });
      clearTimeout(turning);
      turning = setTimeout(settle, rest);
    };

    const look = () => {
      if (element.clientWidth === shownWidth) middle = middleOf(element);
    };
    // A turned device makes the pages larger or smaller, and the browser keeps only the pixels that were scrolled.
    const sizes = new ResizeObserver(() => {
      if (element.clientWidth !== shownWidth) {
        shownWidth = element.clientWidth;
        enlarge(1, { x: 0, y: 0 });
        moveToMiddle(element, middle);
        settle();
      }
      look();
    });
    sizes.observe(element);
    // Pages get their true height when they are loaded.
    sizes.observe(pages);
    settle();
    const leaving = new AbortController();
    const { signal } = leaving;
    element.addEventListener('scroll', look, { signal });
    element.addEventListener('touchstart', follow, { signal });
    element.addEventListener('touchmove', follow, { signal, passive: false });
    element.addEventListener('touchend', lift, { signal });
    element.addEventListener('touchcancel', lift, { signal });
    element.addEventListener('wheel', turnWheel, { signal, passive: false });
    return () => {
      clearTimeout(turning);
      leaving.abort();
      sizes.disconnect();
    };
  }, [view]);

  return width;
}

/** The height of the tallest page, with the margin that it has on its sides above and below, too. */
function tallestOf(pages: HTMLElement): number {
  const heights = [...pages.querySelectorAll('canvas')].map(
    ({ clientHeight, clientWidth }) => clientHeight + pages.clientWidth - clientWidth,
  );
  return Math.max(0, ...heights);
}

/** The point between two fingers, in pixels of the element, and how far they are apart. */
type Pinch = Point & { spread: number };

function pinchOf({ touches: [one, other] }: TouchEvent, element: HTMLElement): Pinch | undefined {
  if (!one || !other) return undefined;
  const { left, top } = element.getBoundingClientRect();
  return {
    x: (one.clientX + other.clientX) / 2 - left,
    y: (one.clientY + other.clientY) / 2 - top,
    spread: Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) || 1,
  };
}
