import { useLayoutEffect } from 'react';
import { sayWhile } from '../notice.ts';

/** Shows `text` for as long as it is mounted. */
export function WaitingToast({ text }: { text: string }) {
  useLayoutEffect(() => sayWhile(text), [text]);
  return null;
}
