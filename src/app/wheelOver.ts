import { wheelSteps } from '../common/wheel.ts';

/** In milliseconds. Turned on sooner, the wheel goes on from where the row would have come to rest. */
const pause = 200;
/** In pixels. A trackpad takes smaller steps and needs no help to move smoothly. */
const notch = 40;

/** Lets the wheel of a mouse move the row, unless it scrolls the panel around that. */
export function wheelOver(row: Element): (event: WheelEvent) => void {
  let goal = 0;
  let last = Number.NEGATIVE_INFINITY;
  return event => {
    // The browser itself zooms with Ctrl, and scrolls sideways with Shift or a trackpad.
    const isOwn = event.ctrlKey || event.shiftKey || Math.abs(event.deltaX) > Math.abs(event.deltaY);
    if (isOwn || isInScrollingPanel(row)) return;
    const step = wheelSteps(event, row.clientWidth);
    const start = event.timeStamp - last < pause ? goal : row.scrollLeft;
    goal = Math.min(row.scrollWidth - row.clientWidth, Math.max(0, start + step));
    last = event.timeStamp;
    row.scrollTo({ left: goal, behavior: Math.abs(step) < notch ? 'instant' : 'smooth' });
  };
}

function isInScrollingPanel({ parentElement: panel }: Element): boolean {
  if (!panel) return false;
  const isScrolling = panel.scrollHeight > panel.clientHeight && getComputedStyle(panel).overflowY === 'auto';
  return isScrolling || isInScrollingPanel(panel);
}
