import { useCallback, useRef, useState } from 'react';
import type { ToastHandle } from '../common/widgets/Toast.tsx';

/** What a check of a form has found: a message ("" takes the last one away) and what it changes. */
export type Verdict<Form> = { message?: string; change?: Partial<Form> };

/** The texts and marks of an account screen, and the place where it speaks to the user. */
export function useAccountForm<Form extends object>(first: Form) {
  const toast = useRef<ToastHandle>(null);
  const [form, setForm] = useState(first);
  // A press follows a change within one turn, before the screen is drawn again.
  const latest = useRef(form);

  const change = (part: Partial<Form>) => {
    latest.current = { ...latest.current, ...part };
    setForm(latest.current);
  };
  const say = useCallback((message: string) => {
    if (message) toast.current?.show(message);
    else toast.current?.hide();
  }, []);

  return {
    toast,
    form,
    latest: () => latest.current,
    change,
    say,
    apply(verdict: Verdict<Form>) {
      if (verdict.change) change(verdict.change);
      if (verdict.message !== undefined) say(verdict.message);
    },
  };
}
