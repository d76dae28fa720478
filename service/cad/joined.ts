import { WORLD } from '../model/geometry/vector.ts';
import type { Placed } from '../model/part/models.ts';
import type { CadContent } from './CadModel.ts';

/** Puts several models into one assembly, each where its own file places it. Assemblies become sub-assemblies. */
export function joined(read: readonly CadContent[]): CadContent {
  const models = read.map(toldApart);
  const [only] = models;
  if (only && models.length === 1) return only;
  const rows = models.map(rowsOf);
  /** Comments and steps of users name what is in the files by these numbers, so the files themselves come last. */
  const numbers = new Map(
    [...rows.flat(), ...models.map((_, place) => ({ id: `${place}/` }))].map(({ id }, i) => [
      id,
      String(i + 1),
    ]),
  );
  const numbered = ({ parent, ...row }: Placed): Placed => ({
    ...row,
    id: numbers.get(row.id) ?? '',
    ...(parent !== undefined && { parent: numbers.get(parent) }),
  });
  return {
    parts: Object.fromEntries(
      models.flatMap(({ parts }, place) =>
        Object.entries(parts).map(([key, part]) => [`${place}/${key}`, part] as const),
      ),
    ),
    instances: models.flatMap(({ name = '', instances }, place) => [
      ...(instances.length > 0 ? [numbered({ id: `${place}/`, name, frame: WORLD })] : []),
      ...(rows[place] ?? []).map(numbered),
    ]),
  };
}

/** Some programs call all that they write "Document" or "part". Then it is called like its file. */
function toldApart(model: CadContent, _: number, models: readonly CadContent[]): CadContent {
  const isAlone = models.every(other => other === model || other.name !== model.name);
  return isAlone ? model : { ...model, name: model.title };
}

/** The instances of a model, or its only part, under ids that no other model has. */
function rowsOf({ name = '', parts, instances }: CadContent, place: number): Placed[] {
  const own = (key: string) => `${place}/${key}`;
  if (instances.length === 0)
    return Object.keys(parts).map(key => ({ id: own(key), name, proto: own(key), frame: WORLD }));
  return instances.map(({ proto, parent = '', ...instance }) => ({
    ...instance,
    id: own(instance.id),
    ...(proto !== undefined && { proto: own(proto) }),
    parent: own(parent),
  }));
}
