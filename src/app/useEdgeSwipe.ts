import { type TouchEvent, useRef } from 'react';
import type { Navigation } from '../common/navigation.ts';
import { screens } from './screens.tsx';

const edge = 20;

/** A swipe from the left edge pulls the top screen aside and, past a third of the width, goes back. */
export function useEdgeSwipe(navigation: Navigation) {
  const start = useRef<number | undefined>(undefined);

  const swiped = ({ changedTouches }: TouchEvent) =>
    Math.max(0, (changedTouches[0]?.clientX ?? 0) - (start.current ?? 0));

  function finish(event: TouchEvent<HTMLElement>) {
    if (start.current === undefined) return;
    const far = event.type === 'touchend' && swiped(event) > innerWidth / 3;
    start.current = undefined;
    delete event.currentTarget.dataset.swiping;
    if (far) navigation.goBack();
  }

  return {
    onTouchStart({ touches }: TouchEvent) {
      const x = touches[0]?.clientX ?? edge;
      const allowed = navigation.entries.length > 1 && screens[navigation.top.name].edgeSwipe !== false;
      start.current = touches.length === 1 && x < edge && allowed ? x : undefined;
    },
    onTouchMove(event: TouchEvent<HTMLElement>) {
      if (start.current === undefined) return;
      event.currentTarget.dataset.swiping = '';
      event.currentTarget.style.setProperty('--swiped', `${swiped(event)}px`);
    },
    onTouchEnd: finish,
    onTouchCancel: finish,
  };
}
