// A file that only grows. Each line is one change with its checksum, and it is on the disk before `append` returns.
import {
  closeSync,
  constants,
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
  readonly isDamaged: boolean;
  private isNew: boolean;
  /** In characters. */
  size: number;

  /** A damaged file is set aside. What can be read of it stays, or only what comes before the damage. */
  constructor(path: string, { onlyBefore = false } = {}) {
    this.path = path;
    const content = contentOf(path);
    this.isNew = content === undefined;
    const lines = content?.split('\n') ?? [''];
    // Something behind the last line was cut off, perhaps because the service was stopped while it wrote.
    const rest = lines.pop();
    const found = [...lines.map(textOf), ...(rest ? [undefined] : [])];
    const damage = found.indexOf(undefined);
    const sound = found.slice(0, onlyBefore && damage >= 0 ? damage : undefined);
    const texts = sound.filter(text => text !== undefined);
    this.isDamaged = damage >= 0;
    if (this.isDamaged) {
      aside(path);
      exchange(path, texts.map(lineOf).join(''));
    }
    this.lines = texts.map(text => JSON.parse(text));
    this.size = content?.length ?? 0;
  }

  /** Throws when the disk doesn't take the line, and leaves the file as it was. */
  append(text: string): void {
    // A file that somebody has deleted meanwhile must not begin in the middle.
    const file = openSync(this.path, this.isNew ? 'a' : constants.O_WRONLY | constants.O_APPEND);
    const { size } = fstatSync(file);
    try {
      writeFileSync(file, lineOf(text));
      fsyncSync(file);
      if (this.isNew) settle(dirname(this.path));
      this.isNew = false;
      this.size += text.length;
    } catch (error) {
      ftruncateSync(file, size);
      throw error;
    } finally {
      closeSync(file);
    }
  }

  /** Begins the file anew. */
  restart(texts: readonly string[]): void {
    const content = texts.map(lineOf).join('');
    exchange(this.path, content);
    this.isNew = false;
    this.size = content.length;
  }
}

function contentOf(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}
