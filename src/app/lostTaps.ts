// Some browsers take a quick drag for a fling even where `touch-action` keeps them from scrolling, and spend the next tap
// on stopping it: its finger comes down and lifts, but no click follows. Such a tap presses its button here. One that stops
// a list presses nothing: there the browser has taken the finger before it for scrolling, which ends with `pointercancel`.

/** What lasts longer or goes further is no tap. In milliseconds and pixels. */
const longest = 300;
const farthest = 8;
/** A click follows its tap within so many milliseconds, unless the phone is busy. */
const patience = 60;

export function pressLostTaps(): () => void {
  /** The finger that has come down, as long as it may be a tap. */
  let down: PointerEvent | undefined;
  /** True after a drag that the browser has left to the page. */
  let hasDragged = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isPressed = false;

  function comeDown(event: PointerEvent) {
    down = event.isPrimary && event.pointerType !== 'mouse' ? event : undefined;
    isPressed = false;
  }

  function move(event: PointerEvent) {
    if (!down) return;
    const way = Math.hypot(event.clientX - down.clientX, event.clientY - down.clientY);
    if (way > farthest || event.timeStamp - down.timeStamp > longest) down = undefined;
  }

  function lift(event: PointerEvent) {
    move(event);
    const tap = down;
    if (tap && hasDragged)
      timer = setTimeout(() => {
        press(tap);
        isPressed = true;
      }, patience);
    hasDragged = !tap;
  }

  function scroll() {
    hasDragged = false;
  }

  /** The browser's own answer to a tap. Where it comes late, it would also give the focus to what has appeared by then. */
  function answer(event: MouseEvent) {
    // A click that comes from a key or a script says nothing of the tap.
    if (!event.isTrusted || event.detail === 0) return;
    clearTimeout(timer);
    if (!isPressed) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  addEventListener('pointerdown', comeDown, options);
  addEventListener('pointermove', move, options);
  addEventListener('pointerup', lift, options);
  addEventListener('pointercancel', scroll, options);
  addEventListener('mousedown', answer, options);
  addEventListener('click', answer, options);
  return () => ended.abort();
}

/**
 * Does what browsers do after a tap, with whatever lies there by then. The focus moves first: a field that loses it takes
 * over what was typed.
 */
function press({ clientX, clientY, pointerType }: PointerEvent): void {
  const target = document.elementFromPoint(clientX, clientY);
  if (!target || target.closest(':disabled')) return;
  const how = { bubbles: true, cancelable: true, detail: 1, clientX, clientY, pointerType };
  if (target.dispatchEvent(new MouseEvent('mousedown', how))) {
    const field = target.closest<HTMLElement>('input, textarea');
    if (field) field.focus();
    else if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }
  target.dispatchEvent(new PointerEvent('click', how));
}
