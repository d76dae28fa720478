// One assembly as the modelling kernel holds it: part definitions, their placements and the mates between them.
import { compare } from './changes.ts';
import { History } from './History.ts';
import type { Mesh } from './mesh.ts';
import type { Content } from './PartBuilder.ts';
import { PartDocument } from './PartDocument.ts';
import type { Plain, PlainMessage } from './records.ts';
import type { AssemblySample, Placed } from './samples/sample.ts';
import { type Frame, numbers, place, pointsOf, turn, type Vec3, WORLD, within } from './vector.ts';

const [ASSEMBLY, FACE] = [2, 19];

type Instance = Placed & { readonly hidden?: boolean };
export type Instances = readonly Instance[];

export class AssemblyDocument {
  readonly history: History<Instances>;
  private readonly sample: AssemblySample;
  /** The assembly's own features and datum planes. */
  private readonly own = new PartDocument({
    features: [
      { key: 'insert', type: 'InsertComponent', name: '插入零部件' },
      { key: 'mate', type: 'Mate', name: '配合' },
    ],
    build: () => {},
  });
  private readonly protos: ReadonlyMap<string, Content>;

  constructor(sample: AssemblySample) {
    this.sample = sample;
    this.history = new History<Instances>(sample.instances);
    this.protos = new Map(
      Object.entries(sample.protos).map(([id, { part }]) => [id, new PartDocument(part).content]),
    );
  }

  get instances(): Instances {
    return this.history.current;
  }

  load(): PlainMessage {
    const { features, elements, entities } = this.own.content;
    return {
      ...this.frame('loadDoc'),
      Data: {
        kind: 'AssemblyPartData',
        Instances: this.instances.map(instance => this.placement(instance)),
        Matings: this.matings(),
        FeatureDatas: features,
        InstanceTree: this.branch(),
        Elements: [...elements.values()],
        Entities: [...entities.values()],
        ProtoDatas: [...this.protos].map(([Id, content]) => ({
          Id,
          DocId: Id,
          VersionId: '1',
          Name: this.sample.protos[Id]?.name,
          FeatureDatas: content.features,
          Elements: [...content.elements.values()],
          Entities: [...content.entities.values()],
        })),
      },
    };
  }

  /** What has changed since the instances were these. */
  changesSince(before: Instances, Mode: string): PlainMessage {
    const known = (instances: Instances) => new Map(instances.map(instance => [instance.id, instance]));
    const { added, changed, removed } = compare(known(before), known(this.instances));
    return {
      ...this.frame(Mode),
      Data: {
        kind: 'IncrementalCompData',
        AddInstances: added.map(instance => this.placement(instance)),
        ModInstances: changed.map(instance => this.placement(instance)),
        DelInstances: removed,
      },
    };
  }

  /** An element of an instance's part, where the instance stands. */
  element(id: number, instanceId: string): Plain<'ElementData'> | undefined {
    const instance = this.instances.find(known => known.id === instanceId);
    const element = this.protos.get(instance?.proto ?? '')?.elements.get(id);
    return element && instance && inSpace(element, this.world(instance));
  }

  /** The faces of instances with all that they hold; of the whole assembly when none is named. */
  faces(ids: readonly string[], hidden: boolean): Mesh[] {
    const asked = (instance: Instance | undefined): boolean =>
      instance !== undefined && (ids.includes(instance.id) || asked(this.parentOf(instance)));
    return this.instances
      .filter(instance => (ids.length === 0 || asked(instance)) && (hidden || !instance.hidden))
      .flatMap(instance => {
        const elements = this.protos.get(instance.proto ?? '')?.elements.values() ?? [];
        const faces = [...elements].filter(({ T }) => T === FACE);
        return faces.flatMap(face => inSpace(face, this.world(instance)).D as Mesh[]);
      });
  }

  private parentOf({ parent }: Instance): Instance | undefined {
    return this.instances.find(({ id }) => id === parent);
  }

  private world(instance: Instance): Frame {
    const parent = this.parentOf(instance);
    return within(parent ? this.world(parent) : WORLD, instance.frame);
  }

  private frame(Mode: string): PlainMessage {
    return { EntityType: ASSEMBLY, Mode, Status: 0, ...this.history.steps };
  }

  private placement({ id, name, proto, parent, frame, fix, hidden }: Instance): Plain<'CompData'> {
    return {
      Id: id,
      Name: name,
      ProtoId: proto ?? '',
      Mat: numbers(frame),
      Visible: !hidden,
      Fix: fix ?? false,
      Status: 'Normal',
      Index: `instance${id}`,
      Parent: parent ?? '',
      FeatureId: this.own.idOfFeature('insert'),
      IsValid: 1,
    };
  }

  private branch(parent?: string): Plain<'InstanceNode'>[] {
    return this.instances
      .filter(instance => instance.parent === parent)
      .map(({ id, name }) => ({ Id: id, Name: name, Children: this.branch(id) }));
  }

  private matings(): Plain<'NewMatingData'>[] {
    const faceOf = (instanceId: string, surface: number) => {
      const { proto = '' } = this.instances.find(({ id }) => id === instanceId) ?? {};
      return [...(this.protos.get(proto)?.elements.values() ?? [])].find(
        ({ T, G }) => T === FACE && G === surface,
      )?.ID;
    };
    return this.sample.mates.map(({ type, name, moving, reference, surface }, MID) => ({
      FID: this.own.idOfFeature('mate'),
      Index: 'mate',
      MID,
      Type: type,
      Name: name,
      MIns: moving,
      MEle: faceOf(moving, surface),
      RIns: reference,
      REle: faceOf(reference, surface),
      MPos: [0, 0, 0],
      RPos: [0, 0, 0],
    }));
  }
}

function inSpace(element: Plain<'ElementData'>, frame: Frame): Plain<'ElementData'> {
  const each = (values: ArrayLike<number> = [], move: (frame: Frame, value: Vec3) => Vec3) =>
    pointsOf(values).flatMap(point => move(frame, point));
  return {
    ...element,
    ...(element.A?.Point && { A: { ...element.A, Point: each(element.A.Point, place) } }),
    D: element.D?.map(piece => ({ ...piece, V: each(piece.V, place), N: each(piece.N, turn) })),
  };
}
