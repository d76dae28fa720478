/*
 * Sends commands to the sight glass sample through `runOnAssembly` and checks the answers and the
 * states they lead to. The first test applies each change message to a `Mirror` and compares it
 * with a second one built from a fresh load, so the two kinds of message must agree after every
 * step. Its steps depend on their order, since undo, redo and later commands work on what earlier
 * ones left. The other tests look at what stays visible after hiding, and at volumes and a
 * distance between mated faces. Each test makes a document of its own, so no state passes between
 * them.
 */
import { expect, it } from 'vitest';
import type { Plain, PlainMessage } from '../messages/records.ts';
import { sightGlass } from '../samples/sightGlass.ts';
import { AssemblyDocument } from './AssemblyDocument.ts';
import { runOnAssembly } from './commands.ts';
import { InstanceTree } from './state.ts';

/**
 * The config travels as JSON text. Steps that aim at a feature spread this command and put their
 * own `Hid` over the 0.
 */
const command = (Type: string, config: object = {}) => ({
  Type,
  Hid: 0,
  Config: JSON.stringify(config),
  FeatureUUID: '',
});
const Matrix = [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 100, 0];

/** What a client keeps of the instances, parts and mates: it takes a load whole and follows every change. */
class Mirror {
  readonly instances = new Map<string, Plain<'CompData'>>();
  readonly parts = new Map<string, Plain<'ProtoDataMessage'>>();
  readonly mates = new Map<string, Plain<'NewMatingData'>>();

  constructor({ Instances, ProtoDatas, Matings }: Plain<'AssemblyPartData'>) {
    // A load is followed as if everything in it had just been added, so a mirror is filled by the
    // same code whether from a load or from changes.
    this.follow({ AddInstances: Instances, ProtoDatas, AddMatings: Matings });
  }

  follow(change: Plain<'IncrementalCompData'>): void {
    // Mates of one feature share its FID, so only the pair tells them apart.
    const keyOf = ({ FID, MID }: Plain<'NewMatingData'>) => `${FID}/${MID}`;
    // Removals come before what is sent anew, so an id found in both lists ends up present. Lists
    // that a message leaves out count as empty.
    for (const id of change.DelProtos ?? []) this.parts.delete(id);
    for (const part of change.ProtoDatas ?? []) this.parts.set(part.Id ?? '', part);
    for (const id of change.DelInstances ?? []) this.instances.delete(id);
    for (const instance of [...(change.ModInstances ?? []), ...(change.AddInstances ?? [])])
      this.instances.set(instance.Id ?? '', instance);
    for (const mate of change.DelMatings ?? []) this.mates.delete(keyOf(mate));
    for (const mate of [...(change.AddMatings ?? []), ...(change.ModMatings ?? [])])
      this.mates.set(keyOf(mate), mate);
  }
}

const all = (document: AssemblyDocument) => document.load().Data as Plain<'AssemblyPartData'>;

