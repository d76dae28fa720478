import type { KeyboardEvent } from 'react';

/** "完成" on a phone's keyboard closes it. */
export function leaveOnEnter({ key, keyCode, currentTarget }: KeyboardEvent<HTMLInputElement>): void {
  // With the code 229 the key only takes the word that is being composed. Nothing newer tells: `isComposing` holds behind
  // each Latin word that Android composes until a space follows, and not on iPhones, where the word has ended by then.
  if (key === 'Enter' && keyCode !== 229) currentTarget.blur();
}
