// Files that came in together, in a ZIP archive. Nothing of it is written to disk.
import { unzipSync } from 'fflate';
import { type CadFiles, type CadModel, Unreadable } from './CadModel.ts';
import { joined } from './joined.ts';
import { textOf } from './textOf.ts';

/** An archive of a few kilobytes can hold as many gigabytes. */
const mostBytes = 400 * 2 ** 20;

type Reader = {
  canRead(name: string): boolean;
  read(files: CadFiles, name: string): CadModel | Promise<CadModel>;
};

/** Reads what no other file in the archive refers to: the assembly, or all parts of a loose collection. */
export async function readArchive(archive: Uint8Array, { canRead, read }: Reader): Promise<CadModel> {
  const files = unpack(archive, name => canRead(name) || /\.mtl$/i.test(name));
  const names = [...files.keys()].filter(canRead);
  if (names.length === 0) throw new Unreadable('NOT_SUPPORTED');
  const models: CadModel[] = [];
  for (const name of tops(files, names)) models.push(await read(files, name));
  return joined(models);
}

/** Files refer to each other by their bare names, so the folders in the archive don't matter. */
function unpack(archive: Uint8Array, isWanted: (name: string) => boolean): CadFiles {
  let size = 0;
  const found = unzipSync(archive, {
    filter({ name, originalSize }) {
      const isNeeded = isWanted(bareName(name));
      if (isNeeded) size += originalSize;
      if (size > mostBytes) throw new Unreadable('TASK_OUT_OF_LIMIT');
      return isNeeded;
    },
  });
  return new Map(Object.entries(found).map(([path, content]) => [bareName(path), content]));
}

/** A name without the mark for UTF-8 comes with a character for each byte. */
function bareName(path: string): string {
  const isText = /[^\0-\xff]/.test(path);
  const whole = isText ? path : textOf(Buffer.from(path, 'latin1'));
  return whole.split(/[\\/]/).pop() ?? '';
}

function tops(files: CadFiles, names: readonly string[]): string[] {
  const parts = names.flatMap(name => {
    const others = mentionedIn(textOf(files.get(name)));
    return others.filter(other => other !== name.toLowerCase());
  });
  const tops = names.filter(name => !parts.includes(name.toLowerCase()));
  return tops.length ? tops : names.slice(0, 1);
}

/** The files that a STEP file takes its parts from, in small letters. */
export function mentionedIn(text: string): string[] {
  const quoted = text.matchAll(/DOCUMENT_FILE\s*\(\s*'([^']+)'/g);
  return Array.from(quoted, ([, path = '']) => bareName(plainText(path)).toLowerCase());
}

/** Chinese characters stand in STEP files as their numbers: "\X2\4E0A76D6\X0\". */
const plainText = (text: string) =>
  text.replace(/\\X2\\([\dA-F]*)\\X0\\/g, (_, codes: string) =>
    codes.replace(/.{4}/g, code => String.fromCharCode(Number.parseInt(code, 16))),
  );
