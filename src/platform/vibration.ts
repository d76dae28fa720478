import { Haptics } from '@capacitor/haptics';
import { isPhone } from './device.ts';

/** One short vibration, where the device can. */
export function vibrate(): void {
  if (isPhone) Haptics.vibrate({ duration: 200 }).catch(error => console.warn('vibration', error));
  else navigator.vibrate?.(200);
}
