interface Point {
  clientX: number;
  clientY: number;
}

/** A mouse or pointer event, a touch event of the browser, or a recognised gesture. */
export type PointerLike =
  | Point
  | { type: string; touches: ArrayLike<Point>; changedTouches: ArrayLike<Point> }
  | { center: { x: number; y: number } };

/** In pixels of the window. */
export function pointerPosition(event: PointerLike): { x: number; y: number } {
  if ('center' in event) return event.center;
  if ('clientX' in event) return { x: event.clientX, y: event.clientY };
  const touch = event.type === 'touchstart' ? event.touches[0] : event.changedTouches[0];
  return { x: touch?.clientX ?? 0, y: touch?.clientY ?? 0 };
}
