/** In milliseconds. */
const pause = 500;

/**
 * Calls `listener` when a unit of the page gets more pixels or fewer: by the browser's zoom, or on another screen. The
 * result ends it. No event tells of both in all browsers, and of the zoom in a frame that keeps its size.
 */
export function onSharpness(listener: () => void): () => void {
  let last = devicePixelRatio;
  const timer = setInterval(() => {
    if (devicePixelRatio === last) return;
    last = devicePixelRatio;
    listener();
  }, pause);
  return () => clearInterval(timer);
}
