import type { KeyboardEvent } from 'react';

/** "完成" on a phone's keyboard closes it, and does nothing else. Where none is open, Enter sends the form around the field. */
export function leaveOnEnter(event: KeyboardEvent<HTMLInputElement>): void {
  const { key, keyCode, currentTarget } = event;
  // With the code 229 the key only takes the word that is being composed. Nothing newer tells: `isComposing` holds behind
  // each Latin word that Android composes until a space follows, and not on iPhones, where the word has ended by then.
  if (key !== 'Enter' || keyCode === 229) return;
  const isOnPhone = document.documentElement.hasAttribute('data-typing');
  if (currentTarget.form && !isOnPhone) return;
  event.preventDefault();
  currentTarget.blur();
}
