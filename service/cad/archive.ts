// Files that came in together, in a ZIP archive. Nothing of it is written to disk.
import { unzipSync } from 'fflate';
import { type CadFiles, Unreadable } from './CadModel.ts';
import { isForeign } from './formats.ts';
import { bareName } from './references.ts';
import { textOf } from './textOf.ts';

/** An archive of a few kilobytes can hold as many gigabytes. */
const mostBytes = 400 * 2 ** 20;

type IsWanted = (name: string) => boolean;

/** How large the files in an archive are that are read. In a damaged one there are none. */
export function sizeInside(archive: Uint8Array, isWanted: IsWanted): number {
  let size = 0;
  try {
    unzipSync(archive, {
      filter({ name, originalSize }) {
        if (isWanted(bareName(name)) && !isForeign(name)) size += originalSize;
        return false;
      },
    });
  } catch {}
  return size;
}

/** The files keep their paths in the archive, because folders may hold others of the same name. */
export function unpack(archive: Uint8Array = new Uint8Array(), isWanted: IsWanted): CadFiles {
  if (sizeInside(archive, isWanted) > mostBytes) throw new Unreadable('TASK_OUT_OF_LIMIT');
  /** Their names are enough. */
  const foreign: Record<string, Uint8Array> = {};
  const found = unzipSync(archive, {
    filenameDecoder: textOf,
    filter({ name }) {
      const isNeeded = isWanted(bareName(name));
      if (isNeeded && isForeign(name)) foreign[name] = new Uint8Array();
      return isNeeded && !isForeign(name);
    },
  });
  const files = Object.entries({ ...found, ...foreign });
  return new Map(files.map(([path, content]) => [path.replaceAll('\\', '/'), content]));
}
