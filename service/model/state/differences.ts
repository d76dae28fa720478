// Finds what differs between two contents of a part. A message tells it to clients that show the first one.
import type { Plain } from '../messages/records.ts';
import type { Content } from './content.ts';
import { keyOf } from './state.ts';

type Difference<Id, T> = { added: T[]; changed: T[]; removed: Id[] };

export function compare<Id, T>(
  before: ReadonlyMap<Id, T>,
  after: ReadonlyMap<Id, T>,
  differ: (old: T, record: T) => boolean = differs,
): Difference<Id, T> {
  const difference: Difference<Id, T> = { added: [], changed: [], removed: [] };
  if (before === after) return difference;
  for (const [id, record] of after) {
    const old = before.get(id);
    if (old === undefined) difference.added.push(record);
    else if (differ(old, record)) difference.changed.push(record);
  }
  for (const id of before.keys()) if (!after.has(id)) difference.removed.push(id);
  return difference;
}

const isMissing = (value: unknown) => value === undefined || value === false;

/** Records hold thousands of numbers: this stops at the first that differs. Missing fields count as false. */
export function differs(a: unknown, b: unknown): boolean {
  if (Object.is(a, b) || a === b) return false;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return !(isMissing(a) && isMissing(b));
  if (isTable(a) && isTable(b)) return differs([...a], [...b]);
  if (isList(a) && isList(b)) {
    if (a.length !== b.length) return true;
    for (let i = 0; i < a.length; i += 1) if (differs(a[i], b[i])) return true;
    return false;
  }
  const [old, record] = [a, b] as Record<string, unknown>[];
  return Object.keys({ ...old, ...record }).some(key => differs(old?.[key], record?.[key]));
}

const isTable = (value: object): value is Iterable<unknown> => value instanceof Map || value instanceof Set;

const isList = (value: object): value is ArrayLike<unknown> =>
  Array.isArray(value) || ArrayBuffer.isView(value);

/** Every element that an entity's topology names. */
export function elementsOf({ TopoData = {} }: Plain<'EntityData'>): number[] {
  return Object.values(TopoData)
    .flatMap(list => (Array.isArray(list) ? list : []))
    .map((entry: { ID?: number }) => entry.ID ?? 0);
}

function featureChanges(before: Content['features'], after: Content['features']): Plain<'FeatureData'>[] {
  const known = new Map(before.map(feature => [feature.ID, feature]));
  const left = new Set(after.map(feature => feature.ID));
  return [
    ...before.filter(({ ID }) => !left.has(ID)).map(({ ID, Type }) => ({ ID, Type, Opt: 'Delete' })),
    ...after.flatMap(feature => {
      const old = known.get(feature.ID);
      if (!old) return [feature];
      return differs(old, feature) ? [{ ...feature, Opt: 'Update' }] : [];
    }),
  ];
}

export function changes(before: Content, after: Content): Plain<'IncrementalData'> {
  const elements = compare(before.elements, after.elements);
  // A body is sent again when one of its pieces is, because clients bind the pieces when the body arrives.
  const touched = new Set([...elements.added, ...elements.changed].map(({ ID }) => ID));
  const entities = compare(
    before.entities,
    after.entities,
    (old, entity) => differs(old, entity) || elementsOf(entity).some(id => touched.has(id)),
  );
  return {
    kind: 'IncrementalData',
    FeatureDatas: featureChanges(before.features, after.features),
    AddElements: elements.added,
    ModElements: elements.changed,
    DelElements: elements.removed,
    AddEntities: entities.added,
    ModEntities: entities.changed,
    DelEntities: entities.removed,
    ...variableChanges(before.variables, after.variables),
  };
}

export function variableChanges(before: Content['variables'], after: Content['variables']) {
  const byKey = (list: Content['variables']) => new Map(list.map(variable => [keyOf(variable), variable]));
  const old = byKey(before);
  const { added, changed, removed } = compare(old, byKey(after));
  const oldName = (key = '') => old.get(key)?.VariableName;
  return {
    AddVariables: added,
    ModVariables: changed.map(variable => ({
      ...variable,
      VariableName: oldName(keyOf(variable)),
      NewName: variable.VariableName,
    })),
    DelVariables: removed.map(key => ({ VariableName: oldName(key) })),
  };
}

export const isEmpty = ({ kind, ...lists }: Plain<'IncrementalData'>): boolean =>
  Object.values(lists).every(list => list.length === 0);
