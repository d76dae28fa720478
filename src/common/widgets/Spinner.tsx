import { useState } from 'react';
import styles from './Spinner.module.css';

type Props = {
  size?: number;
  /** It may take over from another one: it is there at once, and stands where that one has turned to. */
  follows?: boolean;
};

/** Turns in the colour of the text around it while the user waits. */
export function Spinner({ size = 20, follows = false }: Props) {
  const [animationDelay] = useState(() => (follows ? `-${Date.now() % 800}ms, -1s` : undefined));
  return (
    <span className={styles.spinner} style={{ width: size, height: size, fontSize: size, animationDelay }} />
  );
}
