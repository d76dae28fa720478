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
import { aside, exchange, settle } from '../disk.ts';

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
  /** Whole lines can't be read. A last one that was cut off while it was written had been confirmed to nobody. */
  readonly hasLost: boolean;
  private isNew: boolean;
  /** In characters. */
  size: number;
  private readonly onlyBefore: boolean;
  /** The sound lines of a damaged file, until they have taken its place. */
  private sound: readonly string[] | undefined;

  /** What can be read of a damaged file stays, or only what comes before the damage. */
  constructor(path: string, { onlyBefore = false } = {}) {
    this.path = path;
    this.onlyBefore = onlyBefore;
    const content = contentOf(path);
    this.isNew = content === undefined;
    const lines = content?.split('\n') ?? [''];
    // Something behind the last line was cut off, perhaps because the service was stopped while it wrote.
    const rest = lines.pop();
    const found = lines.map(textOf);
    const damage = found.indexOf(undefined);
    this.hasLost = damage >= 0;
    this.isDamaged = this.hasLost || Boolean(rest);
    const texts = found
      .slice(0, onlyBefore && this.hasLost ? damage : undefined)
      .filter(text => text !== undefined);
    if (this.isDamaged) this.sound = texts;
    this.lines = texts.map(text => JSON.parse(text));
    this.size = content?.length ?? 0;
  }

  /** Throws when the disk doesn't take the line, and leaves the file as it was. */
  append(text: string): void {
    this.mend();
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
    this.mend();
    const content = texts.map(lineOf).join('');
    exchange(this.path, content);
    this.isNew = false;
    this.size = content.length;
  }

  /** Before anything is added to a damaged file, its sound lines take its place. */
  private mend(): void {
    if (!this.sound) return;
    // A document whose last step was cut off has lost nothing. Of records, nobody knows how many stood behind the cut.
    const isTold = this.hasLost || !this.onlyBefore;
    aside(this.path, isTold);
    exchange(this.path, this.sound.map(lineOf).join(''));
    this.sound = undefined;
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
