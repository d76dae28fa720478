import { picture } from '../../common/picture.ts';
import styles from './KindFilter.module.css';

export type Kind = 'assembly' | 'part';

const names = { assembly: '装配', part: '零件' };
const kinds = Object.keys(names) as Kind[];

type Props = {
  /** The only kind that the list shows. */
  kind: Kind | undefined;
  press: (kind: Kind) => void;
};

export function KindFilter({ kind, press }: Props) {
  return (
    <div className={styles.filter} data-line={!kind}>
      {kinds.map(name => (
        <button
          key={name}
          type="button"
          aria-label={names[name]}
          aria-pressed={name === kind}
          onClick={() => press(name)}
        >
          <img src={picture(`documents/${name}.png`)} width={24} height={24} alt="" />
        </button>
      ))}
    </div>
  );
}
