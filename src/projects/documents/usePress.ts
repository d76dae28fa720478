import { type PointerEvent, useEffect, useRef } from 'react';

const longTime = 300;
/** A finger that lies still moves by some pixels all the same. */
const slack = 10;

/** Handlers for a button that does something else when it is held. */
export function usePress(press: () => void, longPress?: () => void) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const start = useRef({ x: 0, y: 0 });
  const held = useRef(false);
  const stop = () => clearTimeout(timer.current);
  useEffect(() => () => clearTimeout(timer.current), []);

  return {
    onPointerDown({ clientX: x, clientY: y }: PointerEvent) {
      stop();
      start.current = { x, y };
      held.current = false;
      if (!longPress) return;
      timer.current = setTimeout(() => {
        held.current = true;
        longPress();
      }, longTime);
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - start.current.x, clientY - start.current.y) > slack) stop();
    },
    onPointerUp: stop,
    onPointerCancel: stop,
    /** A keyboard presses without a pointer; the release after a long press is none. */
    onClick() {
      if (!held.current) press();
      held.current = false;
    },
  };
}
