import { type RefObject, useEffect, useRef } from 'react';

/** Holds the value of the component's last drawing, for listeners and timers that live longer. */
export function useLatest<Value>(value: Value): RefObject<Value> {
  const latest = useRef(value);
  useEffect(() => {
    latest.current = value;
  });
  return latest;
}
