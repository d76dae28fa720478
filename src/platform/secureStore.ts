// Keeps the few texts that outlive the app. On a phone they are in the keychain; a browser enciphers them under a key
// that scripts can use but not read.
import { KeychainAccess, SecureStorage } from '@aparajita/capacitor-secure-storage';
import { answer } from './database.ts';
import { device, isPhone } from './device.ts';

const prefix = 'volmera.';

export async function getItem(key: string): Promise<string | null> {
  if (!isPhone) return openText(localStorage.getItem(prefix + key));
  await emptied();
  const value = await SecureStorage.get(key);
  return typeof value === 'string' ? value : null;
}

export async function setItem(key: string, value: string): Promise<void> {
  if (!isPhone) return localStorage.setItem(prefix + key, await sealText(value));
  await emptied();
  // The last argument keeps the value out of backups, so that it doesn't move to another phone.
  await SecureStorage.set(key, value, false, false, KeychainAccess.whenUnlockedThisDeviceOnly);
}

export async function deleteItem(key: string): Promise<void> {
  if (isPhone) await SecureStorage.remove(key);
  else localStorage.removeItem(prefix + key);
}

const installedMark = 'volmera.installed';
let emptying: Promise<void> | undefined;

/** iOS keeps the keychain of a deleted app. After the next installation its user would still be signed in. */
function emptied(): Promise<void> {
  emptying ??= (async () => {
    if (device !== 'ios' || localStorage.getItem(installedMark)) return;
    await SecureStorage.clear();
    localStorage.setItem(installedMark, 'yes');
  })();
  return emptying;
}

let browserKey: Promise<CryptoKey> | undefined;

async function sealText(text: string): Promise<string> {
  browserKey ??= loadBrowserKey();
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const bytes = new TextEncoder().encode(text);
  const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await browserKey, bytes);
  return btoa(String.fromCharCode(...iv, ...new Uint8Array(sealed)));
}

async function openText(stored: string | null): Promise<string | null> {
  if (stored === null) return null;
  browserKey ??= loadBrowserKey();
  const bytes = Uint8Array.from(atob(stored), character => character.charCodeAt(0));
  const algorithm = { name: 'AES-GCM', iv: bytes.subarray(0, 12) };
  const text = await crypto.subtle.decrypt(algorithm, await browserKey, bytes.subarray(12));
  return new TextDecoder().decode(text);
}

async function loadBrowserKey(): Promise<CryptoKey> {
  const database = await answer<IDBDatabase>(indexedDB.open('volmera-keys', 1), opened =>
    opened.createObjectStore('keys'),
  );
  const keys = () => database.transaction('keys', 'readwrite').objectStore('keys');
  const stored: CryptoKey | undefined = await answer(keys().get('texts'));
  if (stored) return stored;
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  await answer(keys().put(made, 'texts'));
  return made;
}
