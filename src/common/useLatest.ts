import { type RefObject, useEffect, useRef } from 'react';

/** Holds what the component was last drawn with, for listeners and timers that live longer than one drawing. */
export function useLatest<Value>(value: Value): RefObject<Value> {
  const latest = useRef(value);
  useEffect(() => {
    latest.current = value;
  });
  return latest;
}
