import styles from './PlaneButtons.module.css';

type Props<Plane> = {
  planes: readonly Plane[];
  isBusy?: boolean;
  /** These can't be chosen once more. */
  chosen?: readonly Plane[];
  onChoose: (plane: Plane) => void;
};

/** Standard planes to choose from. The model hides them as a rule, so nobody could tap them there. */
export function PlaneButtons<Plane extends { name: string }>({
  planes,
  isBusy = false,
  chosen = [],
  onChoose,
}: Props<Plane>) {
  return (
    <div className={styles.planes} aria-busy={isBusy}>
      {planes.map(plane => (
        <button
          key={plane.name}
          type="button"
          disabled={isBusy || chosen.includes(plane)}
          onClick={() => onChoose(plane)}
        >
          {plane.name}
        </button>
      ))}
    </div>
  );
}
