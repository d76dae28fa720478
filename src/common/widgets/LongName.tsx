import { closeGap } from './closeGap.ts';
import styles from './LongName.module.css';

// Widths are counted in halves of a Chinese character, which is as wide as two others.
const tail = 8;
const widthOf = (character: string) => (character > '\u2e7f' ? 2 : 1);

type Props = {
  children: string;
  /** A name that isn't wider has room in any case, and stays one text. */
  room?: number;
};

/** On one line. A name that is too long loses its middle: files and parts of one kind differ at the end. */
export function LongName({ children: name, room = 2 * tail }: Props) {
  const characters = Array.from(name);
  const widthFrom = (start: number) => characters.slice(start).reduce((sum, one) => sum + widthOf(one), 0);
  if (widthFrom(0) <= Math.max(room, tail)) return name;
  const end = characters.findIndex((_, start) => widthFrom(start) <= tail);
  return (
    <span key={name} className={styles.name}>
      <span ref={closeGap}>{characters.slice(0, end).join('')}</span>
      <span>{characters.slice(end).join('')}</span>
    </span>
  );
}