it('tells changes that lead to what a fresh load brings', () => {
  const document = new AssemblyDocument(sightGlass);
  // The last feature of the type is the newest: after 'mate the guard' this finds the mate just
  // made, not the one that the sample came with.
  const feature = (type: string) => document.state.own.features.findLast(known => known.type === type)?.id;
  const hide = (config: object) =>
    command('setEntityVisible', { EntityType: 'instance', IsVisible: 0, ...config });
  const mate = {
    Type: 'distance',
    Name: '距离1',
    MIns: '60',
    MEle: 1,
    RIns: '1',
    REle: 1,
    Offset: 5,
    Matrix,
  };
  // Each command is a function, so that it is made when its turn comes. 'shift the mate' needs
  // this, as the feature it names doesn't exist until the step before has run. The last entry is
  // the mode expected in the answer.
  const steps: [string, () => ReturnType<typeof command>, PlainMessage['Mode']][] = [
    ['load the plug', () => command('replaceInstance', { InstanceId: '61', ProtoId: 'plug' }), 'edit'],
    [
      'insert a nut',
      () => command('insertInstance', { ProtoId: 'nut', Name: '螺母', Parent: '10', Matrix }),
      'create',
    ],
    ['insert a guard', () => command('insertInstance', { ProtoId: 'guard', Name: '护罩', Matrix }), 'create'],
    ['move a flange', () => command('moveInstance', { InstanceId: '2', Matrix }), 'edit'],
    [
      'turn the wheel into a nut',
      () => command('replaceInstance', { InstanceId: '14', ProtoId: 'nut' }),
      'edit',
    ],
    ['mate the guard', () => command('createSingleMating', mate), 'create'],
    [
      'shift the mate',
      () => ({ ...command('editSingleMating', { Offset: 8 }), Hid: feature('Mate') ?? 0 }),
      'edit',
    ],
    ['hide the rods', () => hide({ EntityIds: ['instance20'] }), 'attribute'],
    ['leave only the tube', () => hide({ EntityIds: ['instance12'], IsExcept: 1 }), 'attribute'],
    ['delete the rods', () => command('deleteInstance', { InstanceId: '20' }), 'deleteEntity'],
    ['undo that', () => command('undo'), 'undo'],
    ['undo the hiding', () => command('undo'), 'undo'],
    ['redo the hiding', () => command('redo'), 'redo'],
    [
      'change all flanges',
      () => ({ ...command('suppressInPart', { ProtoId: 'flange', Suppressed: true }), Hid: 7 }),
      'edit',
    ],
    ['delete a mated flange', () => command('deleteInstance', { InstanceId: '1' }), 'deleteEntity'],
    ['undo that', () => command('undo'), 'undo'],
    ['undo the flanges', () => command('undo'), 'undo'],
  ];

  // Loaded once and from then on fed only with changes, so something that one message left out
  // would still show in later steps.
  const mirror = new Mirror(all(document));
  for (const [title, entry, mode] of steps) {
    // One command in each run makes each change a step of its own, which the undo and redo entries
    // count on.
    const answer = runOnAssembly(document, [entry()]);
    // The title is compared along with the rest so that a failure names its step.
    expect([title, answer.Mode, answer.Error]).toEqual([title, mode, undefined]);
    mirror.follow(answer.Data as Plain<'IncrementalCompData'>);
    // A fresh load after every step is the measure; checking only at the end could miss a wrong
    // message that a later undo covers up.
    const { instances, parts, mates } = new Mirror(all(document));
    expect(mirror.instances, title).toEqual(instances);
    expect(mirror.mates, title).toEqual(mates);
    expect(mirror.parts, title).toEqual(parts);
  }
});

it.each([
  ['all but one, without what that sits in', { IsExcept: 1, EntityIds: ['instance12'] }, ['10', '12']],
  ['all, and each comes back with what sits in it', { IsAll: 1, EntityIds: [] }, []],
])('hides %s', (_, chosen, left) => {
  const document = new AssemblyDocument(sightGlass);
  const show = (IsVisible: 0 | 1, config: object) =>
    runOnAssembly(document, [command('setEntityVisible', { EntityType: 'instance', IsVisible, ...config })]);
  // Asks the tree and not the `hidden` flags, because an instance with no flag of its own is still
  // out of sight when an outer one is hidden.
  const shown = () => {
    const tree = new InstanceTree(document.state);
    return document.state.instances.map(({ id }) => id).filter(id => tree.isShown(id));
  };
  show(0, chosen);
  // Sparing '12' also leaves '10', which '12' sits in; without that, '12' couldn't be seen either.
  expect(shown()).toEqual(left);
  show(1, { EntityIds: ['instance20'] });
  // Only '20' was named, yet '21' and '22' must return with it, which works only if hiding put no
  // flag on them. Others may be shown as well.
  expect(shown()).toEqual(expect.arrayContaining([...left, '20', '21', '22']));
});

it('weighs instances with what they hold, and measures where they stand', () => {
  const document = new AssemblyDocument(sightGlass);
  const ask = (name: string, config: object) => runOnAssembly(document, [command(name, config)]).Data;
  // Ids go in single quotes, as the question expects, and an answer without a volume counts as 0.
  const volume = (...ids: string[]) =>
    (ask('QueryMassProperties', { InstanceIds: ids.map(id => `'${id}'`) }) as Plain<'MassPropertyData'>)
      .Volume ?? 0;
  // Two instances of equal size must weigh the same wherever they stand.
  expect(volume('2')).toBeCloseTo(volume('1'), 3);
  // Instance '20' weighs what sits in it: eight sets, each of one piece like '22' and two like
  // '23'.
  expect(volume('20')).toBeCloseTo(8 * (volume('22') + 2 * volume('23')), 3);
  // A hidden instance counts only when it is asked for, one that isn't loaded never.
  expect([volume('60'), volume('61')]).toEqual([0, 0]);

  // The faces that mate touch, although each part has its own coordinates.
  const { MIns = '', MEle, RIns = '', REle } = all(document).Matings?.[2] ?? {};
  const way = ask('getMeasureInfo', { GeomIds: [MEle, REle], InstanceIds: [MIns, RIns] });
  expect(way).toMatchObject({ Value: { Distance: expect.closeTo(0, 6) } });
});
