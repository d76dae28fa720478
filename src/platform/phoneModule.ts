import { registerPlugin } from '@capacitor/core';

/** What no kept plugin offers. Its other side is in scripts/phone, and each system has what it lacks. */
export const PhoneModule = registerPlugin<{
  /** Ends the app (iOS). */
  leave(): Promise<void>;
  /** Lets sockets have the session that requests have (iOS). */
  shareSession(): Promise<void>;
  /** Empties the caches of requests and web views, on iOS with all that pages have stored. */
  forgetPages(): Promise<void>;
  /** Tells which app a package file would install (Android). */
  appInPackage(file: { path: string }): Promise<{ id?: string }>;
}>('PhoneModule');
