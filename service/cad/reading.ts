// What the process does that reads a CAD file: it finds the reader by the file's ending.
import { Worker } from 'node:worker_threads';
import { type CadFiles, type CadModel, Unreadable } from './CadModel.ts';
import type { Answer, Order } from './convert.ts';
import { readStep } from './readStep.ts';

type Reader = (files: CadFiles, name: string) => CadModel | Promise<CadModel>;

const readers: Record<string, Reader> = { stp: readStep, step: readStep };

const endingOf = (name: string) => name.split('.').pop()?.toLowerCase() ?? '';

export async function answer({ files, name, megabytes }: Order): Promise<Answer> {
  guardMemory(megabytes);
  try {
    const read = readers[endingOf(name)];
    if (!read) throw new Unreadable('NOT_SUPPORTED');
    return { model: await read(files, name) };
  } catch (error) {
    return { reason: error instanceof Unreadable ? error.message : 'FAILURE' };
  }
}

/** The library has memory that Node doesn't limit, and keeps the main thread busy: another one looks after it. */
function guardMemory(megabytes: number): void {
  const watch = `setInterval(() => {
    if (process.memoryUsage.rss() > ${megabytes} * 2 ** 20) process.kill(process.pid, 'SIGKILL');
  }, 200);`;
  new Worker(watch, { eval: true }).unref();
}
