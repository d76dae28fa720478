import type { CSSProperties } from 'react';
import { picture } from '../picture.ts';
import styles from './ChoiceField.module.css';
import { setSpText } from './text.ts';

type ChoiceProps = {
  isChecked: boolean;
  /** The owner flips its own state and passes the new `isChecked`. */
  click: () => void;
  wrap?: CSSProperties;
  textSize?: number;
};

type CheckProps = ChoiceProps & { rightText?: string; img?: number; textStyle?: CSSProperties };

export function CheckField({ rightText = '', img = 20, textStyle, ...choice }: CheckProps) {
  return <ChoiceField kind="checkbox" size={img} text={rightText} textStyle={textStyle} {...choice} />;
}

type RadioProps = ChoiceProps & { rightText?: string; imgSize?: number };

export function RadioField({ rightText, imgSize = 20, ...choice }: RadioProps) {
  return <ChoiceField kind="radio" size={imgSize} text={rightText} {...choice} />;
}

type Props = ChoiceProps & {
  kind: 'checkbox' | 'radio';
  size: number;
  text?: string;
  textStyle?: CSSProperties;
};

function ChoiceField({ kind, size, text, textStyle, isChecked, click, wrap, textSize = 14 }: Props) {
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
      {text && <span style={{ fontSize: setSpText(textSize), ...textStyle }}>{text}</span>}
    </button>
  );
}
