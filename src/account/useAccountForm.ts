import { useEffect, useRef, useState } from 'react';
import { say, unsay } from '../common/notice.ts';

/** What a check of a form has found: a message ("" takes the last one away) and what it changes. */
export type Verdict<Form> = { message?: string; change?: Partial<Form> };

/** The texts and marks of an account screen. */
export function useAccountForm<Form extends object>(first: Form) {
  const [form, setForm] = useState(first);
  // A press follows a change within one turn, before the screen is drawn again.
  const latest = useRef(form);
  // What a check says of a field goes with the screen.
  const verdict = useRef('');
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
      if (message === undefined) return;
      verdict.current = message;
      say(message);
    },
  };
}
