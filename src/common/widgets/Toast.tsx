import { type CSSProperties, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import styles from './Toast.module.css';
import { setSpText } from './text.ts';

export type ToastHandle = {
  /**
   * Hides itself `duration` ms after it is fully visible. Without a duration that is a second, or longer for a text that
   * takes longer to read. With `autoHide` false it stays until `hide`. Another toast that still shows goes.
   */
  show(message: string, autoHide?: boolean, duration?: number): void;
  hide(): void;
};

type Props = { ref?: Ref<ToastHandle>; local?: 'top' | 'bottom'; style?: CSSProperties };

/** The place where a toast covers neither a field nor a dialog. */
export const atTop = { top: 'calc(10px + var(--safe-top))' };

const fade = 300;
export const readingTime = (text: string) => Math.max(1000, text.length * 150);

let hideShown = () => {};

export function Toast({ ref, local = 'top', style }: Props) {
  const [message, setMessage] = useState('');
  const [visible, setVisible] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => () => clearTimeout(timer.current), []);
  useImperativeHandle(ref, () => {
    const hide = () => {
      clearTimeout(timer.current);
      setVisible(false);
    };
    return {
      show(text, autoHide = true, duration = readingTime(text)) {
        hideShown();
        hideShown = hide;
        setMessage(text);
        setVisible(true);
        if (autoHide) timer.current = setTimeout(hide, fade + duration);
      },
      hide,
    };
  }, []);

  return (
    <div className={styles.toast} data-local={local} data-visible={visible} style={style} role="status">
      <span style={{ fontSize: setSpText(14) }}>{message}</span>
    </div>
  );
}

/** Shows `text` for as long as it is mounted. */
export function WaitingToast({ text }: { text: string }) {
  const toast = useRef<ToastHandle>(null);
  useEffect(() => toast.current?.show(text, false), [text]);
  return <Toast ref={toast} style={atTop} />;
}
