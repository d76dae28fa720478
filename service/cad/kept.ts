// Imported models as the kernel opens them, and the files in which the service keeps them.
import { deserialize, serialize } from 'node:v8';
import type { Files } from '../keptFiles.ts';
import type { AssemblyModel, PartModel } from '../model/part/models.ts';
import type { CadModel } from './CadModel.ts';
import { importedPart } from './importedPart.ts';

/** A document whose `model` has this name opens it. */
export const keepModel = (files: Files, name: string, model: CadModel): Promise<void> =>
  files.write(name, serialize(model));

export function keptModel(files: Files, name: string): PartModel | AssemblyModel | undefined {
  const content = files.read(name);
  if (!content) return undefined;
  try {
    return asModel(deserialize(content));
  } catch (error) {
    console.error(`the kept model ${name}`, error);
    return undefined;
  }
}

export function asModel({ parts, instances }: CadModel): PartModel | AssemblyModel {
  const named = Object.entries(parts).map(
    ([key, part]) => [key, { name: part.name, part: importedPart(part) }] as const,
  );
  const [only] = named;
  if (instances.length === 0 && only) return only[1].part;
  return { protos: Object.fromEntries(named), instances, mates: [] };
}
