import { type ReactNode, useState } from 'react';
import styles from './TabPanes.module.css';

type Props<Key extends string> = { active: Key; panes: Record<Key, () => ReactNode> };

/** Each pane is made when it is first shown; from then on it keeps its state and its scroll position. */
export function TabPanes<Key extends string>({ active, panes }: Props<Key>) {
  const [made, setMade] = useState<readonly Key[]>([active]);
  if (!made.includes(active)) setMade([...made, active]);
  return (
    <div className={styles.panes}>
      {made.map(key => (
        <div key={key} className={styles.pane} data-active={key === active} inert={key !== active}>
          {panes[key]()}
        </div>
      ))}
    </div>
  );
}
