import type { ComponentProps } from 'react';
import { useAttempt } from '../attempt.ts';

type Props = Omit<ComponentProps<'button'>, 'onClick'> & {
  /** While a promise that it returns is open, the button looks busy and takes no press. */
  onPress: () => unknown;
};

/** A button without a look of its own, for anything that asks the service. If a press fails, the user reads why. */
export function BusyButton({ onPress, ...look }: Props) {
  const [press, busy] = useAttempt(onPress);
  return <button type="button" aria-busy={busy} {...look} onClick={() => press()} />;
}
