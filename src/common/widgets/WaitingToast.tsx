import { useLayoutEffect } from 'react';
import { sayWhile } from '../notice.ts';

/** Shows `text` for as long as it is mounted. */
export function WaitingToast({ text }: { text: string }) {
  // Any later, the message would first jump to its place on the next screen, and fade there.
  useLayoutEffect(() => sayWhile(text), [text]);
  return null;
}
