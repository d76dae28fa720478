import { closeGap } from './closeGap.ts';
import { cutMiddle } from './cutMiddle.ts';
import styles from './LongName.module.css';

const tail = 8;
/** Counted in halves of a Chinese character, which is as wide as two others. */
const widthOf = (characters: readonly string[]) =>
  characters.reduce((width, one) => width + (one > '\u2e7f' ? 2 : 1), 0);
const endOf = (characters: readonly string[]) =>
  characters.slice(characters.findIndex((_, start) => widthOf(characters.slice(start)) <= tail));

/** Each character takes time to be measured, and files may hold names of any length. */
const most = 200;

function charactersOf(name: string): string[] {
  const all = Array.from(name);
  return all.length > most ? [...all.slice(0, most - tail), '…', ...all.slice(-tail)] : all;
}

type Props = {
  children: string;
  /** A name that isn't wider has room in any case, and stays one text. */
  room?: number;
};

/** On one line. A name that is too long loses its middle: files and parts of one kind differ at the end. */
export function LongName({ children: name, room = 2 * tail }: Props) {
  const characters = charactersOf(name);
  if (widthOf(characters) <= Math.max(room, tail)) return name;
  const end = endOf(characters);
  return (
    <span key={name} className={styles.name}>
      <span ref={closeGap}>{characters.slice(0, -end.length).join('')}</span>
      <span>{end.join('')}</span>
    </span>
  );
}

/** On two lines. A name that is too long even for them loses its middle. */
export function TwoLineName({ children: name }: { children: string }) {
  const characters = charactersOf(name);
  return (
    <span key={name} ref={cutMiddle} className={styles.lines} data-end={endOf(characters).join('')}>
      {/* Files are often named with underscores in place of spaces. */}
      {characters.join('').replace(/_/g, '_\u200b')}
    </span>
  );
}
