// A file that only grows. Each line is one change with its checksum, and it is on the disk before `append` returns.
import {
  closeSync,
  fstatSync,
  fsyncSync,
  ftruncateSync,
  openSync,
  readFileSync,
  writeFileSync,
} from 'node:fs';
import { dirname } from 'node:path';
import { crc32 } from 'node:zlib';
import { aside, exchange, settle } from './disk.ts';

const lineOf = (text: string) => `${crc32(text).toString(36)} ${text}\n`;

/** Undefined for a line that isn't as it was written. */
function textOf(line: string): string | undefined {
  const text = line.slice(line.indexOf(' ') + 1);
  return lineOf(text) === `${line}\n` ? text : undefined;
}

export class Log {
  private readonly path: string;
  /** What it held when it was opened. */
  readonly lines: readonly unknown[];

  /** A damaged file is set aside. What can be read of it stays, or only what comes before the damage. */
  constructor(path: string, { onlyBefore = false } = {}) {
    this.path = path;
    const whole = contentOf(path);
    // Whoever was stopped while he wrote the last line has confirmed nothing of it.
    const written = whole.slice(0, whole.lastIndexOf('\n') + 1);
    const texts = written.split('\n').slice(0, -1).map(textOf);
    const damage = texts.indexOf(undefined);
    const sound = texts
      .slice(0, onlyBefore && damage >= 0 ? damage : undefined)
      .filter(text => text !== undefined);
    if (damage >= 0) aside(path);
    if (damage >= 0 || written !== whole) exchange(path, sound.map(lineOf).join(''));
    this.lines = sound.map(text => JSON.parse(text));
  }

  /** Throws when the disk doesn't take the line, and leaves the file as it was. */
  append(text: string): void {
    const file = openSync(this.path, 'a');
    const { size } = fstatSync(file);
    try {
      writeFileSync(file, lineOf(text));
      fsyncSync(file);
      if (size === 0) settle(dirname(this.path));
    } catch (error) {
      ftruncateSync(file, size);
      throw error;
    } finally {
      closeSync(file);
    }
  }

  /** Begins the file anew. */
  restart(texts: readonly string[]): void {
    exchange(this.path, texts.map(lineOf).join(''));
  }
}

function contentOf(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return '';
    throw error;
  }
}
