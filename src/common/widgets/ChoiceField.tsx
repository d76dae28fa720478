import type { CSSProperties } from 'react';
import { picture } from '../picture.ts';
import styles from './ChoiceField.module.css';

type Props = {
  rightText?: string;
  isChecked: boolean;
  /** The owner flips its own state and passes the new `isChecked`. */
  click: () => void;
  /** Of the box or the circle. */
  size?: number;
  textSize?: number;
  wrap?: CSSProperties;
};

export const CheckField = (props: Props) => <ChoiceField kind="checkbox" {...props} />;
export const RadioField = (props: Props) => <ChoiceField kind="radio" {...props} />;

function ChoiceField(props: Props & { kind: 'checkbox' | 'radio' }) {
  const { kind, rightText, isChecked, click, size = 20, textSize = 14, wrap } = props;
  const state = isChecked ? 'checked' : 'unchecked';
  return (
    <button
      type="button"
      className={styles.field}
      style={wrap}
      aria-pressed={isChecked}
      onClick={() => click()}
    >
      <img src={picture(`${kind}-${state}.png`)} width={size} height={size} alt="" />
      {rightText && <span style={{ fontSize: textSize }}>{rightText}</span>}
    </button>
  );
}
