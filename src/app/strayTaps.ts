// The second tap of a quick double tap is meant for what the first one hit. When that has gone or has been covered
// meanwhile, the tap would press whatever has just appeared under the finger, so it is dropped.

/** Milliseconds between the taps, and pixels. */
const soon = 350;
const near = 30;

export function dropStrayTaps(): () => void {
  let last: MouseEvent | undefined;
  let lastTime = 0;

  function judge(event: PointerEvent) {
    // Keys and scripts press a button wherever it stands.
    if (!event.isTrusted || event.detail === 0) return;
    // A mouse counts its clicks itself.
    const isSecond =
      last !== undefined &&
      (event.pointerType !== 'mouse' || event.detail > 1) &&
      event.timeStamp - lastTime < soon &&
      Math.hypot(event.clientX - last.clientX, event.clientY - last.clientY) < near;
    lastTime = event.timeStamp;
    if (isSecond && last && !isStillThere(last)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else last = event;
  }

  addEventListener('click', judge, { capture: true });
  return () => removeEventListener('click', judge, { capture: true });
}

function isStillThere({ target, clientX, clientY }: MouseEvent): boolean {
  return target instanceof Node && target.contains(document.elementFromPoint(clientX, clientY));
}
