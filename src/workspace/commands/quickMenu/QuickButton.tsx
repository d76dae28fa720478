import { useEffect, useRef } from 'react';
import { picture } from '../../../common/picture.ts';
import styles from './QuickButton.module.css';

type Props = {
  /** What the button does, in a word or two. It stands under the icon. */
  name: string;
  /** The icon's path under public/images. */
  icon: string;
  /** True while its tool runs. */
  pressed?: boolean;
  /** There is something new behind it. */
  marked?: boolean;
  onPress: () => void;
};

/** A button of the menu over the 3D view. */
export function QuickButton({ name, icon, pressed = false, marked = false, onPress }: Props) {
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    // It may have been tapped where the row ends and it is half hidden.
    if (pressed) button.current?.scrollIntoView({ behavior: 'smooth', block: 'nearest', inline: 'nearest' });
  }, [pressed]);
  return (
    <button
      ref={button}
      type="button"
      className={styles.button}
      aria-label={name}
      aria-pressed={pressed}
      data-marked={marked}
      onClick={onPress}
    >
      <img src={picture(icon)} decoding="sync" alt="" />
      <span>{name}</span>
    </button>
  );
}
