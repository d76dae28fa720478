import styles from './Figures.module.css';

type Props = { figures: readonly { label: string; value: string; unit: string }[] };

/** A list of sizes, each with its unit. */
export function Figures({ figures }: Props) {
  return (
    <dl className={styles.figures}>
      {figures.map(({ label, value, unit }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: one label may stand for two figures
        <div key={place}>
          <dt>{label}</dt>
          <dd>{value}</dd>
          <dd className={styles.unit}>{unit}</dd>
        </div>
      ))}
    </dl>
  );
}
