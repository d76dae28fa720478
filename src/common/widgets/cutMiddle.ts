/**
 * Leaves out the middle of a text that is too long for its lines, until the result is called. `data-end` is what has to
 * stay of it.
 */
export function cutMiddle(text: HTMLElement): () => void {
  const whole = text.textContent;
  const { end = '' } = text.dataset;
  const characters = Array.from(whole);
  // The letters of many fonts are higher than their line.
  const fits = () => text.scrollHeight <= 1.3 * text.clientHeight;
  const show = (count: number) => {
    // The second sign keeps the end on the line of the first.
    text.textContent = `${characters.slice(0, count).join('').trimEnd()}…\u2060${end.trimStart()}`;
  };
  const sizes = new ResizeObserver(() => {
    text.textContent = whole;
    if (fits()) return;
    let [most, tooMany] = [0, characters.length];
    while (tooMany - most > 1) {
      const count = Math.floor((most + tooMany) / 2);
      show(count);
      if (fits()) most = count;
      else tooMany = count;
    }
    show(most);
  });
  sizes.observe(text);
  return () => sizes.disconnect();
}
