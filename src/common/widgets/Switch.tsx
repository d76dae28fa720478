import styles from './Switch.module.css';

type Props = { label: string; isOn: boolean; busy: boolean; onPress: () => void };

export function Switch({ label, isOn, busy, onPress }: Props) {
  return (
    <button
      type="button"
      role="switch"
      className={styles.switch}
      aria-label={label}
      aria-checked={isOn}
      aria-busy={busy}
      disabled={busy}
      onClick={onPress}
    />
  );
}
