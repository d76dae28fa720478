import { spawnSync } from 'node:child_process';
import { constants, openSync } from 'node:fs';
import { join } from 'node:path';

const { platform } = process;
/** With it macOS and Windows open a file for one process alone. */
const alone = { darwin: 0x20, win32: 0x10000000 }[platform as string];

/**
 * Two services in one folder would write over each other's work. So each locks a file there, which other containers see,
 * too. The system takes the lock back however the service ends.
 */
export function claim(folder: string): void {
  if (!lock(join(folder, 'lock')))
    throw new Error(
      `Another service works in ${folder}. Start this one with a folder of its own: npm start PORT FOLDER`,
    );
}

/** The file stays open, and locked, as long as this process runs. */
function lock(path: string): boolean {
  const { O_RDWR, O_CREAT, O_NONBLOCK = 0 } = constants;
  try {
    const file = openSync(path, O_RDWR | O_CREAT | O_NONBLOCK | (alone ?? 0), 0o600);
    return alone !== undefined || lockOpened(file);
  } catch (error) {
    if (['EAGAIN', 'EBUSY'].includes((error as NodeJS.ErrnoException).code ?? '')) return false;
    throw error;
  }
}

/** On Linux a command does it. The lock belongs to the opened file, so it outlives the command. */
function lockOpened(file: number): boolean {
  const { status, error } = spawnSync('flock', ['-n', '3'], { stdio: ['ignore', 'ignore', 'inherit', file] });
  if (error || (status ?? 2) > 1) throw new Error('The folder can’t be locked: is the command flock there?');
  return status === 0;
}
