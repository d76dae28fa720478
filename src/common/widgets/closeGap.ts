let pen: CanvasRenderingContext2D | null = null;

/**
 * A text that is too long for `head` is cut between two characters, and part of another one's room stays empty behind
 * its "…". What follows moves up to that, until the result is called.
 */
export function closeGap(head: HTMLElement): () => void {
  const sizes = new ResizeObserver(([size]) => {
    const { nextElementSibling: next } = head;
    if (size && next instanceof HTMLElement) next.style.left = `${-gapIn(head, size.contentRect.width)}px`;
  });
  sizes.observe(head);
  return () => sizes.disconnect();
}

function gapIn(head: HTMLElement, width: number): number {
  pen ??= document.createElement('canvas').getContext('2d');
  if (!pen) return 0;
  pen.font = getComputedStyle(head).font;
  const widthOf = (text: string) => pen?.measureText(text).width ?? 0;
  let shown = head.textContent;
  // The page rounds widths, the canvas doesn't.
  if (widthOf(shown) < width + 0.5) return 0;
  const room = width - widthOf('…');
  while (shown && widthOf(shown) > room) shown = shown.slice(0, -1);
  return Math.max(room - widthOf(shown), 0);
}
