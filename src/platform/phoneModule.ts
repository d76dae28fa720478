import { registerPlugin } from '@capacitor/core';

/**
 * Functions that no maintained plugin offers. Their native side is in scripts/phone. Each system has only those that
 * it needs.
 */
export const PhoneModule = registerPlugin<{
  /** Ends the app (iOS). */
  leave(): Promise<void>;
  /** Lets sockets have the session that requests have (iOS). */
  shareSession(): Promise<void>;
  /** Asks for the user's identifier at Apple. There is none if he closes the sheet (iOS). */
  askApple(): Promise<{ user?: string }>;
  /** Empties the caches of requests and web views, on iOS with all that pages have stored. */
  forgetPages(): Promise<void>;
  /** Whether the phone had to end the page before this one while the user looked at it (Android). */
  wasPageLost(): Promise<{ lost: boolean }>;
  /** Tells which app a package file would install (Android). */
  appInPackage(file: { path: string }): Promise<{ id?: string }>;
}>('PhoneModule');
