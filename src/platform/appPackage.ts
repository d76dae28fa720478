import { App } from '@capacitor/app';
import { Directory, Filesystem } from '@capacitor/filesystem';
import { FileOpener } from '@capacitor-community/file-opener';
import { PhoneModule } from './phoneModule.ts';

/**
 * Downloads a newer version of this app (Android) and hands it to the phone's installer, which takes it only with this
 * app's own signature. A package of another name would be a new app to the installer, so it isn't offered.
 * `onProgress` hears which share has arrived, from 0 to 1.
 */
export async function installPackage(
  url: string,
  fileName: string,
  onProgress: (share: number) => void,
): Promise<void> {
  const listener = await Filesystem.addListener('progress', ({ bytes, contentLength }) => {
    if (contentLength > 0) onProgress(bytes / contentLength);
  });
  try {
    // The plugin that is made for downloads asks older phones for access to the user's whole storage.
    const { path = '' } = await Filesystem.downloadFile({
      url,
      path: fileName,
      directory: Directory.Cache,
      progress: true,
    });
    const [offered, own] = await Promise.all([PhoneModule.appInPackage({ path }), App.getInfo()]);
    if (offered.id !== own.id) throw new Error(`the package holds ${offered.id}`);
    await FileOpener.open({ filePath: path, contentType: 'application/vnd.android.package-archive' });
  } finally {
    await listener.remove();
  }
}
