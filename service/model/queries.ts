// Questions to the kernel: they change nothing and have payloads of their own.
import type { Command, Run } from './command.ts';
import { areaOf, type Mesh, triangles, volumeOf } from './mesh.ts';
import type { Plain, PlainMessage } from './records.ts';
import { add, cross, dot, minus, pointsOf, size, times, type Vec3 } from './vector.ts';

const [CIRCLE, ARC] = [11, 12];

/** Quantities of one element, named as the measuring panel knows them. */
function measure({ G, A, D }: Plain<'ElementData'>): Record<string, number> {
  const arc = A?.Curve as { R?: number; CP?: Vec3 } | undefined;
  if (A?.Point) {
    const [X = 0, Y = 0, Z = 0] = Array.from(A.Point);
    return { X, Y, Z };
  }
  if (A?.Geom) {
    const length = A.Geom.L ?? 0;
    if (G !== CIRCLE && G !== ARC) return { Length: length };
    const [CenterX = 0, CenterY = 0, CenterZ = 0] = arc?.CP ?? [];
    const Radius = arc?.R ?? 0;
    return {
      [G === ARC ? 'ArcLength' : 'Length']: length,
      Radius,
      Diameter: 2 * Radius,
      CenterX,
      CenterY,
      CenterZ,
    };
  }
  const mesh = D?.[0];
  return mesh?.T === 't' ? { Area: areaOf(mesh as Mesh) } : {};
}

const cornersOf = ({ D = [] }: Plain<'ElementData'>): Vec3[] => D.flatMap(({ V = [] }) => pointsOf(V));

/** The shortest way between two elements, from corner to corner of what is drawn of them. */
function between(first: Plain<'ElementData'>, second: Plain<'ElementData'>): Record<string, number> {
  let way: Vec3 | undefined;
  for (const a of cornersOf(first))
    for (const b of cornersOf(second)) if (!way || size(minus(b, a)) < size(way)) way = minus(b, a);
  if (!way) return {};
  const [DeltaMinX, DeltaMinY, DeltaMinZ] = way.map(Math.abs) as [number, number, number];
  return { MinDistance: size(way), DeltaMinX, DeltaMinY, DeltaMinZ };
}

/** Area, volume and centre of gravity of the bodies' surfaces together. */
export function massOf(meshes: readonly Mesh[]): Plain<'MassPropertyData'> {
  let moment: Vec3 = [0, 0, 0];
  for (const mesh of meshes)
    for (const [a, b, c] of triangles(mesh))
      moment = add(moment, times(add(add(a, b), c), dot(a, cross(b, c)) / 24));
  const Volume = meshes.reduce((sum, mesh) => sum + volumeOf(mesh), 0);
  const Area = meshes.reduce((sum, mesh) => sum + areaOf(mesh), 0);
  return { kind: 'MassPropertyData', BaryCenter: times(moment, 1 / (Volume || 1)), Area, Volume };
}

/** Answers for one element, or for the way between the first two. */
export function measured(elements: readonly Plain<'ElementData'>[]): PlainMessage {
  const [first, second] = elements;
  const Value = first && second ? between(first, second) : first ? measure(first) : {};
  return { Status: Object.keys(Value).length > 0 ? 0 : -1, Data: { kind: 'MeasureInforData', Value } };
}

function facesOf({ document: { content } }: Run, ids: readonly (number | null)[], hidden: boolean): Mesh[] {
  const asked = new Set(ids.filter(id => id !== null));
  return [...content.entities.values()]
    .filter(({ ID = 0, Visible }) => (asked.size === 0 || asked.has(ID)) && (Visible || hidden))
    .flatMap(({ TopoData }) => TopoData?.Faces ?? [])
    .flatMap(({ ID = 0 }) => (content.elements.get(ID)?.D ?? []) as Mesh[]);
}

export const queries: Record<string, Command> = {
  getMeasureInfo: (run, { GeomIds }) => {
    const ids: number[] = GeomIds;
    run.answer = measured(ids.flatMap(id => run.document.content.elements.get(id) ?? []));
  },
  QueryMassProperties: (run, { EntityIds, IncludeHide }) => {
    run.answer = { Status: 0, Data: massOf(facesOf(run, EntityIds, Boolean(IncludeHide))) };
  },
  queryAttribute: (run, { Id }) => {
    run.answer = attributeOf(run.document.content.elements.get(Id));
  },
  getIdFromTopoId2: (run, { TopoId }) => {
    const { elements, entities } = run.document.content;
    const found = [...elements.values(), ...entities.values()].find(({ TID }) => TID === TopoId);
    run.answer = { Status: found ? 0 : 1, Data: { kind: 'IdData', Value: found ? { Id: found.ID } : {} } };
  },
};

export function attributeOf(element: Plain<'ElementData'> | undefined): PlainMessage {
  return { Status: element ? 0 : 1, Data: element && { ...element, kind: 'ElementData', D: [] } };
}
