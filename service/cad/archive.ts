// Files that came in together, in a ZIP archive. Nothing of it is written to disk.
import { unzipSync } from 'fflate';
import { type CadFiles, Unreadable } from './CadModel.ts';
import { isArchive, isForeign, isUseful } from './formats.ts';
import { bareName } from './references.ts';
import { textOf } from './textOf.ts';

/** An archive of a few kilobytes can hold as many gigabytes. */
const mostBytes = 400 * 2 ** 20;

/** Of models that only other programs read, the names are enough. */
const isRead = (path: string): boolean => isUseful(bareName(path)) && !isForeign(path);

/** Whether a file in an archive needs a password: the list at its end marks each of them. */
export function isLocked(archive: Buffer): boolean {
  const end = archive.lastIndexOf('PK\x05\x06');
  if (end < 0 || end + 20 > archive.length) return false;
  const [, ...files] = archive.toString('latin1', archive.readUInt32LE(end + 16), end).split('PK\x01\x02');
  return files.some(file => file.charCodeAt(4) % 2 === 1);
}

/**
 * The files keep their paths in the archive, because folders may hold others of the same name. Archives are opened in the first
 * one alone: there are some that hold themselves.
 */
export function unpack(archive: Uint8Array = new Uint8Array(), isInner = false): CadFiles {
  const names: string[] = [];
  let size = 0;
  const take = (bytes: number) => {
    size += bytes;
    if (size > mostBytes) throw new Unreadable('TASK_OUT_OF_LIMIT');
  };
  const found = unzipSync(archive, {
    filenameDecoder: textOf,
    filter({ name, originalSize }) {
      if (isInner && isArchive(name)) return false;
      if (isUseful(bareName(name))) names.push(name);
      if (!isRead(name)) return false;
      take(originalSize);
      return true;
    },
  });
  // Comments and steps of users count the parts, and older versions didn't know those in a further archive.
  names.sort((one, other) => Number(isArchive(one)) - Number(isArchive(other)));
  // Many archives hold their models once more in an archive of its own. An assembly in there may name the one that is called
  // otherwise.
  const isSameName = (one: string, other: string) =>
    bareName(one).toLowerCase() === bareName(other).toLowerCase();
  const isBeside = ([path, content]: CadFile) =>
    Object.entries(found).some(([name, other]) => isSameName(name, path) && !Buffer.compare(other, content));
  return new Map(
    names.flatMap(name => {
      const files = filesAt(name.replaceAll('\\', '/'), found[name]);
      if (!isArchive(name)) return files;
      const others = files.filter(file => !isBeside(file));
      for (const [, { length }] of others) take(length);
      return others;
    }),
  );
}

type CadFile = readonly [path: string, content: Uint8Array];

/** An archive within another one counts as a folder. One that is damaged doesn't keep the others back. */
function filesAt(path: string, content = new Uint8Array()): CadFile[] {
  if (!isArchive(path)) return [[path, content]];
  try {
    return Array.from(unpack(content, true), ([inside, file]) => [
      `${path.slice(0, -'.zip'.length)}/${inside}`,
      file,
    ]);
  } catch (error) {
    if (error instanceof Unreadable) throw error;
    return [];
  }
}
