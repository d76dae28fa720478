import { Capacitor } from '@capacitor/core';

export type Device = 'ios' | 'android' | 'web';

export const device = Capacitor.getPlatform() as Device;
/** On a phone the plugins answer; elsewhere the browser's own facilities do. */
export const isPhone = Capacitor.isNativePlatform();
