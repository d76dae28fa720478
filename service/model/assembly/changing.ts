// The commands that change an assembly.
import { type Parameters, Refusal } from '../commands/command.ts';
import { frameOf } from '../geometry/vector.ts';
import type { Placed } from '../part/models.ts';
import { changeFeature, type Feature, type State, withFeature, withoutFeature } from '../state/state.ts';
import type { Contents } from './messages.ts';
import { type Assembly, InstanceTree, insertion, type Mate } from './state.ts';

/**
 * A change returns a new assembly and shares what it didn't touch with the old one. That sharing
 * matters: `partChanges` tells an altered part by identity, and undo needs the old state intact.
 * Throwing a `Refusal` drops the whole list of commands before any of it reaches the document.
 */
type Change = (assembly: Assembly, parameters: Parameters, contents: Contents) => Assembly;

function changed(assembly: Assembly, id: string, change: Partial<Placed>): Assembly {
  // Without this check an unknown id would give back an unchanged list, and the command would seem
  // to have worked.
  if (!assembly.instances.some(instance => instance.id === id)) throw new Refusal('实例不存在');
  const instances = assembly.instances.map(instance =>
    instance.id === id ? { ...instance, ...change } : instance,
  );
  return { ...assembly, instances };
}

function withoutOwn({ own, ...assembly }: Assembly, feature: string): Assembly {
  // Nothing found leaves the own state as it is. That is the case for an instance inside another,
  // which has no feature of its own.
  const id = own.features.find(({ key }) => key === feature)?.id;
  return { ...assembly, own: id === undefined ? own : withoutFeature(own, id) };
}

function withOwn({ own }: Assembly, feature: Omit<Feature, 'id'>): State {
  // One above the highest id in use: 1, 4 and 7 give 8, and gaps aren't filled.
  const id = Math.max(...own.features.map(known => known.id)) + 1;
  return withFeature(own, { ...feature, id });
}

const showInstances: Change = (assembly, { EntityIds, IsVisible, IsAll, IsExcept }) => {
  const tree = new InstanceTree(assembly);
  // The client names an instance by the `Index` it was sent, such as 'instance12', not by the bare
  // id.
  const named = assembly.instances.map(({ id }) => id).filter(id => EntityIds.includes(`instance${id}`));
  // An instance shows only while everything that it sits in is shown.
  const spared = new Set([...tree.within(named), ...named.flatMap(id => tree.path(id))]);
  // `IsAll` outranks `IsExcept`, and `IsExcept` outranks the plain list.
  const isMeant = (instance: Placed) =>
    IsAll || (IsExcept ? !spared.has(instance) : named.includes(instance.id));
  // What sits in a hidden instance is hidden with it, and shows again with it.
  const isInside = ({ parent }: Placed) => tree.path(parent).some(isMeant);
  // Hiding marks only the outermost of the instances meant, while showing clears the mark on every
  // one meant. With '21' inside '20', hiding all marks '20' alone, so showing '20' later brings
  // '21' back too.
  const instances = assembly.instances.map(instance =>
    isMeant(instance) && (IsVisible || !isInside(instance)) ? { ...instance, hidden: !IsVisible } : instance,
  );
  return { ...assembly, instances };
};

const showPlanes: Change = (assembly, { EntityIds, IsVisible, IsAll }, contents) => {
  // Works on a copy, since the old state may still be needed for undo.
  const shown = new Map(assembly.own.shown);
  for (const [id, { TID }] of contents.own(assembly.own).entities)
    if (IsAll || EntityIds.includes(TID)) shown.set(id, Boolean(IsVisible));
  return { ...assembly, own: { ...assembly.own, shown } };
};

const insert: Change = (assembly, { ProtoId, Name, Parent, Matrix }) => {
  // Ids must be numerals for this to work: with '61' as the highest the new one is '62'. The 0
  // lets an empty assembly start at '1'.
  const id = String(Math.max(0, ...assembly.instances.map(instance => Number(instance.id))) + 1);
  const placed = {
    id,
    name: Name,
    proto: ProtoId,
    frame: frameOf(Matrix),
    ...(Parent && { parent: Parent }),
  };
  const feature = { key: insertion(id), type: 'Insert', name: `插入 ${Name}` };
  // Only an instance at the top gets a feature. One inside another is later reported with the
  // feature of its outermost instance.
  return {
    ...assembly,
    instances: [...assembly.instances, placed],
    own: Parent ? assembly.own : withOwn(assembly, feature),
  };
};

