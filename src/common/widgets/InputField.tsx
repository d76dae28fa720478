import type { CSSProperties, FocusEventHandler, HTMLInputTypeAttribute } from 'react';
import styles from './InputField.module.css';
import { leaveOnEnter } from './leaveOnEnter.ts';
import { setSpText } from './text.ts';

type Keyboard = 'default' | 'phone-pad' | 'number-pad' | 'email-address';

type Props = {
  /** The placeholder. */
  name: string;
  /** What screen readers call the field, where its name stands beside it. */
  label?: string;
  /** When it is given, the field always shows it, so the owner has to update it from `getInput`. */
  defaultValue?: string;
  getInput: (text: string) => void;
  isPassWord?: boolean;
  type?: Keyboard;
  textAlign?: CSSProperties['textAlign'];
  txtSize?: number;
  /** Lets the phone offer what it knows, such as the code of an SMS. */
  autoComplete?: string;
  onBlur?: () => void;
  onFocus?: FocusEventHandler<HTMLInputElement>;
  wrapStyle?: CSSProperties;
};

const inputModes = {
  default: 'text',
  'phone-pad': 'tel',
  'number-pad': 'numeric',
  'email-address': 'email',
} as const satisfies Record<Keyboard, HTMLInputTypeAttribute | 'numeric'>;

export function InputField(props: Props) {
  const { name, label = name, defaultValue, getInput, isPassWord = false, type = 'default' } = props;
  const { textAlign = 'left', txtSize = 16, autoComplete, onBlur, onFocus, wrapStyle } = props;
  return (
    <div className={styles.wrap} style={wrapStyle}>
      <input
        className={styles.input}
        style={{ textAlign, fontSize: setSpText(txtSize) }}
        placeholder={name}
        aria-label={label}
        type={isPassWord ? 'password' : 'text'}
        inputMode={inputModes[type]}
        autoComplete={autoComplete}
        autoCapitalize="off"
        autoCorrect="off"
        spellCheck={false}
        // The service takes no longer names.
        maxLength={255}
        value={defaultValue}
        onChange={event => getInput(event.target.value)}
        enterKeyHint="done"
        onKeyDown={leaveOnEnter}
        onBlur={({ target }) => {
          // Phones put a space behind a word that they propose.
          const words = target.value.trim();
          if (!isPassWord && words !== target.value) getInput(words);
          onBlur?.();
        }}
        onFocus={onFocus}
      />
    </div>
  );
}
