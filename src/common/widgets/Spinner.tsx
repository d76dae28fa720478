import styles from './Spinner.module.css';

/** Turns in the colour of the text around it while the user waits. */
export function Spinner({ size = 20 }: { size?: number }) {
  return <span className={styles.spinner} style={{ width: size, height: size, fontSize: size }} />;
}
