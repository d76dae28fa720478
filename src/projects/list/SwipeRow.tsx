import { type PointerEvent, type ReactNode, useEffect, useMemo, useRef } from 'react';
import type { Row } from './RowList.ts';
import { SwipeGesture } from './SwipeGesture.ts';
import styles from './SwipeRow.module.css';

type Props = {
  item: Row;
  optionWidth: number;
  /** The row's content, then the buttons that a swipe to the left uncovers. */
  children: [ReactNode, ...ReactNode[]];
};

export function SwipeRow({ item, optionWidth, children }: Props) {
  const strip = useRef<HTMLDivElement>(null);
  const gesture = useMemo(
    () =>
      new SwipeGesture({ id: item.id }, optionWidth, (x, animated) => {
        if (!strip.current) return;
        strip.current.style.transition = animated ? 'transform 300ms ease-out' : 'none';
        strip.current.style.transform = x === 0 ? '' : `translateX(${x}px)`;
      }),
    [item.id, optionWidth],
  );
  useEffect(() => () => gesture.forget(), [gesture]);

  const place = ({ clientX: x, clientY: y }: PointerEvent) => ({ x, y });
  const [content, ...options] = children;
  return (
    <div className={styles.row}>
      <div
        ref={strip}
        className={styles.strip}
        onPointerDown={event => {
          // A second finger ends what the first one began.
          if (event.isPrimary) gesture.begin(place(event), isControl(event.target));
          else gesture.cancel();
        }}
        onPointerMove={event => {
          const { currentTarget, pointerId } = event;
          const free = !currentTarget.hasPointerCapture(pointerId);
          if (gesture.drag(place(event)) && free) currentTarget.setPointerCapture(pointerId);
        }}
        onPointerUp={event => gesture.end(place(event))}
        onPointerCancel={() => gesture.cancel()}
        // A mouse may let go outside the row.
        onPointerLeave={() => gesture.cancel()}
      >
        {content}
        <div className={styles.options}>{options}</div>
      </div>
    </div>
  );
}

const isControl = (target: EventTarget) => target instanceof Element && target.closest('button') !== null;

type OptionProps = { name: string; width: number; color: string; onPress: () => void };

export function SwipeOption({ name, width, color, onPress }: OptionProps) {
  return (
    <button
      type="button"
      style={{ width, background: color }}
      onClick={onPress}
      // Keys and screen readers come here without a swipe. The browser then scrolls the row, but not back.
      onBlur={({ currentTarget }) => currentTarget.closest(`.${styles.row}`)?.scrollTo(0, 0)}
    >
      {name}
    </button>
  );
}
