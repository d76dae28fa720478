import { type RefObject, useEffect, useState } from 'react';

const most = 6;

type Finger = { clientX: number; clientY: number };
type Pinch = { spread: number; zoom: number };

/**
 * Two fingers enlarge what scrolls in `view`, around the point between them. The factor stands in its CSS variable
 * `--zoom` at once; the result follows when the fingers are gone, for whoever redraws more finely.
 */
export function usePinchZoom(view: RefObject<HTMLElement | null>): number {
  const [settled, setSettled] = useState(1);

  useEffect(() => {
    let zoom = 1;
    let pinch: Pinch | undefined;
    const spreadOf = (one: Finger, other: Finger) =>
      Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);

    function start({ touches: [one, other] }: TouchEvent): void {
      if (one && other) pinch = { spread: spreadOf(one, other), zoom };
    }

    function move(event: TouchEvent): void {
      const [one, other] = event.touches;
      const element = view.current;
      if (!pinch || !one || !other || !element) return;
      event.preventDefault();
      const next = Math.min(most, Math.max(1, (pinch.zoom * spreadOf(one, other)) / pinch.spread));
      const { left, top } = element.getBoundingClientRect();
      const x = (one.clientX + other.clientX) / 2 - left;
      const y = (one.clientY + other.clientY) / 2 - top;
      const [scrollLeft, scrollTop] = [element.scrollLeft, element.scrollTop];
      element.style.setProperty('--zoom', String(next));
      element.scrollLeft = ((scrollLeft + x) * next) / zoom - x;
      element.scrollTop = ((scrollTop + y) * next) / zoom - y;
      zoom = next;
    }

    function end({ touches }: TouchEvent): void {
      if (!pinch || touches.length > 1) return;
      pinch = undefined;
      setSettled(zoom);
    }

    // On the window: the scrolling element appears only when its document is there.
    addEventListener('touchstart', start);
    addEventListener('touchmove', move, { passive: false });
    addEventListener('touchend', end);
    return () => {
      removeEventListener('touchstart', start);
      removeEventListener('touchmove', move);
      removeEventListener('touchend', end);
    };
  }, [view]);

  return settled;
}
