// The features of a part as clients list them.
import type { Plain } from '../messages/records.ts';
import { isOverConstrained } from './sketch.ts';
import { type Feature, isAnnotation, type State } from './state.ts';

/** `failures` has the ids of features that can't be made. */
export const recordsOf = (
  { features, bar }: State,
  failures: ReadonlyMap<number, string> = new Map(),
): Plain<'FeatureData'>[] =>
  features.map((feature, at) => ({
    ID: feature.id,
    Status: at < bar || feature.suppressed ? statusOf(feature, failures) : 'RollBack',
    Type: feature.type,
    SubType: feature.subType ?? feature.type,
    Flag: feature.flag ?? 0,
    Name: feature.name,
    Index: feature.key,
    Opt: 'Add',
    Parent: parentOf(feature, features.slice(0, at)),
  }));

function statusOf({ id, suppressed, sketch }: Feature, failures: ReadonlyMap<number, string>): string {
  if (suppressed) return 'Suppressed';
  return failures.has(id) || isOverConstrained(sketch) ? 'Failed' : 'Normal';
}

/** By their parents, features and annotations are two chains. The first annotation has the parent -1. */
function parentOf(feature: Feature, before: readonly Feature[]): number {
  const kin = before.findLast(other => isAnnotation(other) === isAnnotation(feature));
  return kin?.id ?? (isAnnotation(feature) ? -1 : 0);
}
