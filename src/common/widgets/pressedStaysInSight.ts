/**
 * The `ref` of a row of buttons that scrolls sideways. When a tablet is turned or folded, less of the row is left, and it
 * still shows the button that is pressed.
 */
export function pressedStaysInSight(row: HTMLElement | null): (() => void) | undefined {
  if (!row) return;
  let width = row.clientWidth;
  const sizes = new ResizeObserver(() => {
    // The tool that runs stands behind what is only switched on.
    const pressed = [...row.querySelectorAll('[aria-pressed="true"]')].at(-1);
    if (row.clientWidth < width) pressed?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    width = row.clientWidth;
  });
  sizes.observe(row);
  return () => sizes.disconnect();
}
