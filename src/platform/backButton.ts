import { App } from '@capacitor/app';
import { device } from './device.ts';

/** Calls `pressed` on the phone's own back button; it says whether the app had something to go back to. */
export function onBackButton(pressed: () => boolean): void {
  if (device !== 'android') return;
  App.addListener('backButton', () => {
    if (!pressed()) App.minimizeApp();
  });
}
