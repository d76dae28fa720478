// What the process does that reads a CAD file: it finds the reader by the file's ending.
import { Worker } from 'node:worker_threads';
import { unpack } from './archive.ts';
import { type CadContent, type CadFiles, type CadModel, Unreadable } from './CadModel.ts';
import type { Answer, Limit, Order, Progress } from './convert.ts';
import { bestFirst, type Format, formatOf, isArchive, isPdf } from './formats.ts';
import { withRowsHidden } from './hiding.ts';
import { joined } from './joined.ts';
import { readIges } from './readIges.ts';
import { readObj, readStl } from './readMeshes.ts';
import { readStep } from './readStep.ts';
import { copiesAmong, lackedBy, sortOut, titleOf, unreadable } from './references.ts';
import { drawPdf } from './thumbnail/drawPdf.ts';
import { drawThumbnail } from './thumbnail/drawThumbnail.ts';

type Reader = (files: CadFiles, name: string) => CadContent | Promise<CadContent>;

const readers: Record<Format, Reader> = {
  stp: readStep,
  step: readStep,
  igs: readIges,
  iges: readIges,
  stl: readStl,
  obj: readObj,
};

/** A PDF has a picture, but no parts. */
const nothing: CadModel = { parts: {}, instances: [], missing: [] };

export async function answer(
  { files, name, limit }: Order,
  tell: (progress: Progress) => void,
): Promise<Answer> {
  guard(limit);
  try {
    if (isPdf(name))
      return { model: nothing, thumbnail: await drawPdf(files.get(name), () => tell('RUNNING')) };
    const model = await readAll(isArchive(name) ? unpackAll(files, name, tell) : files);
    return { model, thumbnail: drawThumbnail(model) };
  } catch (error) {
    return { reason: error instanceof Unreadable ? error.message : 'FAILURE' };
  }
}

function unpackAll(files: CadFiles, name: string, tell: (progress: Progress) => void): CadFiles {
  tell('DECOMPRESSION');
  const inside = unpack(files.get(name));
  tell('RUNNING');
  return inside;
}

async function readAll(files: CadFiles): Promise<CadModel> {
  const { tops, missing } = sortOut(files);
  const foreign = unreadable(files);
  const isWhole = missing.length + foreign.length === 0;
  const models: CadContent[] = [];
  for (const copies of copiesAmong(tops)) {
    const model = await readOne(files, copies, isWhole);
    // One damaged part doesn't keep the others back.
    if (model) models.push(model);
    else missing.push(...copies);
  }
  if (models.length === 0) throw new Unreadable(tops.length > 0 ? 'FAILURE' : 'NOT_SUPPORTED');
  const model = joined(models);
  // By the names in the files, which the assembly may not show.
  const lacked = models.reduce((left, read) => lackedBy(read, left), foreign);
  missing.push(...(hasShape(model) ? lacked : foreign));
  return { ...withRowsHidden(model), missing };
}

/** Reads the best copy of a part that isn't damaged. One without any shape is, unless that may be in a missing file. */
async function readOne(
  files: CadFiles,
  copies: readonly string[],
  isWhole: boolean,
): Promise<CadContent | undefined> {
  let shapeless: CadContent | undefined;
  for (const name of bestFirst(copies))
    try {
      const title = titleOf(files, name);
      const model = { name: title, ...(await readers[formatOf(name) as Format](files, name)), title };
      if (hasShape(model)) return model;
      shapeless ??= model;
    } catch {}
  return isWhole ? undefined : shapeless;
}

const hasShape = ({ parts }: CadContent): boolean =>
  Object.values(parts)
    .flatMap(({ bodies }) => bodies)
    .some(({ faces, mesh, edges = [] }) => faces.length > 0 || mesh !== undefined || edges.length > 0);

/**
 * The library has memory that Node doesn't limit, and keeps the main thread busy: another one looks after it. It also
 * ends a process whose service is gone.
 */
function guard({ seconds, megabytes }: Limit): void {
  const watch = `const service = process.ppid;
  setInterval(() => {
    const { user, system } = process.cpuUsage();
    const isGreedy = process.memoryUsage.rss() > ${megabytes} * 2 ** 20 || user + system > ${seconds} * 1e6;
    if (isGreedy || process.ppid !== service) process.kill(process.pid, 'SIGTERM');
  }, 200);`;
  new Worker(watch, { eval: true }).unref();
}
