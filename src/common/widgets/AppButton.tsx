import type { CSSProperties } from 'react';
import { attempt } from '../attempt.ts';
import styles from './AppButton.module.css';
import { setSpText } from './text.ts';

type Props = {
  name: string;
  onPress: () => unknown;
  /** Only the look: a press still calls `onPress`, which tells the user what is missing. */
  disabled?: boolean;
  btnStyle?: CSSProperties;
  btnWrapStyle?: CSSProperties;
  textStyle?: CSSProperties;
};

export function AppButton({ name, onPress, disabled = false, btnStyle, btnWrapStyle, textStyle }: Props) {
  return (
    <div style={btnWrapStyle}>
      <button
        type="button"
        className={styles.button}
        data-disabled={disabled}
        style={btnStyle}
        onClick={() => attempt(onPress)}
      >
        <span style={{ fontSize: setSpText(16), ...textStyle }}>{name}</span>
      </button>
    </div>
  );
}
