import { type ReactNode, useEffect, useState } from 'react';
import { useDelay } from '../../common/useDelay.ts';

type Props = { awaited: object | string; children: ReactNode };

/** Shows ways out to a user who has been waiting for the same thing for long. It may still come. */
export function LongWait({ awaited, children }: Props) {
  const later = useDelay();
  const [overdue, setOverdue] = useState<Props['awaited']>();
  useEffect(() => later(20_000, () => setOverdue(awaited)), [later, awaited]);
  return overdue === awaited && children;
}
