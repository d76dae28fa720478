import { App } from '@capacitor/app';
import { device, isPhone } from './device.ts';
import { PhoneModule } from './phoneModule.ts';

/** The installed version. In a browser there is none: the page is always the newest. */
export async function getAppVersion(): Promise<string | undefined> {
  return isPhone ? (await App.getInfo()).version : undefined;
}

/** Whether the phone has ended the page for want of memory, under the user's eyes. To be asked once by each page. */
export async function wasPageLost(): Promise<boolean> {
  if (device === 'android') return (await PhoneModule.wasPageLost()).lost;
  return device === 'ios' && wasLeftMarked();
}

const mark = 'volmera.seen';

/**
 * A page has this mark while the user sees it. iOS loads a page that it has ended anew, and only that one couldn't take
 * the mark away. With the app it goes by itself.
 */
function wasLeftMarked(): boolean {
  const wasMarked = sessionStorage.getItem(mark) !== null;
  const follow = () => {
    if (document.visibilityState === 'visible') sessionStorage.setItem(mark, 'yes');
    else sessionStorage.removeItem(mark);
  };
  follow();
  document.addEventListener('visibilitychange', follow);
  addEventListener('pagehide', () => sessionStorage.removeItem(mark));
  return wasMarked;
}

/** Ends the app. In a browser that is up to the user. */
export async function exit(): Promise<void> {
  if (device === 'ios') await PhoneModule.leave();
  if (device === 'android') await App.exitApp();
}
