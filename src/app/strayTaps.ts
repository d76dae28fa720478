// The second tap of a quick double tap is meant for what the first one hit. If that has disappeared or been covered,
// the second tap would press whatever has just appeared there. If it was switched on, the second tap would switch it off
// again. So it is dropped.

/** Milliseconds between the taps, and pixels. */
const soon = 350;
const near = 30;

export function dropStrayTaps(): () => void {
  let last: MouseEvent | undefined;
  let lastTime = 0;
  /** What the last tap hit was on before. */
  let wasOn = false;
  /** The finger whose touch is dropped. */
  let stray: number | undefined;

  const isStray = (event: MouseEvent) =>
    last !== undefined &&
    event.timeStamp - lastTime < soon &&
    Math.hypot(event.clientX - last.clientX, event.clientY - last.clientY) < near &&
    (!isStillThere(last) || (isOn(last) && !wasOn));

  // The 3D view reacts as soon as a finger comes down, so the press itself has to be dropped.
  function judgePress(event: PointerEvent) {
    stray = isStray(event) ? event.pointerId : undefined;
    dropStray(event);
  }

  function dropStray(event: PointerEvent) {
    if (event.pointerId === stray) event.stopImmediatePropagation();
  }

  function judgeClick(event: PointerEvent) {
    // Keys and scripts press the button that they mean.
    if (!event.isTrusted || event.detail === 0) return;
    // A mouse counts its clicks itself.
    const isFirst = event.pointerType === 'mouse' && event.detail === 1;
    const isDropped = !isFirst && (stray !== undefined || isStray(event));
    lastTime = event.timeStamp;
    if (isDropped) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else {
      last = event;
      wasOn = isOn(event);
    }
  }

  const listeners = {
    pointerdown: judgePress,
    pointermove: dropStray,
    pointerup: dropStray,
    pointercancel: dropStray,
    click: judgeClick,
  };
  const types = Object.keys(listeners) as (keyof typeof listeners)[];
  for (const type of types) addEventListener(type, listeners[type], { capture: true });
  return () => {
    for (const type of types) removeEventListener(type, listeners[type], { capture: true });
  };
}

const isOn = ({ target }: MouseEvent) =>
  target instanceof Element && target.closest('[aria-pressed=true]') !== null;

function isStillThere({ target, clientX, clientY }: MouseEvent): boolean {
  return target instanceof Node && target.contains(document.elementFromPoint(clientX, clientY));
}
