// Builds the content of a part from its features: the elements and entities that a modelling kernel would send.
import type { Mesh } from './mesh.ts';
import type { Plain } from './records.ts';
import { type IdOf, Solid } from './Solid.ts';
import { sketchElements } from './sketching/elements.ts';
import { definition } from './standardPlanes.ts';
import type { Feature, State } from './state.ts';
import { type Frame, numbers, type Vec3 } from './vector.ts';

const EntityKind = { SOLID: 4, SKETCH: 6, DATUMPLANE: 10, DATUMLINE: 11, MESH: 36 } as const;

export type Content = {
  features: Plain<'FeatureData'>[];
  elements: Map<number, Plain<'ElementData'>>;
  entities: Map<number, Plain<'EntityData'>>;
  variables: State['variables'];
};

type Body = { name: string; look?: Plain<'AttributeData'>; hidden?: boolean };

export class PartBuilder {
  readonly elements = new Map<number, Plain<'ElementData'>>();
  readonly entities = new Map<number, Plain<'EntityData'>>();
  private readonly state: State;
  private readonly idOf: IdOf;

  constructor(state: State, idOf: IdOf) {
    this.state = state;
    this.idOf = idOf;
  }

  /** Whether a feature takes part: it exists, isn't suppressed and stands before the roll-back bar. */
  has(key: string): boolean {
    const at = this.state.features.findIndex(feature => feature.key === key);
    return at >= 0 && at < this.state.bar && !this.state.features[at]?.suppressed;
  }

  /** A measure that the user can change. */
  variable(name: string, otherwise: number): number {
    return this.state.variables.find(({ VariableName }) => VariableName === name)?.SystemValue ?? otherwise;
  }

  /** What the pieces of a body name as their maker. */
  feature(key: string): { id: number; key: string } {
    return { id: this.state.features.find(feature => feature.key === key)?.id ?? 0, key };
  }

  /** A body that starts with one feature and may be shaped by others. */
  solid(key: string, { name, look, hidden = false }: Body, make: (solid: Solid) => void): void {
    const solid = new Solid(piece => this.idOf(`${key}:${piece}`));
    solid.feature = this.feature(key);
    make(solid);
    this.entity(key, EntityKind.SOLID, hidden, {
      Name: name,
      Attr: { Color: 'Default', Opacity: '1', Material: 'None', Index: key, ...look },
      TopoData: solid.topology,
    });
    for (const element of solid.elements) this.elements.set(element.ID ?? 0, element);
  }

  /** A body of loose triangles, as it comes from a scan. */
  mesh(key: string, { name, look }: Body, mesh: Mesh): void {
    const element = {
      ID: this.idOf(`${key}:mesh`),
      T: 36,
      FID: this.feature(key).id,
      Visible: true,
      D: [{ T: 't', ...mesh }],
    };
    this.elements.set(element.ID, element);
    this.entity(key, EntityKind.MESH, false, {
      Name: name,
      Attr: { Color: 'Default', Opacity: '1', Material: 'None', Index: key, ...look },
      TopoData: { Elements: [{ ID: element.ID }] },
    });
  }

  datumPlane(
    key: string,
    frame: Frame,
    { half, hidden = false }: { half?: number; hidden?: boolean } = {},
  ): void {
    this.entity(key, EntityKind.DATUMPLANE, hidden, { DefData: definition(frame, half) });
  }

  datumLine(key: string, SP: Vec3, EP: Vec3): void {
    this.entity(key, EntityKind.DATUMLINE, false, { DefData: { SP, EP } });
  }

  entity(key: string, Type: number, hidden: boolean, data: Plain<'EntityData'>): void {
    const { shown, looks, names, removed } = this.state;
    const ID = this.idOf(key);
    if (removed.has(ID)) return;
    const FID = this.feature(key).id;
    const Attr = data.Attr && { ...data.Attr, ...looks.get(ID) };
    const Name = names.get(ID) ?? data.Name ?? key;
    this.entities.set(ID, {
      ID,
      Type,
      FID,
      OFID: FID,
      TID: key,
      Visible: shown.get(ID) ?? !hidden,
      ...data,
      Name,
      Attr,
    });
  }

  /** An open sketch shows its constraints and dimensions too. */
  sketch({ id, key, name, sketch }: Feature, open = false): void {
    if (!sketch) return;
    const elements = sketchElements(sketch, this.idOf(`${key}/region`), id, open);
    for (const element of elements) this.elements.set(element.ID ?? 0, element);
    const ids = (type: number) => elements.filter(({ T }) => T === type).map(({ ID }) => ({ ID }));
    this.entity(key, EntityKind.SKETCH, false, {
      Name: name,
      Matrix: numbers(sketch.frame),
      TopoData: {
        Curves: ids(8),
        Points: ids(22),
        SketchRegion: ids(7),
        Constraints: ids(25),
        Dimensions: ids(26),
      },
    });
  }
}
