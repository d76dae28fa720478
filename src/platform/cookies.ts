import { CapacitorCookies } from '@capacitor/core';
import { isPhone } from './device.ts';

const mark = 'volmera.signedOut';

/** A browser goes on sending a session that only the service can delete: the app must not take it for the user's. */
export const isSignedOut = () => localStorage.getItem(mark) !== null;
export const markSignedOut = () => localStorage.setItem(mark, 'yes');
export const markSignedIn = () => localStorage.removeItem(mark);

/** Empties the jar that requests draw their session from. */
export async function clearCookie(): Promise<void> {
  if (isPhone) return CapacitorCookies.clearAllCookies();
  for (const { name } of await cookieStore.getAll()) if (name) await cookieStore.delete(name);
}
