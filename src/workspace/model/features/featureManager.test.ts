import { describe, expect, it } from 'vitest';
import type { Plain } from '../../../../service/model/messages/records.ts';
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { received } from '../testPart.ts';
import { FeatureManager } from './featureManager.ts';

/** A manager that has taken the entries in their order. */
function after(...entries: Plain<'FeatureData'>[]): FeatureManager {
  const manager = new FeatureManager();
  take(manager, ...entries);
  return manager;
}

function take(manager: FeatureManager, ...entries: Plain<'FeatureData'>[]): void {
  const message = received({ Data: { kind: 'IncrementalData', FeatureDatas: entries } });
  const data = ModelDataReader.getData<'IncrementalData'>(message);
  for (const entry of ModelDataReader.getFeatureDatasObjArray(data) ?? []) manager.parseFeature(entry);
}

const add = (ID: number, Parent: number, more: Plain<'FeatureData'> = {}) => ({
  ID,
  Parent,
  Type: 'Extrude',
  Opt: 'Add',
  ...more,
});
const plane = add(1, 0, { Type: 'DatumPlane', Index: 'XY' });
const tree = [plane, add(4, 1), add(5, 4), add(6, 5)];
const order = ({ featureList }: FeatureManager) => featureList.map(({ id }) => id);

describe('the feature tree', () => {
  it.each<[string, Plain<'FeatureData'>[], number[], number]>([
    ['keeps the order of the message', [], [4, 5, 6], 2],
    ['puts a feature right behind its parent', [add(7, 4)], [4, 7, 5, 6], 3],
    ['puts a feature after a default plane first', [add(7, 1)], [7, 4, 5, 6], 3],
    ['puts a feature of an unknown parent last', [add(7, 99)], [4, 5, 6, 7], 3],
    ['moves a feature down with its new parent', [{ ID: 4, Parent: 6, Opt: 'Update' }], [5, 6, 4], 2],
    ['moves a feature up with its new parent', [{ ID: 6, Parent: 4, Opt: 'Update' }], [4, 6, 5], 2],
    [
      'leaves a feature whose new parent is a default plane',
      [{ ID: 6, Parent: 1, Opt: 'Update' }],
      [4, 5, 6],
      2,
    ],
    ['takes a deleted feature back', [{ ID: 5, Opt: 'Delete' }, add(5, 4)], [4, 5, 6], 3],
  ])('%s', (_, entries, ids, rollIndex) => {
    const manager = after(...tree, ...entries);
    expect(order(manager)).toEqual(ids);
    expect(manager.rollIndex).toBe(rollIndex);
    expect(manager.stashList).toEqual([]);
  });
});

it.each([
  ['Add', 'Suppressed', { suppressed: true, rolledOff: false, normal: true }],
  ['Add', 'Failed', { suppressed: false, rolledOff: false, normal: false }],
  ['Update', 'RollBack', { suppressed: false, rolledOff: true, normal: true }],
  ['Edit', 'Failed', { suppressed: true, rolledOff: false, normal: false }],
  ['Edit', '', { suppressed: true, rolledOff: false, normal: true }],
])('%s with the status "%s" on a suppressed feature', (Opt, Status, state) => {
  const manager = after(add(4, 0, { Status: 'Suppressed' }), { ...add(4, 0), Opt, Status });
  expect(manager.getFeature(4)).toMatchObject(state);
});

it('tells what may be done with a feature', () => {
  const manager = after(add(4, 0, { Flag: 4 }), add(5, 4, { Flag: 3 }));
  expect(manager.getEditableFeature(4)).toBeNull();
  expect(manager.getEditableFeature(99)).toBeUndefined();
  expect(manager.getEditableFeature(5)).toMatchObject({
    canEdit: true,
    canDelete: false,
    canSuppress: false,
  });
});
