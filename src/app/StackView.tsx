import { LeftOutline } from 'antd-mobile-icons';
import { Suspense, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { useAttempt } from '../common/attempt.ts';
import { stillness } from '../common/motion.ts';
import type { Entry, Navigation } from '../common/navigation.ts';
import { ScreenContext } from '../common/screen.ts';
import { isInWebView } from '../platform/webView.ts';
import './screenTransitions.css';
import styles from './StackView.module.css';
import { screens } from './screens.tsx';
import { useEdgeSwipe } from './useEdgeSwipe.ts';

export function StackView({ navigation }: { navigation: Navigation }) {
  const entries = useAnimatedEntries(navigation);
  const swipe = useEdgeSwipe(navigation);
  const top = entries.length - 1;
  return (
    <div className={styles.stack} {...swipe}>
      {entries.map((entry, place) => (
        <section
          key={entry.key}
          className={styles.screen}
          data-route={entry.name}
          data-place={place === top ? 'top' : place === top - 1 ? 'next' : 'below'}
          inert={place < top}
        >
          <ScreenContext value={entry}>
            <Header entry={entry} canGoBack={place > 0} goBack={() => navigation.goBack()} />
            <div className={styles.body}>
              <Suspense>
                <Content entry={entry} />
              </Suspense>
            </div>
          </ScreenContext>
        </section>
      ))}
    </div>
  );
}

function Content({ entry }: { entry: Entry }) {
  const { Screen } = screens[entry.name];
  return <Screen />;
}

type HeaderProps = { entry: Entry; canGoBack: boolean; goBack: () => void };

function Header({ entry, canGoBack, goBack }: HeaderProps) {
  const { header, title } = screens[entry.name];
  if (!header || (isInWebView && !canGoBack)) return null;
  return (
    <header className={`${styles.header} ${styles[header]}`}>
      {canGoBack && (
        <button type="button" className={styles.back} aria-label="返回" onClick={goBack}>
          <LeftOutline />
        </button>
      )}
      <h1>{entry.title ?? title}</h1>
      {entry.action && <Action {...entry.action} />}
    </header>
  );
}

function Action({ name, press }: NonNullable<Entry['action']>) {
  const [run, busy] = useAttempt(press);
  return (
    <button type="button" className={styles.action} aria-busy={busy} onClick={() => run()}>
      {name}
    </button>
  );
}

/** The entries as they are drawn: a change of the stack slides, a change of a title doesn't. */
function useAnimatedEntries(navigation: Navigation): readonly Entry[] {
  const [entries, setEntries] = useState(navigation.entries);
  useEffect(() => {
    let top = navigation.top.key;
    return navigation.subscribe(() => {
      const moved = navigation.top.key !== top;
      const direction = navigation.top.key > top ? 'forward' : 'back';
      top = navigation.top.key;
      const update = () => setEntries(navigation.entries);
      // A screen that the finger has pulled away is gone already.
      const pulled = document.querySelector('[data-swiping]');
      if (!moved || pulled || stillness.matches || !document.startViewTransition) return update();
      document.documentElement.dataset.direction = direction;
      // Two changes in a row leave no time for the first one's picture, which is no fault.
      document.startViewTransition(() => flushSync(update)).ready.catch(() => {});
    });
  }, [navigation]);
  return entries;
}
