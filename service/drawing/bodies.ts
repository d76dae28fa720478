// The bodies that a document shows, each where it stands, as a drawing needs them.
import type { Triangles } from '../model/geometry/mesh.ts';
import { frameOf, type Vec3, WORLD, within } from '../model/geometry/vector.ts';
import { EntityKind, GeometryKind } from '../model/messages/kinds.ts';
import type { Plain, PlainMessage } from '../model/messages/records.ts';
import type { Body, Edge, Face, Placed } from './Body.ts';
import { bendOf, withFacets, withJoints } from './bends.ts';
import { foldsOf } from './folds.ts';

type Element = Plain<'ElementData'>;
type Entity = Plain<'EntityData'>;

const { SOLID, SHELL, CURVE, FACE, MESH } = EntityKind;
const drawn: readonly number[] = [SOLID, SHELL, CURVE, MESH];

export function bodiesIn({ Data }: PlainMessage): Placed[] {
  if (Data?.kind !== 'AssemblyPartData') return [];
  const instances = new Map((Data.Instances ?? []).map(instance => [instance.Id, instance]));
  const parts = new Map((Data.ProtoDatas ?? []).map(proto => [proto.Id, bodiesOf(proto)]));
  type Instance = Plain<'CompData'>;
  /** The instance and what it sits in. */
  const path = (instance?: Instance): Instance[] =>
    instance ? [instance, ...path(instances.get(instance.Parent))] : [];
  const placed = [...instances.values()].flatMap(instance => {
    const outer = path(instance);
    if (!outer.every(({ Visible, Status }) => Visible && Status !== 'Unloaded')) return [];
    const frame = outer.reduce((inner, { Mat = [] }) => within(frameOf(Mat), inner), WORLD);
    return (parts.get(instance.ProtoId) ?? []).map(body => ({ body, frame }));
  });
  return [...bodiesOf(Data).map(body => ({ body, frame: WORLD })), ...placed];
}

function bodiesOf({
  Elements = [],
  Entities = [],
}: {
  Elements?: readonly Element[];
  Entities?: readonly Entity[];
}) {
  const elements = new Map(Elements.map(element => [element.ID, element]));
  return Entities.filter(({ Type = 0, Visible }) => Visible && drawn.includes(Type))
    .map(entity => bodyOf(entity, elements))
    .filter(({ faces, edges }) => faces.length + edges.length > 0);
}

function bodyOf(
  { Type, Attr, TopoData = {} }: Entity,
  elements: ReadonlyMap<number | undefined, Element>,
): Body {
  const beside = new Map<Element, Face[]>();
  const faces = (TopoData.Faces ?? []).flatMap(({ ID, Loops = [] }) => {
    const face = faceOf(elements.get(ID));
    if (!face) return [];
    for (const edge of Loops.flatMap(({ Coedges = [] }) => Array.from(Coedges, id => elements.get(id))))
      if (edge) beside.set(edge, [...(beside.get(edge) ?? []), face]);
    return [face];
  });
  /** Curves and meshes. */
  const loose = (TopoData.Elements ?? []).flatMap(({ ID }) => elements.get(ID) ?? []);
  const meshes = loose.flatMap(element => faceOf(element) ?? []);
  const curves = loose.filter(element => !faceOf(element)).map(element => [element, []] as const);
  return {
    faces: [...faces, ...meshes],
    edges: withJoints(withFacets([...beside, ...curves].flatMap(([edge, sides]) => edgeOf(edge, sides)))),
    folds: meshes.map(({ mesh }) => foldsOf(mesh)),
    kind: Type === SOLID ? 'solid' : 'open',
    isClear: Number(Attr?.Opacity ?? 1) < 0.95,
  };
}

function faceOf({ T, G, D }: Element = {}): Face | undefined {
  const [mesh] = (D ?? []) as readonly Partial<Triangles>[];
  return mesh?.N && { mesh: mesh as Triangles, isRound: T === FACE && G !== GeometryKind.PLANE };
}

function edgeOf({ A, D }: Element, [one, other]: readonly Face[]): Edge[] {
  const [{ V: points = undefined } = {}] = (D ?? []) as readonly Partial<Triangles>[];
  if (!points) return [];
  const center = (A?.Curve as Plain<'AttributeArcData'> | undefined)?.CP as Vec3 | undefined;
  return [{ points, center, bend: one && other && bendOf(points, one, other) }];
}
