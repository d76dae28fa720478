import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { ToastHandle } from '../notice.ts';
import styles from './Toast.module.css';
import { setSpText } from './text.ts';

const fade = 300;
/** Somebody's name may hold marks that change the direction of writing, also that of the words beside it. */
const turningMarks = /[\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;
export const readingTime = (text: string) => Math.max(1000, text.length * 150);

let hideShown = () => {};

/** All messages of the app appear in one place. */
export function Toast({ ref }: { ref?: Ref<ToastHandle> }) {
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
        setMessage(text.replace(turningMarks, ''));
        setVisible(true);
        if (autoHide) timer.current = setTimeout(hide, fade + duration);
      },
      hide,
    };
  }, []);

  return createPortal(
    <div className={styles.toast} data-visible={visible} role="status">
      <span style={{ fontSize: setSpText(14) }}>{message}</span>
    </div>,
    document.body,
  );
}
