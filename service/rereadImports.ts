// When a newer version of the service reads more from CAD files, it reads all imports anew while people work. Each opens with
// its old model until the new one is there, and for good if somebody has changed it or commented on a piece of it.
import { isSinglePart, Unreadable } from './cad/CadModel.ts';
import { lineEnds } from './cad/convert.ts';
import { keptModel } from './cad/kept.ts';
import { complete, conversionFrom, isUsedAssembly, makeModel, runConversion } from './conversions.ts';
import type { Data } from './data.ts';
import { allDocuments } from './documents.ts';
import { Refusal } from './model/commands/command.ts';
import type { AssemblyModel, PartModel } from './model/part/models.ts';
import type { ProjectDocument } from './records.ts';
import { isUndone } from './tasks.ts';

/** Has all imports read anew, also those that nobody could read so far. */
export function renewModels(data: Data): void {
  for (const { model, imported = '' } of allDocuments(data)) {
    const task = conversionFrom(data, imported);
    if (!task) continue;
    data.outdated.add(imported);
    // Older versions began its conversion again, and its user saw that among his tasks.
    if (model && isUndone(task)) task.status = 'SUCCESS';
  }
}

/** Reads one after the other. When the service was stopped, it goes on with the import that was being read. */
export async function readOutdated(data: Data): Promise<void> {
  const outdated = [...data.outdated];
  if (outdated.length === 0) return;
  console.log(`Reading ${outdated.length} imported files anew. Until then they open as they were.`);
  for (const [place, imported] of outdated.entries()) {
    // New imports go first.
    await lineEnds();
    if (isAwaited(data, imported)) await readAnew(data, imported);
    console.log(`${place + 1} of ${outdated.length} read`);
  }
}

/**
 * What only the next start can read anew, because the disk is full, the system has ended the reader, or somebody has opened
 * it. Until then it opens as it was, so its document must stay what it is. The data can't hold this: a full disk takes back
 * what changes there.
 */
const postponed = new Set<string>();

const isAwaited = (data: Data, imported: string): boolean =>
  data.outdated.has(imported) && !postponed.has(imported);

async function readAnew(data: Data, imported = ''): Promise<void> {
  const { name = '', status } = conversionFrom(data, imported) ?? {};
  try {
    complete(data, imported, await makeModel(data, imported, name));
    // It may have failed before.
    Object.assign(conversionFrom(data, imported) ?? {}, { status: 'SUCCESS', failureReason: undefined });
    data.keeper.keep();
  } catch (error) {
    if (error instanceof Unreadable) data.outdated.delete(imported);
    else postponed.add(imported);
    // A file that couldn't be read before either is no news.
    if (status === 'SUCCESS' || !(error instanceof Unreadable)) console.error(`reading ${name} anew`, error);
  }
}

/** Gives the model that a document names. If an import has to be read first, the user is asked to come back later. */
export function modelNamed(data: Data, name: string): PartModel | AssemblyModel | undefined {
  const model = keptModel(data.files, name);
  const document = allDocuments(data).find(known => known.model === name && known.imported);
  if (!document) return model;
  if (!model) return renewDamaged(data, document);
  if (!isSoonPart(data, document, model)) return model;
  readAnew(data, document.imported);
  throw new Refusal('模型正在更新，请稍后再打开');
}

function renewDamaged(data: Data, { imported }: ProjectDocument): never {
  const task = conversionFrom(data, imported);
  if (!task || task.failureReason) throw new Refusal('模型文件已损坏，请重新导入');
  if (!isUndone(task)) runConversion(data, task);
  throw new Refusal('模型文件已损坏，正在重新转换，请稍后再打开');
}

/** Whether an assembly is about to become a part: what somebody changed in it until then would fit no part. */
function isSoonPart(
  data: Data,
  { documentType, imported = '' }: ProjectDocument,
  model: PartModel | AssemblyModel,
): boolean {
  if (documentType !== 'AssemblyDocument') return false;
  // The service was stopped when the new model was there, and the document wasn't a part yet.
  if (!('instances' in model)) return true;
  return isAwaited(data, imported) && isSinglePart(model.instances) && !isUsedAssembly(data, imported);
}
