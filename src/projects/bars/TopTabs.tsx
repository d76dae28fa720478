import type { CSSProperties } from 'react';
import styles from './TopTabs.module.css';

type Props<Name extends string> = {
  tabs: readonly { name: Name; title: string }[];
  active: Name;
  change: (name: Name) => void;
};

export function TopTabs<Name extends string>({ tabs, active, change }: Props<Name>) {
  const place = { '--active': tabs.findIndex(({ name }) => name === active) } as CSSProperties;
  return (
    <nav className={styles.tabs} style={place}>
      {tabs.map(({ name, title }) => (
        <button key={name} type="button" aria-pressed={name === active} onClick={() => change(name)}>
          {title}
        </button>
      ))}
    </nav>
  );
}
