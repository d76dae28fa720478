// What messages say of an assembly: all of it, or what changed.
import { numbers } from '../geometry/vector.ts';
import type { Twice } from '../measuring/measurableIn.ts';
import { EntityKind } from '../messages/kinds.ts';
import type { Plain } from '../messages/records.ts';
import type { Placed } from '../part/models.ts';
import type { Content } from '../state/content.ts';
import { changes, compare } from '../state/differences.ts';
import type { State } from '../state/state.ts';
import { type Assembly, type Definition, InstanceTree, insertion, type Mate } from './state.ts';

/** What the features of the assembly and of its parts make. */
export type Contents = {
  own(state: State): Content;
  part(proto: string, state: State): Content;
  /** The part as it is measured. */
  twice(proto: string, state: State): Twice;
};

/**
 * Uses the same `placements`, `matings` and `protoData` as `assemblyChanges`, so a record looks
 * the same whether it comes in a load or in a change. Keep it so: clients put changes on top of a
 * load.
 */
export function wholeAssembly(assembly: Assembly, contents: Contents): Plain<'AssemblyPartData'> {
  const { features, elements, entities } = contents.own(assembly.own);
  return {
    kind: 'AssemblyPartData',
    Instances: [...placements(assembly).values()],
    Matings: [...matings(assembly).values()],
    FeatureDatas: features,
    InstanceTree: branches(assembly.instances),
    Elements: [...elements.values()],
    Entities: [...entities.values()],
    ProtoDatas: [...shownParts(assembly)].map(([id, definition]) => protoData(id, definition, contents)),
  };
}

export function assemblyChanges(
  before: Assembly,
  after: Assembly,
  contents: Contents,
): Plain<'IncrementalCompData'> {
  // The records are compared, not the instances, so a difference in something derived, such as the
  // `FeatureId`, is reported too.
  const instances = compare(placements(before), placements(after));
  // `compare` gives only keys for what was removed, while the message carries whole mates; they
  // are looked up in the state before, the only one that still has them.
  const mates = compare(matings(before), matings(after));
  // The fields after the two spreads win over any of the same name, which is why `kind` stands
  // below them.
  return {
    ...changes(contents.own(before.own), contents.own(after.own)),
    ...partChanges(before, after, contents),
    kind: 'IncrementalCompData',
    AddInstances: instances.added,
    ModInstances: instances.changed,
    DelInstances: instances.removed,
    AddMatings: mates.added,
    ModMatings: mates.changed,
    DelMatings: mates.removed.flatMap(key => matings(before).get(key) ?? []),
  };
}

/** A part that has changed is sent anew under its old id. */
function partChanges(before: Assembly, after: Assembly, contents: Contents): Plain<'IncrementalCompData'> {
  const [old, now] = [shownParts(before), shownParts(after)];
  // Parts are compared by identity, so a command that leaves a part alone must pass on the same
  // object. A part that wasn't shown before has no old one to match and is sent as well.
  const sent = [...now].filter(([id, { part }]) => old.get(id)?.part !== part);
  return {
    AddProtos: sent.map(([Id, { name: Name }]) => ({
      Id,
      Name,
      DocId: Id,
      VersionId: '1',
      IsPartData: true,
    })),
    ProtoDatas: sent.map(([id, definition]) => protoData(id, definition, contents)),
    DelProtos: [...old.keys()].filter(id => !now.has(id)),
  };
}

/** Parts come with the first loaded instance that shows them and go with the last. */
function shownParts({ instances, definitions }: Assembly): Map<string, Definition> {
  // An instance without a proto puts undefined in the set, which matches no definition.
  const shown = new Set(instances.filter(({ unloaded }) => !unloaded).map(({ proto }) => proto));
  // Follows the order of the definitions, not that of the instances.
  return new Map([...definitions].filter(([id]) => shown.has(id)));
}

