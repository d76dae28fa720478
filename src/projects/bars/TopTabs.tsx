import styles from './TopTabs.module.css';

type Props<Name extends string> = {
  tabs: readonly { name: Name; title: string }[];
  active: Name;
  change: (name: Name) => void;
};

export function TopTabs<Name extends string>({ tabs, active, change }: Props<Name>) {
  return (
    <nav className={styles.tabs}>
      {tabs.map(({ name, title }) => (
        <button key={name} type="button" aria-pressed={name === active} onClick={() => change(name)}>
          {title}
        </button>
      ))}
    </nav>
  );
}
