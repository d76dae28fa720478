// A model of any size for benches: bodies of 1,000 triangles side by side.
import { BufferAttribute, BufferGeometry, LineSegments, Mesh, type Object3D } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { writeFlatBuffer } from '../../../service/model/messages/flatBuffer.ts';
import type { Plain } from '../../../service/model/messages/records.ts';
import { ModelDataReader } from '../../modeldata/reader/ModelDataReader.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { DocumentLoader } from './DocumentLoader.ts';

const FACES = 10;
const [COLUMNS, ROWS] = [10, 5];

type Patch = { V: Float32Array; N: Float32Array; I: Int32Array };
export type Body = { patches: Patch[]; edges: Float32Array[] };

/** A body of 1,000 triangles: a row of waved patches, with an edge above and one beside each. */
function makeBody(place: number): Body {
  const [left, low] = [(place % 40) * 120, Math.floor(place / 40) * 60];
  const grid = Array.from({ length: (COLUMNS + 1) * (ROWS + 1) }, (_, i) => [
    i % (COLUMNS + 1),
    Math.floor(i / (COLUMNS + 1)),
  ]) as [number, number][];
  const I = grid.flatMap(([column, row], here) => {
    const below = here - COLUMNS - 1;
    return column && row ? [below - 1, below, here, below - 1, here, here - 1] : [];
  });
  const line = (points: number[][]) => Float32Array.from(points.flat());
  const patches: Patch[] = [];
  const edges: Float32Array[] = [];
  for (let face = 0; face < FACES; face++) {
    const x0 = left + face * COLUMNS;
    const at = ([x, y]: [number, number]) => [x0 + x, low + y, Math.sin(x)];
    patches.push({
      V: line(grid.map(at)),
      N: line(grid.map(() => [0, 0, 1])),
      I: Int32Array.from(I),
    });
    edges.push(line(grid.slice(0, COLUMNS + 1).map(at)), line([at([0, 0]), at([0, ROWS])]));
  }
  return { patches, edges };
}

/** The elements and entities as the kernel tells them. */
export function recordsOf(bodies: readonly Body[]) {
  let id = 0;
  const Elements: Plain<'ElementData'>[] = [];
  const add = (element: Plain<'ElementData'>) => {
    id += 1;
    Elements.push({ ID: id, FID: 1, Visible: true, ...element });
    return { ID: id };
  };
  const Entities = bodies.map(({ patches, edges }): Plain<'EntityData'> => {
    const Vertices = edges.map(V =>
      add({ T: 21, A: { Point: V.slice(0, 3) }, D: [{ T: 'p', V: V.slice(0, 3) }] }),
    );
    const Edges = edges.map((V, i) => {
      const ends = { SP: V.slice(0, 3), EP: V.slice(-3), MP: V.slice(0, 3), SV: [1, 0, 0], EV: [1, 0, 0] };
      const edge = add({ T: 20, G: 10, A: { Geom: { L: 10, ...ends } }, D: [{ T: 'c', V }] });
      return { ...edge, Vertices: [Vertices[i]?.ID ?? 0] };
    });
    const Faces = patches.map((patch, i) => ({
      ...add({ T: 19, G: 50, A: { Geometry: { Area: 50 } }, D: [{ T: 't', ...patch }] }),
      Loops: [{ Type: 'Outer', Coedges: [Edges[2 * i]?.ID ?? 0, Edges[2 * i + 1]?.ID ?? 0] }],
    }));
    id += 1;
    const Attr = { Color: 'Default', Opacity: '1', Material: 'None' };
    return { ID: id, Type: 4, FID: 1, OFID: 1, Visible: true, Attr, TopoData: { Faces, Edges, Vertices } };
  });
  return { Elements, Entities };
}

export function message(bodies: readonly Body[]): Uint8Array {
  const Data = { kind: 'AssemblyPartData' as const, ...recordsOf(bodies) };
  return writeFlatBuffer({ EntityType: 1, Mode: 'loadDoc', Status: 0, Data }).slice();
}

export const bodies = (count: number) => Array.from({ length: count }, (_, i) => makeBody(i));

export function load(bytes: Uint8Array): void {
  DocumentLoader.parseModelData(ModelDataReader.parse(bytes));
  if (elementManager.elementObj3dList.length === 0) throw new Error('The scene is not pickable');
}

/** What a viewer without elements would do with the same arrays: one mesh and one object of edges for each body. */
export function bareMeshes(bodies: readonly Body[]): Object3D[] {
  const positions = (V: Float32Array) =>
    new BufferGeometry().setAttribute('position', new BufferAttribute(V, 3));
  return bodies.flatMap(({ patches, edges }) => {
    const surface = mergeGeometries(
      patches.map(({ V, N, I }) =>
        positions(V).setAttribute('normal', new BufferAttribute(N, 3)).setIndex(new BufferAttribute(I, 1)),
      ),
    );
    const lines = mergeGeometries(
      edges.map(V =>
        positions(V).setIndex(Array.from({ length: (V.length / 3 - 1) * 2 }, (_, i) => (i + 1) >> 1)),
      ),
    );
    surface.computeBoundingSphere();
    lines.computeBoundingSphere();
    return [new Mesh(surface), new LineSegments(lines)];
  });
}
