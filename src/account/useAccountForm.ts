import { useEffect, useRef, useState } from 'react';
import { say, unsay } from '../common/notice.ts';
import { useIsOnTop } from '../common/screen.ts';

/** What a check of a form has found: a message ("" takes the last one away) and what it changes. */
export type Verdict<Form> = { message?: string; change?: Partial<Form> };

/** The texts and marks of an account screen. */
export function useAccountForm<Form extends object>(first: Form) {
  const [form, setForm] = useState(first);
  // A press may come before the screen is drawn with the last change.
  const latest = useRef(form);
  // The message of a check means nothing on the next screen, so it disappears with this one.
  const verdict = useRef('');
  const isOnTop = useIsOnTop();
  useEffect(() => () => unsay(verdict.current), []);

  const change = (part: Partial<Form>) => {
    latest.current = { ...latest.current, ...part };
    setForm(latest.current);
  };

  return {
    form,
    latest: () => latest.current,
    change,
    apply({ message, change: changed }: Verdict<Form>) {
      if (changed) change(changed);
      if (message === undefined || !isOnTop()) return;
      verdict.current = message;
      say(message);
    },
  };
}
