// After a quick swipe some browsers spend the next tap on stopping what they believe to be scrolling: its finger comes down
// and lifts, but no click follows. They do so wherever the tap lies, and even if nothing scrolls because `touch-action`
// leaves the drag to the page. Only a tap in the list that glides is meant to stop it. Any other presses its button here.

/** What lasts longer or goes further is no tap. In milliseconds and pixels. */
const longest = 400;
const farthest = 8;
/** A click follows its tap within so many milliseconds, unless the phone is busy. */
const patience = 60;
/** A list that hasn't moved for so many milliseconds stands still. */
const rest = 100;

/**
 * What has come down last: what may yet be a tap, a tap that has `lifted`, one that was `pressed` here and mustn't be once more,
 * or something else.
 */
type Touch = {
  readonly start: PointerEvent;
  readonly isAfterDrag: boolean;
  kind: 'tap' | 'lifted' | 'pressed' | 'other';
};

export function pressLostTaps(): () => void {
  let touch: Touch | undefined;
  /** Until then the browser may answer the latest tap itself. */
  let waiting: ReturnType<typeof setTimeout> | undefined;
  /** The newest scrolling of a list, if that has moved since the last finger came down, or right before. */
  let gliding: Event | undefined;

  function comeDown(event: PointerEvent) {
    const isFinger = event.isPrimary && event.pointerType !== 'mouse';
    touch = { start: event, isAfterDrag: touch?.kind === 'other', kind: isFinger ? 'tap' : 'other' };
    if (gliding && event.timeStamp - gliding.timeStamp > rest) gliding = undefined;
  }

  function move(event: PointerEvent) {
    if (touch?.kind !== 'tap') return;
    const { start } = touch;
    const way = Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY);
    if (way > farthest || event.timeStamp - start.timeStamp > longest) touch.kind = 'other';
  }

  function lift(event: PointerEvent) {
    move(event);
    const tap = touch;
    if (tap?.kind !== 'tap') return;
    // A mouse or a pen that moves above the screen afterwards drags nothing.
    tap.kind = 'lifted';
    if (!tap.isAfterDrag) return;
    waiting = setTimeout(() => {
      // As in browsers, the click hits what the tap has opened by then, but nothing that comes up later.
      const target = document.elementFromPoint(event.clientX, event.clientY);
      waiting = setTimeout(() => {
        // A busy page hears only now that a list glides.
        if (!target || isInGliding(tap.start.target)) return;
        press(target, event);
        tap.kind = 'pressed';
      }, patience);
    });
  }

  const isInGliding = (touched: EventTarget | null) =>
    gliding?.target instanceof Node && gliding.target.contains(touched as Node | null);

  // The browser takes the finger for scrolling.
  function cancel() {
    if (touch) touch.kind = 'other';
  }

  function scroll(event: Event) {
    gliding = event;
  }

  /** The browser's own answer to a tap. Where it comes late, it would also give the focus to what has appeared by then. */
  function answer(event: MouseEvent) {
    // A click that comes from a key or a script says nothing of the tap.
    if (!event.isTrusted || event.detail === 0) return;
    clearTimeout(waiting);
    if (touch?.kind !== 'pressed') return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  addEventListener('pointerdown', comeDown, options);
  addEventListener('pointermove', move, options);
  addEventListener('pointerup', lift, options);
  addEventListener('pointercancel', cancel, options);
  addEventListener('scroll', scroll, options);
  addEventListener('mousedown', answer, options);
  addEventListener('click', answer, options);
  return () => ended.abort();
}

/** Does what browsers do after a tap. The focus moves first: a field that loses it takes over what was typed. */
function press(target: Element, { clientX, clientY, pointerType }: PointerEvent): void {
  if (target.closest(':disabled')) return;
  const how = { bubbles: true, cancelable: true, detail: 1, clientX, clientY, pointerType };
  if (target.dispatchEvent(new MouseEvent('mousedown', how))) {
    const field = target.closest<HTMLElement>('input, textarea');
    if (field) field.focus();
    else if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }
  target.dispatchEvent(new PointerEvent('click', how));
}
