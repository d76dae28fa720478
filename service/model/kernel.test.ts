import { expect, it } from 'vitest';
import { Kernel, type KernelCommand } from './kernel.ts';
import type { Plain } from './records.ts';

/** What a client keeps: it takes a load whole and follows every change. */
class Mirror {
  readonly elements = new Map<number | undefined, unknown>();
  readonly entities = new Map<number | undefined, unknown>();
  readonly features = new Map<number | undefined, unknown>();

  constructor(load: Plain<'AssemblyPartData'>) {
    for (const record of load.Elements ?? []) this.elements.set(record.ID, record);
    for (const record of load.Entities ?? []) this.entities.set(record.ID, record);
    for (const record of load.FeatureDatas ?? []) this.features.set(record.ID, { ...record, Opt: '' });
  }

  follow(change: Plain<'IncrementalData'>): this {
    for (const id of change.DelElements as number[]) this.elements.delete(id);
    for (const id of change.DelEntities as number[]) this.entities.delete(id);
    for (const record of [...(change.AddElements ?? []), ...(change.ModElements ?? [])])
      this.elements.set(record.ID, record);
    for (const record of [...(change.AddEntities ?? []), ...(change.ModEntities ?? [])])
      this.entities.set(record.ID, record);
    for (const record of change.FeatureDatas ?? [])
      if (record.Opt === 'Delete') this.features.delete(record.ID);
      else this.features.set(record.ID, { ...record, Opt: '' });
    return this;
  }
}

const command = (Type: string, Hid = 0, config?: object): KernelCommand => ({
  Type,
  Hid,
  Config: config ? JSON.stringify(config) : null,
  FeatureUUID: '',
});

it('tells changes that lead to what a fresh load brings', () => {
  const kernel = new Kernel();
  const load = () => new Mirror(kernel.document('flange').load().Data as Plain<'AssemblyPartData'>);
  const mirror = load();
  const steps = [
    command('suppressFeature', 7),
    command('rollBack', 5),
    command('undo'),
    command('undo'),
    command('redo'),
    command('setEntityVisible', 0, {
      EntityIds: ['disc'],
      IsVisible: 0,
      EntityType: 'solid',
      IsAll: 0,
      IsExcept: 0,
    }),
    command('deleteFeature', 6),
    command('unsuppressFeature', 7),
  ];
  for (const step of steps) {
    const answer = kernel.run('flange', [step]);
    expect(answer.Status).toBe(0);
    mirror.follow(answer.Data as Plain<'IncrementalData'>);
    const fresh = load();
    expect([...mirror.elements].sort()).toEqual([...fresh.elements].sort());
    expect(mirror.entities).toEqual(fresh.entities);
    expect(mirror.features).toEqual(fresh.features);
  }
});
