// The folder in which the service keeps everything.
import { existsSync, mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createData, type Data } from '../data.ts';
import { findDocument } from '../documents.ts';
import { noMemory } from '../model/history/memory.ts';
import { claim } from './claim.ts';
import { DataKeeper } from './DataKeeper.ts';
import { DocumentMemory } from './DocumentMemory.ts';
import { filesIn } from './filesIn.ts';
import { bringUpToDate, newestForm } from './forms.ts';

/** What the folder has, samples if it is new. From now on every change is kept there, too. */
export async function openFolder(path: string): Promise<Data> {
  try {
    return await open(path);
  } catch (error) {
    const { syscall, message } = error as NodeJS.ErrnoException;
    if (!syscall) throw error;
    // Such a message begins with a code and ends with a path: "EACCES: permission denied, mkdir '/data'".
    const [, reason = message] = /^\w+: ([^,]+)/.exec(message) ?? [];
    throw new Error(
      `The service can't keep anything in ${path}: ${reason}. Start it with another folder: npm start PORT FOLDER`,
    );
  }
}

async function open(path: string): Promise<Data> {
  const documents = join(path, 'documents');
  const isNew = !existsSync(path);
  // Others on this machine have no business with people's drawings and accounts.
  mkdirSync(documents, { recursive: true, mode: 0o700 });
  // Nor has git, whatever the folder is called.
  if (isNew) writeFileSync(join(path, '.gitignore'), '*\n');
  claim(path);
  const data = createData();
  const files = join(path, 'files');
  data.files = filesIn(files);
  const log = join(path, 'service.log');
  const isKept = (name: string) => /\.(log|file)$/.test(name);
  const hasWork = [documents, files].some(folder => readdirSync(folder).some(isKept));
  if (hasWork && !statSync(log, { throwIfNoEntry: false })?.size)
    console.error(
      `${log} is missing, but there is work beside it that only opens with it. The service begins anew with the samples. If you have the file elsewhere, put it back and start again.`,
    );
  const keeper = new DataKeeper(data, log);
  data.keeper = keeper;
  for (const change of data.savedChanges) Object.freeze(change);
  const logOf = (id: string) => join(documents, `${id}.log`);
  for (const name of readdirSync(documents)) if (name.endsWith('.log')) data.begun.add(name.slice(0, -4));
  const memoryOf = <State>(id: string) => {
    const memory = new DocumentMemory<State>(logOf(id));
    if (data.begun.has(id) && !existsSync(logOf(id))) memory.hasLost = true;
    return memory;
  };
  data.memories = {
    of<State>(id: string) {
      // The ids come with requests, which may name what was never there.
      if (!findDocument(data, id)) return noMemory<State>();
      const memory = memoryOf<State>(id);
      memory.begun = () => data.begun.add(id);
      return memory;
    },
    copy(id, copyId) {
      const original = memoryOf(id);
      original.copyTo(logOf(copyId));
      // A copy that counts as begun and has no file is known to have lost everything, as its original has.
      if (original.hasLost || existsSync(logOf(copyId))) data.begun.add(copyId);
    },
    remove(id) {
      rmSync(logOf(id), { force: true });
      data.begun.delete(id);
    },
  };
  if (keeper.form < newestForm) {
    await bringUpToDate(data, keeper.form);
    keeper.form = newestForm;
    keeper.begin();
  }
  return data;
}
