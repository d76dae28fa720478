import { once } from 'node:events';
import { realpathSync } from 'node:fs';
import { createServer } from 'node:net';
import { crc32 } from 'node:zlib';

/**
 * Two services in one folder would write over each other's work. So each holds a port that follows from the folder's
 * path: the system gives it to one alone and takes it back however that one ends.
 */
export async function claim(folder: string): Promise<void> {
  const port = 10_000 + (crc32(realpathSync.native(folder)) % 10_000);
  try {
    await once(createServer().listen(port, '127.0.0.1').unref(), 'listening');
  } catch (error) {
    throw new Error(
      `Another service works in ${folder} (or a program holds port ${port}). Start this one with a folder of its own.`,
      {
        cause: error,
      },
    );
  }
}
