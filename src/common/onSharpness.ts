/**
 * Calls `listener` when a unit of the page gets more pixels or fewer: by the browser's zoom, or on another screen. The
 * result ends it.
 */
export function onSharpness(listener: () => void): () => void {
  let last = devicePixelRatio;
  const sizes = new ResizeObserver(() => {
    if (devicePixelRatio === last) return;
    last = devicePixelRatio;
    listener();
  });
  // Media queries tell nothing inside a frame that keeps its size. Safari counts no pixels, and finds out with the next size.
  const countsPixels = 'devicePixelContentBoxSize' in ResizeObserverEntry.prototype;
  sizes.observe(document.body, { box: countsPixels ? 'device-pixel-content-box' : 'content-box' });
  return () => sizes.disconnect();
}
