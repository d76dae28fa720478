// Other apps on the phone.
import { App } from '@capacitor/app';
import { AppLauncher } from '@capacitor/app-launcher';

export async function isAppInstalled(packageName: string): Promise<boolean> {
  return (await AppLauncher.canOpenUrl({ url: packageName })).value;
}

export async function openApp(packageName: string): Promise<void> {
  await AppLauncher.openUrl({ url: packageName });
}

/** Hands an address to whatever the system opens it with; says whether something did. */
export async function openUrl(url: string): Promise<boolean> {
  return (await AppLauncher.openUrl({ url })).completed;
}

/**
 * Opens this app's own page in the phone's market. The market installs only what carries the app's own name and
 * certificate; a package fetched from a web page would be offered to the user unchecked.
 */
export async function openAppInMarket(): Promise<boolean> {
  return openUrl(`market://details?id=${(await App.getInfo()).id}`);
}
