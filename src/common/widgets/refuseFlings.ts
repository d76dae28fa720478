/**
 * For an element that follows a finger itself. Some browsers take a quick drag for a fling even where `touch-action` keeps
 * them from scrolling, and a tap soon after it for the end of that: it would press nothing. They don't if the drag is
 * refused from its first `touchmove` on. Until that is answered no list under the finger scrolls, so few elements need it.
 */
export function refuseFlings(element: HTMLElement, isOwn: (finger: Touch) => boolean): () => void {
  const judge = (event: TouchEvent) => {
    const [finger] = event.touches;
    if (finger && event.cancelable && isOwn(finger)) event.preventDefault();
  };
  element.addEventListener('touchmove', judge, { passive: false });
  return () => element.removeEventListener('touchmove', judge);
}
