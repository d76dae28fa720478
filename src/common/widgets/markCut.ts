/** Sets `data-cut` while some lines of the text don't fit into `text`, until the result is called. */
export function markCut(text: HTMLElement): () => void {
  const sizes = new ResizeObserver(() => {
    text.removeAttribute('data-cut');
    // The letters of many fonts are higher than their line.
    text.toggleAttribute('data-cut', text.scrollHeight > 1.3 * text.clientHeight);
  });
  sizes.observe(text);
  return () => sizes.disconnect();
}
