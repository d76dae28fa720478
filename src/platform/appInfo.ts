import { App } from '@capacitor/app';
import { registerPlugin } from '@capacitor/core';
import { device, isPhone } from './device.ts';

/** The installed version. In a browser there is none: the page is always the newest. */
export async function getAppVersion(): Promise<string | undefined> {
  return isPhone ? (await App.getInfo()).version : undefined;
}

/** Capacitor can't end an app on iOS, so scripts/phone adds a plugin that can. */
const ExitAppModule = registerPlugin<{ leave(): Promise<void> }>('ExitAppModule');

/** Ends the app. In a browser that is up to the user. */
export async function exit(): Promise<void> {
  if (device === 'ios') await ExitAppModule.leave();
  if (device === 'android') await App.exitApp();
}
