import type { CSSProperties } from 'react';
import styles from './InputField.module.css';

type Props = {
  /** The placeholder. */
  name: string;
  /** When it is given, the field always shows it, so the owner has to update it from `getInput`. */
  defaultValue?: string;
  getInput: (text: string) => void;
  isPassWord?: boolean;
  /** The keyboard that a phone shows. */
  inputMode?: 'text' | 'tel' | 'numeric';
  /** Lets the phone offer what it knows, such as the code of an SMS. */
  autoComplete?: string;
  onBlur?: () => void;
  onFocus?: () => void;
  wrapStyle?: CSSProperties;
};

export function InputField(props: Props) {
  const { name, defaultValue, getInput, isPassWord = false, inputMode = 'text' } = props;
  const { autoComplete, onBlur, onFocus, wrapStyle } = props;
  return (
    <div className={styles.wrap} style={wrapStyle}>
      <input
        className={styles.input}
        placeholder={name}
        type={isPassWord ? 'password' : 'text'}
        inputMode={inputMode}
        autoComplete={autoComplete}
        autoCapitalize="off"
        autoCorrect="off"
        spellCheck={false}
        value={defaultValue}
        onChange={event => getInput(event.target.value)}
        onBlur={onBlur}
        onFocus={onFocus}
      />
    </div>
  );
}
