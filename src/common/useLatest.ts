import { type RefObject, useEffect, useRef } from 'react';

/** What was handed in last, for listeners and timers that outlive the drawing in which they were set up. */
export function useLatest<Value>(value: Value): RefObject<Value> {
  const latest = useRef(value);
  useEffect(() => {
    latest.current = value;
  });
  return latest;
}
