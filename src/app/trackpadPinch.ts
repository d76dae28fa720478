import { pinchedWheel } from '../common/wheel.ts';

/** Safari tells of a pinch on a Mac's trackpad in its own way. Here it becomes what other browsers make of it. */
interface GestureEvent extends UIEvent {
  /** By how much the fingers have moved apart since they came down. */
  scale: number;
  clientX: number;
  clientY: number;
}

export function hearTrackpad(): (() => void) | undefined {
  // On a touch screen the fingers themselves are followed.
  if (!('GestureEvent' in window) || navigator.maxTouchPoints > 0) return;
  let last = 1;
  const hear = (event: Event) => {
    const { type, target, scale, clientX, clientY } = event as GestureEvent;
    const factor = type === 'gesturestart' ? 1 : scale / last;
    last = type === 'gesturestart' ? 1 : scale;
    // Where nobody takes it, the browser enlarges the whole page.
    if (!target?.dispatchEvent(pinchedWheel(factor, clientX, clientY))) event.preventDefault();
  };
  const types = ['gesturestart', 'gesturechange', 'gestureend'];
  for (const type of types) addEventListener(type, hear, { passive: false });
  return () => {
    for (const type of types) removeEventListener(type, hear);
  };
}
