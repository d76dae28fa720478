import { type ReactNode, useEffect, useState } from 'react';
import { useDelay } from '../../common/useDelay.ts';

/** Shows ways out to a user who has been waiting for long. What he waits for may still come. */
export function LongWait({ children }: { children: ReactNode }) {
  const later = useDelay();
  const [isLong, setLong] = useState(false);
  useEffect(() => later(20_000, () => setLong(true)), [later]);
  return isLong && children;
}
