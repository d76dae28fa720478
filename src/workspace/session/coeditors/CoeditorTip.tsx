import { useEffect, useRef, useState } from 'react';
import { useBusEvent } from '../../../common/useBusEvent.ts';
import { TwoLineName } from '../../../common/widgets/LongName.tsx';
import styles from './CoeditorTip.module.css';

/** In milliseconds. The style sheet has the first. */
const [slide, stay] = [500, 1500];

/**
 * What co-editors do, in a line of its own under the bars. Among the app's messages it would take away those that this user
 * has to read.
 */
export function CoeditorTip() {
  const [text, setText] = useState('');
  const [isShown, setShown] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  useBusEvent('setCoeditorTip', tip => {
    if (!tip) return;
    clearTimeout(timer.current);
    setText(tip);
    setShown(true);
    timer.current = setTimeout(() => {
      setShown(false);
      timer.current = setTimeout(() => setText(''), slide);
    }, slide + stay);
  });
  return (
    <p className={styles.tip} data-shown={isShown} data-coeditor-tip role="status">
      <TwoLineName>{text}</TwoLineName>
    </p>
  );
}
