import { type CSSProperties, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import styles from './Toast.module.css';
import { setSpText } from './text.ts';

export type ToastHandle = {
  /** Hides itself `duration` ms after it is fully visible; with `autoHide` false it stays until `hide`. */
  show(message: string, autoHide?: boolean, duration?: number): void;
  hide(): void;
};

/** Tells the user something in passing, as a toast does. */
export type Say = (message: string) => void;

type Props = { ref?: Ref<ToastHandle>; local?: 'top' | 'bottom'; style?: CSSProperties };

const fade = 300;

export function Toast({ ref, local = 'top', style }: Props) {
  const [message, setMessage] = useState('');
  const [visible, setVisible] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => () => clearTimeout(timer.current), []);
  useImperativeHandle(ref, () => {
    const hide = () => setVisible(false);
    return {
      show(text, autoHide = true, duration = 1000) {
        clearTimeout(timer.current);
        setMessage(text);
        setVisible(true);
        if (autoHide) timer.current = setTimeout(hide, fade + duration);
      },
      hide() {
        clearTimeout(timer.current);
        hide();
      },
    };
  }, []);

  return (
    <div className={styles.toast} data-local={local} data-visible={visible} style={style} role="status">
      <span style={{ fontSize: setSpText(14) }}>{message}</span>
    </div>
  );
}
