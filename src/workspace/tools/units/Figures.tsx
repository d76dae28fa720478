import styles from './Figures.module.css';

export interface Row {
  label: string;
  /** One figure, or one along each axis. */
  values: readonly string[];
  unit: string;
}

/** A list of sizes, each with its unit. */
export function Figures({ rows }: { rows: readonly Row[] }) {
  return (
    <dl className={styles.figures}>
      {rows.map(({ label, values, unit }) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>
            {values.map((value, place) => {
              const axis = 'XYZ'[place];
              return (
                <span key={axis}>
                  {values.length > 1 && <small>{axis} </small>}
                  {value}
                </span>
              );
            })}
          </dd>
          <dd className={styles.unit}>{unit}</dd>
        </div>
      ))}
    </dl>
  );
}
