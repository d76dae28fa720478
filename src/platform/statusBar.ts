import { SystemBars, SystemBarsStyle, SystemBarType } from '@capacitor/core';
import { isPhone } from './device.ts';

const bar = SystemBarType.StatusBar;

export async function hideStatusBar(): Promise<void> {
  if (isPhone) await SystemBars.hide({ bar });
}

/** Its texts are light: it lies over the dark headers. */
export async function showStatusBar(): Promise<void> {
  if (!isPhone) return;
  await SystemBars.setStyle({ bar, style: SystemBarsStyle.Dark });
  await SystemBars.show({ bar });
}
