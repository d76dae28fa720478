import { TextZoom } from '@capacitor/text-zoom';
import { isPhone } from './device.ts';

/** The phone's font-size setting neither enlarges nor shrinks the app's texts. */
export async function switchFontScalingOff(): Promise<void> {
  if (isPhone) await TextZoom.set({ value: 1 });
}
