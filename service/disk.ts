import { closeSync, copyFileSync, fsyncSync, openSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { Refusal } from './model/commands/command.ts';

/** The change isn't on the disk, so nobody may be told that it was made. */
export class NotKept extends Refusal {
  constructor(cause: unknown) {
    const { code = '' } = cause as NodeJS.ErrnoException;
    super(['ENOSPC', 'EDQUOT'].includes(code) ? '磁盘已满，更改未保存' : '无法写入磁盘，更改未保存');
    this.cause = cause;
  }
}

/** Keeps a damaged file under another name. */
export function aside(path: string, isTold = true): void {
  const copy = `${path}.damaged-${Date.now()}`;
  copyFileSync(path, copy);
  if (isTold) console.error(`${path} is damaged or cut off. It was set aside as ${copy}.`);
}

/** Puts a new content in a file's place. Whoever is stopped meanwhile leaves the old one whole. */
export function exchange(path: string, content: string | Uint8Array): void {
  const beside = `${path}.new`;
  try {
    writeFileSync(beside, content, { flush: true });
    renameSync(beside, path);
  } catch (error) {
    rmSync(beside, { force: true });
    throw error;
  }
  settle(dirname(path));
}

/** Without this a new name may be lost when the power fails. Windows keeps it by itself. */
export function settle(folder: string): void {
  if (process.platform === 'win32') return;
  const file = openSync(folder, 'r');
  fsyncSync(file);
  closeSync(file);
}
