import { type PointerEvent, useEffect, useRef } from 'react';

const longTime = 300;
/** A finger that is held still moves by a few pixels nevertheless. A longer way is the start of a scroll. */
const slack = 10;

/** Handlers for a button that does something else when it is held. */
export function usePress(press: () => void, longPress?: () => void) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const start = useRef({ x: 0, y: 0 });
  const stop = () => clearTimeout(timer.current);
  useEffect(() => () => clearTimeout(timer.current), []);

  return {
    onPointerDown({ clientX: x, clientY: y }: PointerEvent) {
      stop();
      start.current = { x, y };
      if (!longPress) return;
      timer.current = setTimeout(() => {
        ignoreLift();
        longPress();
      }, longTime);
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - start.current.x, clientY - start.current.y) > slack) stop();
    },
    onPointerUp: stop,
    onPointerCancel: stop,
    /** This is not done in `onPointerUp`, because a keyboard presses the button without a pointer. */
    onClick: press,
  };
}

/**
 * When the finger of a long press is lifted, the browser clicks on whatever lies under it by then. That is the menu
 * that has just come up, which would close again, so this one click is dropped.
 */
function ignoreLift(): void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  const drop = (event: Event) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    ended.abort();
  };
  addEventListener('click', drop, options);
  // Some long presses end without a click. The next click then belongs to a new touch and has to count.
  addEventListener('pointerdown', () => ended.abort(), options);
}
