// Files that the user opens with this app from another one: a mail, a chat, the phone's own file list.
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { Filesystem } from '@capacitor/filesystem';
import { device } from './device.ts';

type SharedFile = {
  path: string;
  /** In megabytes. */
  size: string;
  name: string;
};

/** How the address of a file begins on each system. Other addresses open the app too, but they aren't files. */
const scheme = { android: 'content:', ios: 'file:', web: '' }[device];

/** Also reports the file that the app was started with. The result ends the reports. */
export function onFileShared(received: (file: SharedFile) => void): () => void {
  if (!scheme) return () => {};
  const listener = App.addListener('appUrlOpen', async ({ url }) => {
    if (!url.startsWith(scheme)) return;
    try {
      // On Android the address of a file seldom holds its name.
      const { name, size } = await Filesystem.stat({ path: url });
      const megabytes = size / 1024 ** 2;
      const path = device === 'ios' ? await takeOver(url, megabytes) : url;
      received({ path, size: String(megabytes), name });
    } catch (error) {
      console.warn('shared file', error);
    }
  });
  return () => void listener.then(({ remove }) => remove());
}

/** Larger files can't be imported anyway. */
const mostMegabytes = 100;

/**
 * iOS makes a copy for the app, which would stay in the phone's backups, so it is deleted. The result is an address
 * for the content.
 */
async function takeOver(url: string, megabytes: number): Promise<string> {
  const content = megabytes < mostMegabytes ? await readFile(url, '') : new Blob();
  await Filesystem.deleteFile({ path: url });
  return URL.createObjectURL(content);
}

export async function readFile(path: string, name: string): Promise<File> {
  const reply = await fetch(Capacitor.convertFileSrc(path));
  if (!reply.ok) throw new Error(`no file at ${path}`);
  return new File([await reply.blob()], name);
}
