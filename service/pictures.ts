// The pictures of documents that the app draws.
import { randomUUID } from 'node:crypto';
import type { Data } from './data.ts';
import { replaceFiles } from './deletion.ts';
import { filesOf } from './keptFiles.ts';

/** The picture comes as a data address. */
export async function renewPicture(data: Data, documentId: string, picture: string): Promise<void> {
  const name = randomUUID();
  await data.files.write(filesOf(name).picture, Buffer.from(picture.split(',')[1] ?? '', 'base64'));
  replaceFiles(data, documentId, { thumbnail: name });
}