const remove: Change = (assembly, { InstanceId }) => {
  // Worked out from the tree as it was, so that everything inside the instance goes with it.
  const gone = new Set(new InstanceTree(assembly).within([InstanceId]).map(({ id }) => id));
  // The spread has to come first, because the filtered lists below replace the ones it brings. A
  // mate goes when either of its ends is gone.
  return {
    ...withoutOwn(assembly, insertion(InstanceId)),
    instances: assembly.instances.filter(({ id }) => !gone.has(id)),
    mates: assembly.mates.filter(({ moving, reference }) => !gone.has(moving[0]) && !gone.has(reference[0])),
  };
};

/** The moving instance goes to where the mate holds it. */
const mate: Change = (assembly, { Type, Name, MIns, MEle, RIns, REle, Offset, Matrix }) => {
  // Counts the mate features there are, so the second one is named 配合2.
  const count = assembly.own.features.filter(({ type }) => type === 'Mate').length + 1;
  const feature = { key: `mate${assembly.own.features.length}`, type: 'Mate', name: `配合${count}` };
  const ends: Pick<Mate, 'moving' | 'reference'> = { moving: [MIns, MEle], reference: [RIns, REle] };
  const made: Mate = { feature: feature.key, index: 0, type: Type, name: Name, offset: Offset, ...ends };
  // `changed` refuses an unknown moving instance and sets its new place. It leaves `own` alone, so
  // adding the feature to the earlier own state loses nothing.
  return {
    ...changed(assembly, MIns, { frame: frameOf(Matrix) }),
    mates: [...assembly.mates, made],
    own: withOwn(assembly, feature),
  };
};

/**
 * Commands name a feature by its number, mates by its key; this joins the two.
 */
const isOf = (assembly: Assembly, id: number) => (mate: Mate) =>
  assembly.own.features.some(feature => feature.id === id && feature.key === mate.feature);

/** A change in a part changes all its instances. */
const suppressInPart: Change = (assembly, { ProtoId, Hid, Suppressed }) => {
  const definition = assembly.definitions.get(ProtoId);
  if (!definition) throw new Refusal('零件不存在');
  const part = changeFeature(definition.part, Hid, { suppressed: Suppressed });
  // The map is copied and the part is a new object, so the part is sent anew while the earlier
  // state keeps the old one.
  return { ...assembly, definitions: new Map(assembly.definitions).set(ProtoId, { ...definition, part }) };
};

/** Each command has the operation that its reply names. */
export const changing: Record<string, readonly [mode: string, change: Change]> = {
  setEntityVisible: [
    'attribute',
    (assembly, parameters, contents) =>
      (parameters.EntityType === 'instance' ? showInstances : showPlanes)(assembly, parameters, contents),
  ],
  insertInstance: ['create', insert],
  moveInstance: [
    'edit',
    (assembly, { InstanceId, Matrix }) => changed(assembly, InstanceId, { frame: frameOf(Matrix) }),
  ],
  /** Puts another part in its place, or loads the one that wasn't loaded. */
  replaceInstance: [
    'edit',
    (assembly, { InstanceId, ProtoId }) => changed(assembly, InstanceId, { proto: ProtoId, unloaded: false }),
  ],
  deleteInstance: ['deleteEntity', remove],
  createSingleMating: ['create', mate],
  editSingleMating: [
    'edit',
    (assembly, { Hid, Offset }) => {
      // All mates of the feature get the offset, which for the key 'mate' can be several. A number
      // that fits no mate alters none.
      const isMeant = isOf(assembly, Hid);
      const mates = assembly.mates.map(mate => (isMeant(mate) ? { ...mate, offset: Offset } : mate));
      return { ...assembly, mates };
    },
  ],
  suppressInPart: ['edit', suppressInPart],
};
