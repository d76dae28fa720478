/** In pixels, as browsers scroll by default: a line, a notch of a mouse, and the farthest that a pinch gets in one event. */
const line = 30;
const notch = 100;
const farthest = 35;

/** How far a wheel was turned, in pixels. Some browsers count lines, and some devices scroll by whole pages. */
export function wheelSteps({ deltaMode, deltaY }: WheelEvent, page = notch): number {
  if (deltaMode === WheelEvent.DOM_DELTA_PIXEL) return deltaY;
  return deltaY * (deltaMode === WheelEvent.DOM_DELTA_LINE ? line : page);
}

/**
 * Browsers tell of a pinch on a trackpad as of a wheel with Ctrl. The result is by how much the fingers moved apart. A
 * mouse with Ctrl turns further at once than fingers move.
 */
export function wheelPinch(event: WheelEvent): number {
  return Math.exp(-Math.min(farthest, Math.max(-farthest, wheelSteps(event))) / 100);
}

/** The other way round: the event that tells of such a pinch. */
export const pinchedWheel = (factor: number, clientX: number, clientY: number): WheelEvent =>
  new WheelEvent('wheel', {
    ctrlKey: true,
    deltaY: -100 * Math.log(factor),
    clientX,
    clientY,
    bubbles: true,
    cancelable: true,
  });
