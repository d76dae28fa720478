// An assembly may have its parts in files of their own, which it names.
import type { CadFiles } from './CadModel.ts';
import { textOf } from './textOf.ts';

/** Files refer to each other by bare names, whatever folders they came from. */
export const bareName = (path: string): string => path.split(/[\\/]/).pop() ?? '';

/**
 * The tops are files that no other refers to: the assembly, or all parts of a loose collection. What is missing didn't
 * come with those that need it.
 */
export function sortOut(files: CadFiles): { tops: string[]; missing: string[] } {
  const names = [...files.keys()];
  const known = new Set(names.map(name => name.toLowerCase()));
  const parts = new Set(names.flatMap(name => partFiles(files, name)));
  const tops = names.filter(name => !parts.has(name.toLowerCase()));
  return {
    // Damaged files may refer to each other in a circle.
    tops: tops.length ? tops : names,
    missing: [...parts].filter(part => !known.has(part)),
  };
}

/** What a STEP file takes its parts from, in small letters. */
function partFiles(files: CadFiles, name: string): string[] {
  const quoted = textOf(files.get(name)).matchAll(/DOCUMENT_FILE\s*\(\s*'([^']+)'/g);
  const parts = Array.from(quoted, ([, path = '']) => bareName(plainText(path)).toLowerCase());
  // Other documents are named in the same way, such as instructions.
  return parts.filter(part => /\.(stp|step)$/.test(part) && part !== name.toLowerCase());
}

/** Chinese characters stand in STEP files as their numbers: "\X2\4E0A76D6\X0\". */
const plainText = (text: string) =>
  text.replace(/\\X2\\([\dA-F]*)\\X0\\/g, (_, codes: string) =>
    codes.replace(/.{4}/g, code => String.fromCharCode(Number.parseInt(code, 16))),
  );
