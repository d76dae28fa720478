import { useState } from 'react';
import styles from './Spinner.module.css';

type Props = {
  size?: number;
  /** Replaces the colour of the text around it. */
  colour?: string;
  /** True if it may take over from another spinner. It then shows at once and goes on from the same angle. */
  follows?: boolean;
};

/** Turns while the user waits. */
export function Spinner({ size = 20, colour, follows = false }: Props) {
  const [animationDelay] = useState(() => (follows ? `-${Date.now() % 800}ms, -1s` : undefined));
  const style = { width: size, height: size, fontSize: size, color: colour, animationDelay };
  return <span className={styles.spinner} style={style} />;
}
