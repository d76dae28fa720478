import { type RefObject, useEffect, useState } from 'react';

const most = 6;

/**
 * Two fingers enlarge and move what scrolls in `view`. The factor stands in its CSS variable `--zoom` at once. The
 * result is the width of what scrolls once the fingers are gone or the device was turned: time to redraw it.
 */
export function usePinchZoom(view: RefObject<HTMLElement | null>): number {
  const [width, setWidth] = useState(0);

  useEffect(() => {
    const element = view.current;
    if (!element) return;
    let zoom = 1;
    let last: Pinch | undefined;

    const settle = () => setWidth(element.clientWidth * zoom);
    const follow = (event: TouchEvent) => {
      const next = pinchOf(event, element);
      if (last && next) {
        event.preventDefault();
        const before = zoom;
        zoom = Math.min(most, Math.max(1, (zoom * next.spread) / last.spread));
        // Scrolls so that the place under the fingers stays there.
        const left = ((element.scrollLeft + last.x) * zoom) / before - next.x;
        const top = ((element.scrollTop + last.y) * zoom) / before - next.y;
        element.style.setProperty('--zoom', String(zoom));
        element.scrollTo({ left, top, behavior: 'instant' });
      }
      last = next;
    };
    const lift = (event: TouchEvent) => {
      if (last) settle();
      last = pinchOf(event, element);
    };

    const sizes = new ResizeObserver(settle);
    sizes.observe(element);
    const leaving = new AbortController();
    const { signal } = leaving;
    element.addEventListener('touchstart', follow, { signal });
    element.addEventListener('touchmove', follow, { signal, passive: false });
    element.addEventListener('touchend', lift, { signal });
    element.addEventListener('touchcancel', lift, { signal });
    return () => {
      leaving.abort();
      sizes.disconnect();
    };
  }, [view]);

  return width;
}

/** The point between two fingers, in pixels of the element, and how far they are apart. */
type Pinch = { x: number; y: number; spread: number };

function pinchOf({ touches: [one, other] }: TouchEvent, element: HTMLElement): Pinch | undefined {
  if (!one || !other) return undefined;
  const { left, top } = element.getBoundingClientRect();
  return {
    x: (one.clientX + other.clientX) / 2 - left,
    y: (one.clientY + other.clientY) / 2 - top,
    spread: Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) || 1,
  };
}
