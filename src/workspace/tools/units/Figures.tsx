import styles from './Figures.module.css';

export interface Row {
  label: string;
  /** One figure, or three along the axes. Empty as long as none is known. */
  values: readonly string[];
  unit: string;
}

type Props = {
  rows: readonly Row[];
  /** What stands before a figure along the axis X, after its letter. */
  axis?: string;
  /** The user wants to read this in another unit. Left out where he can't choose one. */
  onUnit?: (unit: string) => void;
};

/** A list of sizes, each with its unit. */
export function Figures({ rows, axis = '', onUnit }: Props) {
  return (
    <dl className={styles.figures}>
      {rows.map(({ label, values, unit }, index) => (
        <div key={label} data-alone={[rows[index - 1], rows[index + 1]].every(row => row?.unit !== unit)}>
          <dt>{label}</dt>
          <dd>
            {values.map((value, place) => {
              const letter = 'XYZ'[place];
              return (
                <span key={letter}>
                  {values.length > 1 && <small>{`${letter}${axis} `}</small>}
                  {value}
                </span>
              );
            })}
          </dd>
          <dd className={styles.unit}>
            {unit && onUnit ? (
              <button type="button" onClick={() => onUnit(unit)}>
                {unit}
              </button>
            ) : (
              unit
            )}
          </dd>
        </div>
      ))}
    </dl>
  );
}
