// The wheel of a mouse turns one way only. Where nothing scrolls up or down, it moves the row under the pointer sideways.

export function wheelSideways(): () => void {
  addEventListener('wheel', turn, { passive: true });
  return () => removeEventListener('wheel', turn);
}

function turn({ target, deltaX, deltaY, ctrlKey, shiftKey, defaultPrevented }: WheelEvent): void {
  // The browser itself zooms with Ctrl, and scrolls sideways with Shift or a trackpad.
  if (defaultPrevented || ctrlKey || shiftKey || deltaX !== 0) return;
  let row: Element | undefined;
  for (let element = target as Element | null; element; element = element.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(element);
    if (overflowY === 'auto' && element.scrollHeight > element.clientHeight) return;
    if (overflowX === 'auto' && element.scrollWidth > element.clientWidth) row ??= element;
  }
  row?.scrollBy(deltaY, 0);
}
