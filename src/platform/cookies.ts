import { CapacitorCookies } from '@capacitor/core';
import { isPhone } from './device.ts';

/** Empties the jar that requests draw their session from. */
export async function clearCookie(): Promise<void> {
  if (isPhone) return CapacitorCookies.clearAllCookies();
  for (const { name } of await cookieStore.getAll()) if (name) await cookieStore.delete(name);
}
