import { type ReactNode, useEffect, useRef, useState } from 'react';
import { pause } from '../../common/pause.ts';
import { useLatest } from '../../common/useLatest.ts';
import styles from './PullToRefresh.module.css';

type Status = 'pulling' | 'canRelease' | 'refreshing' | 'complete';

type Props = {
  disabled: boolean;
  onRefresh: () => Promise<unknown>;
  renderText: (status: Status) => ReactNode;
  children: ReactNode;
};

/** How far the list comes down while it loads, and how far it has to be pulled for that. */
const height = 40;
const enough = 60;

/** At its start the list follows a finger that pulls it down, and asks for new rows when that lets go. */
export function PullToRefresh({ disabled, onRefresh, renderText, children }: Props) {
  const [status, setStatus] = useState<Status>('pulling');
  const list = useRef<HTMLDivElement>(null);
  const head = useRef<HTMLDivElement>(null);
  const latest = useLatest({ disabled, onRefresh });

  useEffect(() => {
    const element = list.current;
    if (!element) return;
    let start: Touch | undefined;
    let pulled = 0;
    let isBusy = false;

    function open(room: number) {
      pulled = room;
      if (head.current) head.current.style.height = `${room}px`;
    }

    function down({ touches }: TouchEvent) {
      const isAtStart = (element?.parentElement?.scrollTop ?? 0) <= 0;
      start =
        touches.length === 1 && isAtStart && !isBusy && !latest.current.disabled ? touches[0] : undefined;
    }

    function move(event: TouchEvent) {
      const [finger] = event.touches;
      if (!start || !finger) return;
      const way = finger.clientY - start.clientY;
      // A row is swiped, or the list scrolls.
      if (pulled === 0 && way <= Math.abs(finger.clientX - start.clientX)) {
        if (way < 0 || Math.abs(finger.clientX - start.clientX) > 10) start = undefined;
        return;
      }
      if (event.cancelable) event.preventDefault();
      open(Math.max(0, way / 2));
      setStatus(pulled >= enough ? 'canRelease' : 'pulling');
    }

    async function lift() {
      start = undefined;
      if (pulled === 0 || isBusy) return;
      if (pulled >= enough) {
        isBusy = true;
        open(height);
        setStatus('refreshing');
        await latest.current.onRefresh();
        setStatus('complete');
        await pause(500);
        isBusy = false;
      }
      open(0);
    }

    element.addEventListener('touchstart', down, { passive: true });
    element.addEventListener('touchmove', move, { passive: false });
    element.addEventListener('touchend', lift);
    element.addEventListener('touchcancel', lift);
    return () => {
      element.removeEventListener('touchstart', down);
      element.removeEventListener('touchmove', move);
      element.removeEventListener('touchend', lift);
      element.removeEventListener('touchcancel', lift);
    };
  }, [latest]);

  return (
    <div ref={list}>
      <div
        ref={head}
        className={styles.head}
        data-settling={status === 'refreshing' || status === 'complete'}
      >
        {renderText(status)}
      </div>
      {children}
    </div>
  );
}
