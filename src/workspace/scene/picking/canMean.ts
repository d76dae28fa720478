import { eventBus } from '../../../common/eventBus.ts';

/** In milliseconds. Nobody reacts to a picture sooner. */
const reactionTime = 300;

/**
 * Whether a finger that came down at that `time` can mean what came into sight at `shownSince`. If it was already on its
 * way by then, it was aimed at what showed before.
 */
export const canMean = (shownSince = 0, time = Number.POSITIVE_INFINITY): boolean =>
  time >= shownSince + reactionTime;

/**
 * The first picture with what has just come up. A phone may need a second for that of a cut. Until the screen shows it,
 * `since` is endlessly late.
 */
export function nextPicture(): { readonly since: number } {
  const picture = { since: Number.POSITIVE_INFINITY };
  const show = () => {
    picture.since = performance.now();
  };
  const end = eventBus.on('afterFrame', () => {
    end();
    onceSeen(show);
  });
  return picture;
}

/**
 * For a number or a button that comes up over the 3D view. Until a finger can mean it, the browser gives that to the view
 * below, for instance for the next point of a quick line. It does so at least until the given time.
 */
export function letThrough(element: HTMLElement | null, until = 0): void {
  if (!element) return;
  element.inert = true;
  let end = until;
  // A finger that touches the view meanwhile is on its way to the next place before anybody has seen the element.
  const stopWatching = eventBus.on('touchStart', () => {
    end = Math.max(end, performance.now() + reactionTime);
  });
  const takeFingers = () => {
    element.inert = false;
  };
  const see = () => {
    stopWatching();
    setTimeout(takeFingers, end - performance.now());
  };
  onceSeen(() => setTimeout(see, reactionTime));
}

/** The browser asks for another picture only when the last one is on the screen. */
const onceSeen = (go: () => void) => requestAnimationFrame(() => requestAnimationFrame(go));
