import { mkdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Files } from '../files.ts';
import { NotKept, settle } from './disk.ts';

/** Files of a folder. While a large one is written, the service goes on answering. */
export function filesIn(folder: string): Files {
  // What a stop has left half written lies there.
  const beside = join(folder, 'new');
  rmSync(beside, { recursive: true, force: true });
  mkdirSync(beside, { recursive: true });
  // Names also come from requests, and none may lead out of the folder.
  const pathOf = (name: string, within = folder) => join(within, `${encodeURIComponent(name)}.file`);
  let count = 0;
  return {
    read(name) {
      const path = pathOf(name);
      return statSync(path, { throwIfNoEntry: false }) && readFileSync(path);
    },
    async write(name, content) {
      count += 1;
      const half = join(beside, `${count}`);
      try {
        await writeFile(half, content, { flush: true });
        await rename(half, pathOf(name));
        settle(folder);
      } catch (error) {
        await rm(half, { force: true });
        throw new NotKept(error);
      }
    },
    remove: name => rmSync(pathOf(name), { force: true }),
  };
}
