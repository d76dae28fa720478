// The pictures of documents that the app draws.
import { randomUUID } from 'node:crypto';
import type { Data } from './data.ts';
import { removeUnused } from './deletion.ts';
import { findDocument } from './documents.ts';
import { filesOf } from './files.ts';

/** The picture comes as a data address. */
export async function renewPicture(data: Data, documentId: string, picture: string): Promise<void> {
  const name = randomUUID();
  await data.files.write(filesOf(name).picture, Buffer.from(picture.split(',')[1] ?? '', 'base64'));
  const document = findDocument(data, documentId);
  const old = document?.thumbnail ?? '';
  if (document) document.thumbnail = name;
  data.keeper.keep();
  // The document may be gone by now, and nobody needs the new one.
  removeUnused(data, [old, name]);
}
