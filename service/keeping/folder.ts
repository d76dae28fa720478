// The folder in which the service keeps everything.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { createData, type Data } from '../data.ts';
import { claim } from './claim.ts';
import { DataKeeper } from './DataKeeper.ts';
import { DocumentMemory } from './DocumentMemory.ts';

/** What the folder has, samples if it is new. From now on every change is kept there, too. */
export async function openFolder(path: string): Promise<Data> {
  // Others on this machine have no business with people's drawings and accounts.
  mkdirSync(path, { recursive: true, mode: 0o700 });
  await claim(path);
  const data = createData();
  data.keeper = new DataKeeper(data, join(path, 'service.log'));
  const documents = join(path, 'documents');
  mkdirSync(documents, { recursive: true });
  data.remember = <State>(id: string) => new DocumentMemory<State>(join(documents, `${id}.log`));
  return data;
}
