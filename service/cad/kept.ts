// Imported models as the kernel opens them, and the files in which the service keeps them.
import { deserialize, serialize } from 'node:v8';
import type { Files } from '../files.ts';
import type { AssemblySample, Sample } from '../model/samples/sample.ts';
import type { CadModel } from './CadModel.ts';
import { importedPart } from './importedPart.ts';

/** A document whose `sample` has this name opens the model. */
export const keepModel = (files: Files, name: string, model: CadModel): Promise<void> =>
  files.write(name, serialize(model));

export function keptSample(files: Files, name: string): Sample | AssemblySample | undefined {
  const content = files.read(name);
  if (!content) return undefined;
  try {
    return asSample(deserialize(content));
  } catch (error) {
    console.error(`the kept model ${name}`, error);
    return undefined;
  }
}

export function asSample({ parts, instances }: CadModel): Sample | AssemblySample {
  const samples = Object.entries(parts).map(
    ([key, part]) => [key, { name: part.name, part: importedPart(part) }] as const,
  );
  const [only] = samples;
  if (instances.length === 0 && only) return only[1].part;
  return { protos: Object.fromEntries(samples), instances, mates: [] };
}
