import { CapacitorCookies } from '@capacitor/core';
import { device, isPhone } from './device.ts';
import { PhoneModule } from './phoneModule.ts';

/** Who forbids cookies in his browser forbids both, and nobody can sign in there. */
export function isStorageAllowed(): boolean {
  try {
    return Boolean(localStorage);
  } catch (error) {
    console.warn('storage', error);
    return false;
  }
}

/** Empties the jar that requests draw their session from. */
export async function clearCookie(): Promise<void> {
  if (isPhone) return CapacitorCookies.clearAllCookies();
  for (const cookie of document.cookie.split('; ')) {
    // biome-ignore lint/suspicious/noDocumentCookie: iPhones before iOS 18.4 have no other way
    document.cookie = `${cookie.split('=')[0]}=; Max-Age=0; Path=/`;
  }
}

/** Keeps a short text for all tabs of a browser, also where its storage is full. */
export function keepInCookie(name: string, text: string): void {
  // biome-ignore lint/suspicious/noDocumentCookie: the other way can't be read at once
  document.cookie = `${name}=${encodeURIComponent(text)}; Path=/; Max-Age=31536000; SameSite=Lax`;
}

export function readCookie(name: string): string | undefined {
  const texts = globalThis.document?.cookie.split('; ') ?? [];
  const [, text] = texts.map(kept => kept.split('=')).find(([own]) => own === name) ?? [];
  return text && decodeURIComponent(text);
}

/**
 * Sockets use the session of the requests. On iOS they have to be given it each time, because the service may change
 * it.
 */
export async function shareSession(): Promise<void> {
  if (device === 'ios') await PhoneModule.shareSession().catch(error => console.warn('session', error));
}
