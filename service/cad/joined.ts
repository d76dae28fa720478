import { print, WORLD } from '../model/geometry/vector.ts';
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

/**
 * Many archives hold once more what else is in them: the parts of an assembly in files of their own, or anything as triangles
 * for printing. Those are hidden, not left out: some are newer.
 */
function isCopy(model: CadContent, models: readonly CadContent[]): boolean {
  const exact = models.filter(other => other !== model && !isLoose(other));
  const holders = isLoose(model) ? exact : exact.filter(({ instances }) => instances.length > 0);
  const parts = holders.flatMap(other => Object.values(other.parts));
  const pieces = parts.map(part => ({ title: part.name, parts: { part }, instances: [] }));
  const tolerance = isLoose(model) ? 0.01 : 1e-6;
  const isSame = (other: CadContent) =>
    other.title?.toLowerCase() === model.title?.toLowerCase() &&
    Math.abs(volumeOf(model) / volumeOf(other) - 1) < tolerance &&
    (isLoose(model) || cornersOf(model) === cornersOf(other));
  return [...holders, ...pieces].some(isSame);
}

const isLoose = ({ parts }: CadContent): boolean =>
  Object.values(parts).every(({ bodies }) => bodies.every(({ mesh }) => mesh));

/** A newer part of which only a hole has moved has the same volume. */
const cornersOf = ({ parts }: CadContent): string =>
  Object.values(parts)
    .flatMap(({ bodies }) => bodies.flatMap(({ vertices = [] }) => vertices.map(print)))
    .sort()
    .join(' ');

function volumeOf({ parts, instances }: CadContent): number {
  const shown = instances.length > 0 ? instances.map(({ proto = '' }) => parts[proto]) : Object.values(parts);
  const bodies = shown.flatMap(part => part?.bodies ?? []);
  return bodies.reduce((sum, { mass }) => sum + (mass?.volume ?? 0), 0);
}

/** Some programs call all that they write "Document" or "part". Then it is called like its file. Hidden copies don't count. */
function toldApart(model: CadContent, _: number, models: readonly CadContent[]): CadContent {
  const isAlone = models.every(
    other => other === model || other.name !== model.name || isCopy(other, [model]),
  );
  return isAlone ? model : { ...model, name: model.title };
}

/** The instances of a model, or its only part, under ids that no other model has. */
function rowsOf(model: CadContent, place: number, models: readonly CadContent[]): Placed[] {
  const { name = '', parts, instances } = model;
  const own = (key: string) => `${place}/${key}`;
  if (instances.length === 0) {
    const hidden = isCopy(model, models);
    return Object.keys(parts).map(key => ({ id: own(key), name, proto: own(key), frame: WORLD, hidden }));
  }
  return instances.map(({ proto, parent = '', ...instance }) => ({
    ...instance,
    id: own(instance.id),
    ...(proto !== undefined && { proto: own(proto) }),
    parent: own(parent),
  }));
}
