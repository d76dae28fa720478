import type { CSSProperties } from 'react';
import { useAttempt } from '../attempt.ts';
import styles from './AppButton.module.css';
import { Spinner } from './Spinner.tsx';
import { setSpText } from './text.ts';

type Props = {
  name: string;
  /** One of the type `submit` is what Enter presses in the form around it. */
  type?: 'button' | 'submit';
  /** While a promise that it returns is open, the button looks busy and takes no press. */
  onPress: () => unknown;
  /** Changes only the look. A press still calls `onPress`, which tells the user what is missing. */
  disabled?: boolean;
  btnStyle?: CSSProperties;
  btnWrapStyle?: CSSProperties;
  textStyle?: CSSProperties;
};

export function AppButton(props: Props) {
  const { name, type = 'button', onPress, disabled = false, btnStyle, btnWrapStyle, textStyle } = props;
  const [press, busy] = useAttempt(onPress);
  return (
    <div style={btnWrapStyle}>
      <button
        type={type}
        className={styles.button}
        data-disabled={disabled}
        aria-busy={busy}
        style={btnStyle}
        onClick={() => press()}
      >
        <span className={styles.label} style={{ fontSize: setSpText(16), ...textStyle }}>
          {busy && <Spinner size={16} />}
          {name}
        </span>
      </button>
    </div>
  );
}
