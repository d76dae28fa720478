import { Capacitor } from '@capacitor/core';

export type Device = 'ios' | 'android' | 'web';

export const device = Capacitor.getPlatform() as Device;
/** True on a phone, where plugins do the work. Elsewhere the browser does. */
export const isPhone = Capacitor.isNativePlatform();
