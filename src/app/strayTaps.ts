// The second tap of a quick double tap is meant for what the first one hit. If that has disappeared or been covered,
// the second tap would press whatever has just appeared there. If it was switched on or off, or folded, or now offers the
// opposite under another name, the second tap would undo that. So it is dropped, but not where it hits another button
// beside the first. The 3D view takes a tap when the finger lifts, and the click that follows would press whatever the tap
// has just opened there. That is dropped, too.

/** Milliseconds between the taps, and pixels. */
const soon = 350;
const near = 30;

type Spot = Pick<MouseEvent, 'target' | 'clientX' | 'clientY'>;

interface Tap extends Spot {
  time: number;
  /** How the button was that the tap hit. */
  before: string;
}

/** What came down last. */
interface Press {
  /** The 3D view if it came down there. */
  view?: HTMLCanvasElement | undefined;
  /** Some browsers say so of the click of a finger, too. */
  isMouse: boolean;
  /** The finger if its touch is dropped. */
  stray?: number | undefined;
}

export function dropStrayTaps(): () => void {
  let last: Tap | undefined;
  let press: Press = { isMouse: false };

  const isStray = (event: MouseEvent) =>
    last !== undefined &&
    event.timeStamp - last.time < soon &&
    Math.hypot(event.clientX - last.clientX, event.clientY - last.clientY) < near &&
    ((event.target !== last.target && !isStillThere(last)) ||
      (buttonAt(event) === buttonAt(last) && stateOf(last) !== last.before));

  // The 3D view reacts as soon as a finger comes down, so the press itself has to be dropped.
  function judgePress(event: PointerEvent) {
    const { target, pointerId, pointerType, isTrusted } = event;
    // What a label hands over to the view is no finger of its own.
    if (isTrusted)
      press = {
        view: target instanceof HTMLCanvasElement ? target : undefined,
        isMouse: pointerType === 'mouse',
      };
    press.stray = isStray(event) ? pointerId : undefined;
    dropStray(event);
  }

  function dropStray(event: PointerEvent) {
    if (event.pointerId === press.stray) event.stopImmediatePropagation();
  }

  function judgeClick(event: MouseEvent) {
    // Keys and scripts press the button that they mean.
    if (event.detail === 0) return;
    // A mouse counts its clicks itself.
    const isFirst = press.isMouse && event.detail === 1;
    const { clientX, clientY } = event;
    const target = press.view ?? event.target;
    const isSecond = !isFirst && (press.stray !== undefined || isStray(event));
    if (isSecond || target !== event.target) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
    const time = event.timeStamp;
    const spot = { target, clientX, clientY };
    last = isSecond && last ? { ...last, time } : { ...spot, time, before: stateOf(spot) };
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

const states = ['aria-pressed', 'aria-checked', 'aria-expanded', 'aria-label'];

const buttonAt = ({ target }: Spot) => (target instanceof Element ? target.closest('button') : null);

function stateOf(spot: Spot): string {
  const button = buttonAt(spot);
  return [button?.textContent, ...states.map(state => button?.getAttribute(state))].join();
}

function isStillThere({ target, clientX, clientY }: Spot): boolean {
  return target instanceof Node && target.contains(document.elementFromPoint(clientX, clientY));
}
