import { WORLD } from '../model/geometry/vector.ts';
import type { Placed } from '../model/part/models.ts';
import type { CadContent } from './CadModel.ts';

/** Puts several models into one assembly, each where its own file places it. */
export function joined(models: readonly CadContent[]): CadContent {
  const [only] = models;
  if (only && models.length === 1) return only;
  const numbers = new Map<string, string>();
  const numberOf = (id: string) => {
    const number = numbers.get(id) ?? String(numbers.size + 1);
    numbers.set(id, number);
    return number;
  };
  const renamed = models.map(({ parts, instances }, place) => {
    const own = (key: string) => `${place}/${key}`;
    const alone = Object.entries(parts).map(([key, { name }]) => ({
      id: key,
      name,
      proto: key,
      frame: WORLD,
    }));
    return {
      parts: Object.entries(parts).map(([key, part]) => [own(key), part] as const),
      instances: (instances.length ? instances : alone).map(
        (instance: Placed): Placed => ({
          ...instance,
          id: numberOf(own(instance.id)),
          ...(instance.proto !== undefined && { proto: own(instance.proto) }),
          ...(instance.parent !== undefined && { parent: numberOf(own(instance.parent)) }),
        }),
      ),
    };
  });
  return {
    parts: Object.fromEntries(renamed.flatMap(({ parts }) => parts)),
    instances: renamed.flatMap(({ instances }) => instances),
  };
}
