import { mkdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { crc32 } from 'node:zlib';
import { aside, NotKept, settle } from '../disk.ts';
import type { Files } from '../keptFiles.ts';

/** Files of a folder, each with its checksum at the end. While a large one is written, the service goes on answering. */
export function filesIn(folder: string): Files {
  // What a stop has left half written lies there.
  const beside = join(folder, 'new');
  rmSync(beside, { recursive: true, force: true });
  mkdirSync(beside, { recursive: true });
  // Names also come from requests, and none may lead out of the folder.
  const pathOf = (name: string) => join(folder, `${encodeURIComponent(name)}.file`);
  let count = 0;
  return {
    read(name) {
      const path = pathOf(name);
      if (!statSync(path, { throwIfNoEntry: false })) return undefined;
      const whole = readFileSync(path);
      const content = whole.subarray(0, -4);
      if (whole.length >= 4 && whole.readUInt32LE(content.length) === crc32(content)) return content;
      aside(path);
      rmSync(path);
    },
    async write(name, content) {
      count += 1;
      const half = join(beside, `${count}`);
      const sum = Buffer.alloc(4);
      sum.writeUInt32LE(crc32(content));
      try {
        await writeFile(half, [content, sum], { flush: true });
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
