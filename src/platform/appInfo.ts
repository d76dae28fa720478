import { App } from '@capacitor/app';
import { isPhone } from './device.ts';

/** The installed version. In a browser there is none: the page is always the newest. */
export async function getAppVersion(): Promise<string | undefined> {
  return isPhone ? (await App.getInfo()).version : undefined;
}

/** Ends the app where apps may do that: iOS leaves it to the user. */
export async function exit(): Promise<void> {
  await App.exitApp();
}
