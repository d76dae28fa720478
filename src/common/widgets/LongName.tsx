import styles from './LongName.module.css';

/** In halves of a Chinese character, which is as wide as two others. */
const tail = 8;

/** On one line. A name that is too long loses its middle: files and parts of one kind differ at the end. */
export function LongName({ children: name }: { children: string }) {
  const characters = Array.from(name);
  let room = tail;
  const start = characters.findLastIndex(character => {
    room -= character > '\u2e7f' ? 2 : 1;
    return room < 0;
  });
  if (start < 0) return name;
  return (
    <span className={styles.name}>
      <span>{characters.slice(0, start + 1).join('')}</span>
      <span>{characters.slice(start + 1).join('')}</span>
    </span>
  );
}
