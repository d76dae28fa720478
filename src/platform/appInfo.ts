import { App } from '@capacitor/app';
import { device, isPhone } from './device.ts';
import { PhoneModule } from './phoneModule.ts';

/** The installed version. In a browser there is none: the page is always the newest. */
export async function getAppVersion(): Promise<string | undefined> {
  return isPhone ? (await App.getInfo()).version : undefined;
}

/** Whether the phone has ended the page for want of memory and started the app anew. iOS does that by itself. */
export async function wasPageLost(): Promise<boolean> {
  return device === 'android' && (await PhoneModule.wasPageLost()).lost;
}

/** Ends the app. In a browser that is up to the user. */
export async function exit(): Promise<void> {
  if (device === 'ios') await PhoneModule.leave();
  if (device === 'android') await App.exitApp();
}
