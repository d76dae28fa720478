import { useEffect, useState } from 'react';
import type { Entry, Navigation } from '../common/navigation.ts';
import { pause } from '../common/pause.ts';
import { slide } from '../common/slide.ts';
import { newestOnly } from '../common/watch.ts';
import { LaterScreen } from './LaterScreen.ts';
import { screens } from './screens.tsx';

/** Milliseconds after which a screen shows although its script still loads. */
const patience = 400;

/**
 * The entries as they are drawn. The old screen stays until the new one has its script, but takes no more taps.
 * Changes of the stack slide, changes of a title don't, and the start-up gives way where it stands.
 */
export function useDrawnEntries(navigation: Navigation): readonly Entry[] {
  const [entries, setEntries] = useState(navigation.entries);
  useEffect(() => {
    const begin = newestOnly();
    const page = document.documentElement.dataset;
    let shown = navigation.top;

    function draw() {
      shown = navigation.top;
      delete page.moving;
      setEntries(navigation.entries);
    }

    function move() {
      const isStarted = shown.name === 'StartUp' && navigation.entries.length === 1;
      if (isStarted) draw();
      else slide(navigation.top.key > shown.key ? 'forward' : 'back', draw);
    }

    return navigation.subscribe(() => {
      const isNewest = begin();
      if (navigation.top.key === shown.key) return draw();
      page.moving = '';
      const { Screen } = screens[navigation.top.name];
      if (!(Screen instanceof LaterScreen) || Screen.state.Screen) return move();
      Promise.race([Screen.load(), pause(patience)]).then(() => isNewest() && move());
    });
  }, [navigation]);
  return entries;
}