function protoData(Id: string, { name, part }: Definition, contents: Contents): Plain<'ProtoDataMessage'> {
  const { features, elements, entities } = contents.part(Id, part);
  const documents = { Id, DocId: Id, VersionId: '1', Name: name };
  // An entity doesn't carry the type of its drawing. It is found through the entity's first
  // element, so the types are gathered by element id beforehand.
  const drawings = new Map([...elements.values()].map(({ ID, DimensionData }) => [ID, DimensionData?.Type]));
  return {
    ...documents,
    FeatureDatas: features,
    Elements: [...elements.values()].map(element => ({
      ...element,
      T: inAssembly(element.T, element.DimensionData?.Type),
    })),
    Entities: [...entities.values()].map(entity => ({
      ...entity,
      Type: inAssembly(entity.Type, drawings.get(entity.TopoData?.Elements?.[0]?.ID)),
    })),
  };
}

/**
 * In messages an annotation becomes one of the other two kinds: a drawing type that begins with
 * 'Label' gives a label, any other, or none, a dimension. Kinds that aren't annotations stay as
 * they are.
 */
const { DIMENSION, LABEL, ANNOTATION } = EntityKind;

/** Dimensions and labels of a part have kinds of their own there. */
const inAssembly = (kind: number | undefined, drawing = '') =>
  kind === ANNOTATION ? (drawing.startsWith('Label') ? LABEL : DIMENSION) : kind;

/**
 * 0 stands for a key that no feature has.
 */
const featureId = ({ own }: Assembly, key: string): number =>
  own.features.find(feature => feature.key === key)?.id ?? 0;

function placements(assembly: Assembly): Map<string, Plain<'CompData'>> {
  const tree = new InstanceTree(assembly);
  // Gathered once, so that the features needn't be searched again for every instance.
  const features = new Map(assembly.own.features.map(({ key, id }) => [key, id]));
  return new Map(
    assembly.instances.map(instance => {
      const { id, name, proto, parent, frame, fix, hidden, unloaded } = instance;
      // The feature is that of the outermost instance, as only those at the top have one. For '21'
      // inside '20' the path ends with '20', so the key is 'insert20'.
      const record: Plain<'CompData'> = {
        Id: id,
        Name: name,
        ProtoId: proto ?? '',
        Mat: numbers(frame),
        Visible: !hidden,
        Fix: fix ?? false,
        Status: unloaded ? 'Unloaded' : 'Normal',
        Index: `instance${id}`,
        Parent: parent ?? '',
        FeatureId: features.get(insertion(tree.path(id).at(-1)?.id ?? '')),
        IsValid: 1,
      };
      return [id, record];
    }),
  );
}

/**
 * The index counts only within its feature, so the key needs both, as in 'mate/2'.
 */
const matings = (assembly: Assembly): Map<string, Plain<'NewMatingData'>> =>
  new Map(assembly.mates.map(mate => [`${mate.feature}/${mate.index}`, mating(assembly, mate)]));

const mating = (assembly: Assembly, mate: Mate): Plain<'NewMatingData'> => ({
  FID: featureId(assembly, mate.feature),
  Index: mate.feature,
  MID: mate.index,
  Type: mate.type,
  Name: mate.name,
  MIns: mate.moving[0],
  MEle: mate.moving[1],
  RIns: mate.reference[0],
  REle: mate.reference[1],
  MPos: [0, 0, 0],
  RPos: [0, 0, 0],
  Offset: mate.offset ?? 0,
});

function branches(instances: readonly Placed[]): Plain<'InstanceNode'>[] {
  // Groups the instances by what they sit in, with '' for the top, so the tree can be built
  // without searching the list for each branch. Siblings keep the order of the list.
  const inside = new Map<string, Placed[]>();
  for (const instance of instances) {
    const siblings = inside.get(instance.parent ?? '') ?? [];
    siblings.push(instance);
    inside.set(instance.parent ?? '', siblings);
  }
  // Calls itself for each child; an id that nothing sits in gives an empty list, which ends the
  // descent.
  const branch = (id: string): Plain<'InstanceNode'>[] =>
    (inside.get(id) ?? []).map(child => ({ Id: child.id, Name: child.name, Children: branch(child.id) }));
  return branch('');
}
