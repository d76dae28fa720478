import type { Entry, Navigation } from '../common/navigation.ts';
import { ScreenContext, useFormId } from '../common/screen.ts';
import { BusyButton } from '../common/widgets/BusyButton.tsx';
import { HeaderBar } from '../common/widgets/HeaderBar.tsx';
import { isInWebView } from '../platform/webView.ts';
import { ScreenBody } from './ScreenBody.tsx';
import './screenTransitions.css';
import styles from './StackView.module.css';
import { screens } from './screens.tsx';
import { useDrawnEntries } from './useDrawnEntries.ts';
import { useEdgeSwipe } from './useEdgeSwipe.ts';

export function StackView({ navigation }: { navigation: Navigation }) {
  const entries = useDrawnEntries(navigation);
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
            <Header
              entry={entry}
              canGoBack={place > 0 && (place < top || navigation.canGoBack)}
              goBack={() => navigation.goBack()}
            />
            <ScreenBody name={entry.name} />
          </ScreenContext>
        </section>
      ))}
    </div>
  );
}

type HeaderProps = { entry: Entry; canGoBack: boolean; goBack: () => void };

function Header({ entry, canGoBack, goBack }: HeaderProps) {
  const { header, title } = screens[entry.name];
  const form = useFormId();
  if (!header || (isInWebView && !canGoBack)) return null;
  return (
    <HeaderBar
      title={entry.title ?? title ?? ''}
      tone={header}
      centred
      goBack={canGoBack ? goBack : undefined}
    >
      {entry.action && (
        <BusyButton type="submit" form={form} className={styles.action} onPress={entry.action.press}>
          {entry.action.name}
        </BusyButton>
      )}
    </HeaderBar>
  );
}
