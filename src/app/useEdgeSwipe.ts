import { type PointerEvent, useRef } from 'react';
import { flushSync } from 'react-dom';
import type { Navigation } from '../common/navigation.ts';
import { screens } from './screens.tsx';

const edge = 20;
/** After so many pixels it shows whether a finger swipes or scrolls. */
const slop = 10;
/** In milliseconds, as in the style sheet. */
const glide = 180;
/** The finger's speed counts as if it went on for so many milliseconds. */
const impetus = 250;
/** So many pixels are far enough on any screen. */
const farEnough = 130;
/** A finger that has rested for so many milliseconds stands still. */
const rest = 100;

type Spot = { x: number; time: number };
type Swipe = { finger: number; x: number; y: number; trail: Spot[] };

/** A level swipe from the left edge pulls the top screen aside, and goes back if it is long or quick. */
export function useEdgeSwipe(navigation: Navigation) {
  const swipe = useRef<Swipe>(undefined);

  function begin(event: PointerEvent<HTMLElement>) {
    const { currentTarget: stack, target, pointerId: finger, clientX: x, clientY: y } = event;
    // Another finger ends what the first one began.
    if (swipe.current) end(stack, false);
    const trail = [{ x, time: event.timeStamp }];
    const isFromEdge = event.isPrimary && event.pointerType !== 'mouse' && x < edge;
    const canLeave = navigation.canGoBack && screens[navigation.top.name].edgeSwipe !== false;
    // React also hands on what is touched in dialogs and menus, though they lie elsewhere on the page.
    const isFree = !navigation.layer && stack.contains(target as Node) && stack.dataset.swiping === undefined;
    swipe.current = isFromEdge && canLeave && isFree ? { finger, x, y, trail } : undefined;
  }

  function pull(event: PointerEvent<HTMLElement>) {
    const { currentTarget: stack, pointerId, clientX, clientY } = event;
    const { current } = swipe;
    if (pointerId !== current?.finger) return;
    if (clientX !== current.trail.at(-1)?.x) current.trail.push({ x: clientX, time: event.timeStamp });
    const way = Math.max(0, clientX - current.x);
    const drift = Math.abs(clientY - current.y);
    if (Math.hypot(way, drift) < slop) return;
    // A thumb that scrolls goes sideways too.
    if (drift > way / 2) return end(stack, false);
    stack.dataset.swiping = 'drag';
    stack.toggleAttribute('data-inside', navigation.staysOnScreen);
    stack.style.setProperty('--swiped', `${way}px`);
  }

  function end(stack: HTMLElement, isFar: boolean) {
    swipe.current = undefined;
    if (stack.dataset.swiping === undefined) return;
    stack.dataset.swiping = 'end';
    stack.style.setProperty('--swiped', isFar ? '100%' : '0px');
    const { key } = navigation.top;
    setTimeout(() => {
      // Drawn at once, or the old screen would show again for a moment.
      if (isFar && navigation.top.key === key) flushSync(() => navigation.goBack());
      delete stack.dataset.swiping;
    }, glide);
  }

  return {
    onPointerDown: begin,
    onPointerMove: pull,
    onPointerUp: (event: PointerEvent<HTMLElement>) => {
      // A busy phone tells of a quick swipe only at its end.
      pull(event);
      const { current } = swipe;
      const { currentTarget, pointerId, clientX } = event;
      if (pointerId !== current?.finger) return;
      const way = clientX - current.x + speedOf(current.trail, event.timeStamp) * impetus;
      end(currentTarget, way > Math.min(innerWidth / 3, farEnough));
    },
    // The browser scrolls a list with this finger.
    onPointerCancel: ({ currentTarget, pointerId }: PointerEvent<HTMLElement>) => {
      if (pointerId === swipe.current?.finger) end(currentTarget, false);
    },
  };
}

/** How fast the finger moved at the end of its way, in pixels a millisecond. */
function speedOf(trail: readonly Spot[], now: number): number {
  const last = trail.at(-1);
  if (!last || now - last.time > rest) return 0;
  const before = trail.slice(0, -1);
  const first = before.find(({ time }) => last.time - time <= rest) ?? before.at(-1) ?? last;
  return (last.x - first.x) / Math.max(1, last.time - first.time);
}
