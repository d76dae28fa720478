import { type TouchEvent, useRef } from 'react';
import type { Navigation } from '../common/navigation.ts';
import { screens } from './screens.tsx';

const edge = 20;
/** In milliseconds, as in the style sheet. */
const glide = 180;

/** A swipe from the left edge pulls the top screen aside and, past a third of the width, goes back. */
export function useEdgeSwipe(navigation: Navigation) {
  const start = useRef<number | undefined>(undefined);

  const swiped = ({ changedTouches }: TouchEvent) =>
    Math.max(0, (changedTouches[0]?.clientX ?? 0) - (start.current ?? 0));

  function finish(event: TouchEvent<HTMLElement>) {
    if (start.current === undefined) return;
    const stack = event.currentTarget;
    const far = event.type === 'touchend' && swiped(event) > innerWidth / 3;
    start.current = undefined;
    stack.dataset.swiping = 'end';
    stack.style.setProperty('--swiped', far ? '100%' : '0px');
    setTimeout(() => {
      if (far) navigation.goBack();
      delete stack.dataset.swiping;
    }, glide);
  }

  return {
    onTouchStart({ touches, currentTarget }: TouchEvent<HTMLElement>) {
      const x = touches[0]?.clientX ?? edge;
      const allowed = navigation.canGoBack && screens[navigation.top.name].edgeSwipe !== false;
      const free = touches.length === 1 && currentTarget.dataset.swiping === undefined;
      start.current = free && x < edge && allowed ? x : undefined;
    },
    onTouchMove(event: TouchEvent<HTMLElement>) {
      if (start.current === undefined) return;
      event.currentTarget.dataset.swiping = 'drag';
      event.currentTarget.style.setProperty('--swiped', `${swiped(event)}px`);
    },
    onTouchEnd: finish,
    onTouchCancel: finish,
  };
}
