import type { ComponentProps, FormEvent, MouseEvent } from 'react';

type Props = Omit<ComponentProps<'form'>, 'onSubmit' | 'onClickCapture'>;

/** What holds fields and the button that sends them, of the type `submit`. Enter in a field presses it, as browsers do. */
export function EntryForm(props: Props) {
  return <form {...props} noValidate onSubmit={stay} onClickCapture={leaveField} />;
}

/** The button itself asks the service. The browser would load another page. */
function stay(event: FormEvent): void {
  event.preventDefault();
}

/** What was typed is checked when the user leaves the field, so he has to leave it before a press counts. */
function leaveField({ target, detail }: MouseEvent): void {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLInputElement) || focused === target) return;
  focused.blur();
  // Enter presses without a click. Who is refused can type on.
  if (detail === 0) focused.focus();
}
