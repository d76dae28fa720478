// An assembly may have its parts in files of their own, which it names.
import { posix } from 'node:path';
import type { CadContent, CadFiles } from './CadModel.ts';
import { formatOf, isForeign, isForeignAssembly, isStep } from './formats.ts';
import { stepTextOf } from './textOf.ts';

export const bareName = (path: string): string => posix.basename(path.replaceAll('\\', '/'));

/** What a file has in common with copies of it in other formats. */
const stemOf = (name: string): string => name.replace(/\.[^.]*(\.\d+)?$/, '');

/** The same for copies in folders that tell their formats: "pin.step" and "STL/pin.stl". */
const partOf = (name: string): string =>
  stemOf(name.toLowerCase()).replace(/(?<=^|\/)(?:step|stp|iges|igs|stl|obj)s?\//g, '');

const areCopies = (one: string, other: string): boolean =>
  formatOf(one) !== formatOf(other) && partOf(one) === partOf(other);

/** What the user reads for a part that has no name of its own. Files of the same name tell their folders, too. */
export function titleOf(files: CadFiles, name: string): string {
  const isAlone = [...files.keys()].filter(other => bareName(other) === bareName(name)).length === 1;
  return stemOf(isAlone ? bareName(name) : name);
}

/**
 * The file that another one means. Many were moved after that was written: it may be in the same folder now, or in any.
 */
export function fileMeant(files: CadFiles, from: string, path: string): string | undefined {
  const wanted = path.replaceAll('\\', '/').toLowerCase();
  const others = [...files.keys()].filter(name => name !== from);
  const alike = others.filter(name => bareName(name).toLowerCase() === bareName(wanted));
  const at = (place: string) =>
    alike.find(name => name.toLowerCase() === posix.join(posix.dirname(from).toLowerCase(), place));
  return at(wanted) ?? at(bareName(wanted)) ?? alike[0];
}

/**
 * The tops are files that no other refers to: the assembly, or all parts of a loose collection. What is missing didn't
 * come with those that need it.
 */
export function sortOut(files: CadFiles): { tops: string[]; missing: string[] } {
  const names = [...files.keys()].filter(formatOf);
  const parts = new Set<string>();
  const missing = new Set<string>();
  for (const name of names.filter(isStep))
    for (const [, , written = ''] of stepTextOf(files.get(name)).matchAll(reference)) {
      const path = plainText(written).toLowerCase();
      const part = fileMeant(files, name, path);
      if (part) parts.add(part);
      else if (bareName(path) !== bareName(name).toLowerCase()) missing.add(bareName(path));
    }
  const isPart = (name: string) => parts.has(name) || [...parts].some(part => areCopies(part, name));
  const tops = names.filter(name => !isPart(name));
  // Damaged files may refer to each other in a circle.
  return { tops: tops.length ? tops : names, missing: [...missing] };
}

/** Files that differ only in their formats are the same part. */
export function copiesAmong(names: readonly string[]): string[][] {
  const parts: string[][] = [];
  for (const name of names) {
    const copies = parts.find(known => known.every(other => areCopies(other, name)));
    if (copies) copies.push(name);
    else parts.push([name]);
  }
  return parts;
}

/** Models of other programs that came without a copy which can be read. */
export function unreadable(files: CadFiles): string[] {
  const names = [...files.keys()];
  return notNamed(names.filter(isForeign), names.filter(formatOf).map(bareName).map(stemOf));
}

/** Those of them that are no part of what was read either. */
export function lackedBy({ name = '', parts, instances }: CadContent, foreign: readonly string[]): string[] {
  const shown = Object.values(parts).filter(({ bodies }) => bodies.length > 0);
  const loaded = instances.filter(({ unloaded }) => !unloaded);
  return notNamed(foreign, [name, ...[...shown, ...loaded].map(piece => piece.name)]);
}

/** An assembly that is there holds its parts, too, and one whose parts are there lacks nothing. */
function notNamed(foreign: readonly string[], names: readonly string[]): string[] {
  const known = new Set(names.map(name => name.toLowerCase()));
  const isThere = (file: string) => known.has(stemOf(bareName(file)).toLowerCase());
  const others = foreign.filter(file => !isThere(file));
  const isWhole = foreign.filter(isThere).some(isForeignAssembly) || others.every(isForeignAssembly);
  return isWhole && others.length < foreign.length ? [] : others;
}

/** Where a STEP file names one that it takes a part from. Other documents, such as instructions, are named there, too. */
const reference = /((?:DOCUMENT_FILE|EXTERNAL_IDENTIFICATION_ASSIGNMENT)\s*\(\s*)'([^']+\.(?:stp|step))'/gi;

/** The text of a STEP file, with other names for the files that it refers to. */
export const withReferences = (text: string, rename: (path: string) => string | undefined): string =>
  text.replace(reference, (whole, start: string, written: string) => {
    const name = rename(plainText(written));
    return name ? `${start}'${name}'` : whole;
  });

const letters = (codes: string, width: number) =>
  codes.replace(new RegExp(`.{${width}}`, 'g'), code => String.fromCodePoint(Number.parseInt(code, 16)));

/** In STEP files other letters stand as their numbers, "\X2\4E0A76D6\X0\" or "\X\E4", or as a plain one: "\S\d". */
export const plainText = (text: string): string =>
  text
    .replace(/\\X2\\([\dA-F]*)\\X0\\/g, (_, codes) => letters(codes, 4))
    .replace(/\\X4\\((?:00(?:0.|10)[\dA-F]{4})*)\\X0\\/g, (_, codes) => letters(codes, 8))
    .replace(/\\X\\([\dA-F]{2})/g, (_, code) => letters(code, 2))
    .replace(/\\S\\(.)/g, (_, letter: string) => String.fromCharCode(letter.charCodeAt(0) + 128));
