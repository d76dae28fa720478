// Collects what the features of a part make: the elements and entities that a modelling kernel would send.
import type { Exact, Triangles } from '../geometry/mesh.ts';
import { definition } from '../geometry/standardPlanes.ts';
import { type Frame, numbers, type Vec3, WORLD } from '../geometry/vector.ts';
import type { IdOf } from '../messages/Ids.ts';
import { EntityKind } from '../messages/kinds.ts';
import type { Plain } from '../messages/records.ts';
import { sketchElements } from '../sketching/elements.ts';
import { type Feature, isActive, type State } from '../state/state.ts';
import { Solid } from '../sweeping/Solid.ts';

type Body = { name: string; look?: Plain<'AttributeData'>; hidden?: boolean; feature?: string };
type Pieces = {
  readonly elements: readonly Plain<'ElementData'>[];
  readonly topology: Plain<'SolidSketchTopoData'>;
};

export class PartPieces {
  readonly elements = new Map<number, Plain<'ElementData'>>();
  /** As the features make them. */
  readonly made = new Map<number, Plain<'EntityData'>>();
  readonly views: Plain<'ViewData'>[] = [];
  /** The exact figures of faces and bodies, as far as a file tells them. */
  readonly exact = new Map<number, Exact>();
  readonly idOf: IdOf;
  private readonly state: State;

  constructor(state: State, idOf: IdOf) {
    this.state = state;
    this.idOf = idOf;
  }

  /** Adds what was made before, in place of what has the same ids. */
  take({ elements, made, views = [] }: Pick<PartPieces, 'elements'> & Partial<PartPieces>): void {
    for (const [id, element] of elements) this.elements.set(id, element);
    for (const [id, entity] of made ?? []) this.made.set(id, entity);
    this.views.push(...views);
  }

  /** As users have named, painted and hidden them. What they have deleted is missing. */
  get entities(): Map<number, Plain<'EntityData'>> {
    const { shown, looks, names, removed } = this.state;
    const left = [...this.made].filter(([id]) => !removed.has(id));
    return new Map(
      left.map(([id, entity]) => {
        const Attr = entity.Attr && { ...entity.Attr, ...looks.get(id) };
        const Name = names.get(id) ?? entity.Name;
        return [id, { ...entity, Visible: shown.get(id) ?? entity.Visible, Name, Attr }];
      }),
    );
  }

  has(key: string): boolean {
    const at = this.state.features.findIndex(feature => feature.key === key);
    return at >= 0 && isActive(this.state, at);
  }

  /** A measure that the user can change. */
  variable(name: string, otherwise: number): number {
    return this.state.variables.find(({ VariableName }) => VariableName === name)?.SystemValue ?? otherwise;
  }

  /** The feature that is named by the pieces it makes. */
  feature(key: string): { id: number; key: string } {
    return { id: this.state.features.find(feature => feature.key === key)?.id ?? 0, key };
  }

  /** A body that starts with one feature and may be shaped by others. */
  solid(key: string, look: Body, make: (solid: Solid) => void): void {
    const solid = new Solid(piece => this.idOf(`${key}:${piece}`));
    solid.feature = this.feature(key);
    make(solid);
    this.body(key, EntityKind.SOLID, look, solid);
  }

  /** A body of loose triangles, as it comes from a scan. */
  mesh(key: string, look: Body, mesh: Triangles): void {
    const ID = this.idOf(`${key}:mesh`);
    const element = {
      ID,
      T: EntityKind.MESH,
      FID: this.feature(key).id,
      Visible: true,
      TID: `${key}#${ID}`,
      D: [{ T: 't', ...mesh }],
    };
    this.body(key, EntityKind.MESH, look, { elements: [element], topology: { Elements: [{ ID }] } });
  }

  /** A body whose pieces are known. Its key is that of the feature that made it, unless that is named. */
  body(key: string, type: number, { name, look, hidden = false, feature = key }: Body, pieces: Pieces): void {
    const FID = this.feature(feature).id;
    this.entity(key, type, hidden, {
      FID,
      OFID: FID,
      Name: name,
      Attr: { Color: 'Default', Opacity: '1', Material: 'None', Index: key, ...look },
      TopoData: pieces.topology,
    });
    for (const element of pieces.elements) this.elements.set(element.ID ?? 0, element);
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

  /** A dimension or a label in the plane of its `RefPlane`, the front plane when left out. */
  annotation(key: string, data: Plain<'DimensionDataMessage'>): void {
    const ID = this.idOf(`${key}:drawing`);
    const DimensionData = { RefPlane: numbers(WORLD), ...data };
    const FID = this.feature(key).id;
    const TID = `${key}#${ID}`;
    this.elements.set(ID, { ID, T: EntityKind.ANNOTATION, FID, Visible: true, TID, DimensionData });
    this.entity(key, EntityKind.ANNOTATION, false, { TopoData: { Elements: [{ ID }] } });
  }

  /** A direction from which the part is looked at, and the annotations that belong to it. */
  view(Name: string, CategoryName: 'BaseView' | 'CustomView', frame: Frame, keys: readonly string[]): void {
    const RelPMI = keys.map(key => this.idOf(`${key}:drawing`));
    const ID = this.idOf(`view/${Name}`);
    this.views.push({ ID, Name, CategoryName, Matrix: numbers(frame), RelPMI });
  }

  entity(key: string, Type: number, hidden: boolean, data: Plain<'EntityData'>): void {
    const ID = this.idOf(key);
    const FID = this.feature(key).id;
    this.made.set(ID, { ID, Type, FID, OFID: FID, TID: key, Visible: !hidden, Name: key, ...data });
  }

  /** An open sketch shows its constraints and dimensions too. */
  sketch({ id, key, name, sketch }: Feature, open = false): this {
    if (!sketch) return this;
    const elements = sketchElements(sketch, this.idOf(`${key}/region`), id, open);
    for (const element of elements)
      this.elements.set(element.ID ?? 0, { ...element, TID: `${key}#${element.ID}` });
    const ids = (type: number) => elements.filter(({ T }) => T === type).map(({ ID }) => ({ ID }));
    this.entity(key, EntityKind.SKETCH, false, {
      Name: name,
      Matrix: numbers(sketch.frame),
      TopoData: {
        Curves: ids(EntityKind.CURVE),
        Points: ids(EntityKind.POINT),
        SketchRegion: ids(EntityKind.REGION),
        Constraints: ids(EntityKind.CONSTRAINT),
        Dimensions: ids(EntityKind.SKETCH_DIMENSION),
      },
    });
    return this;
  }
}
