import { createContext, type ReactNode, useCallback, useContext, useState } from 'react';
import { useIsOnTop } from '../../common/screen.ts';
import { useLatest } from '../../common/useLatest.ts';
import styles from './TabPanes.module.css';

type Props<Key extends string> = { active: Key; panes: Record<Key, () => ReactNode> };

/** Each pane is made when it is first shown; from then on it keeps its state and its scroll position. */
export function TabPanes<Key extends string>({ active, panes }: Props<Key>) {
  const [made, setMade] = useState<readonly Key[]>([active]);
  if (!made.includes(active)) setMade([...made, active]);
  return (
    <div className={styles.panes}>
      {made.map(key => (
        <Pane key={key} isActive={key === active}>
          {panes[key]()}
        </Pane>
      ))}
    </div>
  );
}

const PaneContext = createContext<() => boolean>(() => true);

function Pane({ isActive, children }: { isActive: boolean; children: ReactNode }) {
  const isAroundActive = useContext(PaneContext);
  const latest = useLatest(isActive);
  const isShown = useCallback(() => latest.current && isAroundActive(), [latest, isAroundActive]);
  return (
    <PaneContext value={isShown}>
      <div className={styles.pane} data-active={isActive} inert={!isActive}>
        {children}
      </div>
    </PaneContext>
  );
}

/** A question to ask after an await, before going elsewhere: does the user still look at this tab of this screen? */
export function useIsInSight(): () => boolean {
  const isOnTop = useIsOnTop();
  const isShown = useContext(PaneContext);
  return () => isOnTop() && isShown();
}
