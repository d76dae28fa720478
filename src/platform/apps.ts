// Other apps on the phone.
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
