// Files are read in a process of their own, one at a time: whatever a damaged file does there, the service lives on.
import { fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { type CadFiles, type CadModel, Unreadable } from './CadModel.ts';
import { isArchive, isPdf } from './formats.ts';

type Converted = { readonly model: CadModel; readonly thumbnail?: Uint8Array | undefined };
export type Order = { readonly files: CadFiles; readonly name: string; readonly limit: Limit };
/** What the process does meanwhile, in the words for a task's status. */
export type Progress = 'DECOMPRESSION' | 'RUNNING';
export type Answer = Converted | { readonly reason: string };

/** The reader has ended without an answer, but perhaps not because of the file. */
export class Interrupted extends Error {}

/** The seconds are the reader's own processor time: on a busy machine they last longer by the clock. */
export type Limit = { readonly seconds: number; readonly megabytes: number };

/** A small file that takes minutes is damaged, and others wait behind it. Models have up to eight times the size of their archive. */
function limitFor(files: CadFiles): Limit {
  const sizes = Array.from(files, ([name, { length }]) => (isArchive(name) ? 8 * length : length));
  const bytes = sizes.reduce((sum, size) => sum + size, 0);
  return { seconds: 60 + 12 * (bytes / 2 ** 20), megabytes: 3000 };
}

/** When the last file that was handed in has been read. */
let line: Promise<unknown> = Promise.resolve();

/** Resolves once no file waits. */
export async function lineEnds(): Promise<void> {
  const last = line;
  await last;
  if (last !== line) await lineEnds();
}

/**
 * Reads the file with the name. The others are those that it may refer to. `tell` is called once its turn has come. A PDF
 * takes only a moment, so it doesn't wait for the others.
 */
export function convert(
  files: CadFiles,
  name: string,
  tell: (progress: Progress) => void = () => {},
  limit = limitFor(files),
): Promise<Converted> {
  if (isPdf(name)) return readApart(files, name, tell, limit);
  const result = line.then(() => {
    tell('RUNNING');
    return readApart(files, name, tell, limit);
  });
  line = result.catch(() => {});
  return result;
}

function readApart(
  files: CadFiles,
  name: string,
  tell: (progress: Progress) => void,
  limit: Limit,
): Promise<Converted> {
  const reader = fork(fileURLToPath(new URL('./readingProcess.mjs', import.meta.url)), {
    serialization: 'advanced',
    execArgv: [`--max-old-space-size=${limit.megabytes}`],
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
  });
  // The reader keeps to the limit itself, unless it stands still.
  const timer = setTimeout(() => reader.kill('SIGTERM'), 10 * 1000 * limit.seconds);
  return new Promise<Converted>((resolve, reject) => {
    reader.on('message', (answer: Answer | Progress) => {
      if (typeof answer === 'string') tell(answer);
      else if ('model' in answer) resolve(answer);
      else reject(new Unreadable(answer.reason));
    });
    // After an answer this changes nothing. A system without memory sends SIGKILL, and a reader whose modules are missing ends
    // with a code.
    reader.once('exit', (code, signal) => {
      const isInterrupted = code || signal === 'SIGKILL';
      reject(isInterrupted ? new Interrupted(`ended by ${code || signal}`) : new Unreadable('FAILURE'));
    });
    // A reader that can't start tells of two errors: that, and that the order didn't reach it.
    reader.on('error', reject);
    reader.send({ files, name, limit } satisfies Order);
  }).finally(() => {
    clearTimeout(timer);
    reader.kill('SIGKILL');
  });
}
