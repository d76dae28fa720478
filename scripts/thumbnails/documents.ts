// The pictures of the sample documents show what opens: the very parts of the local service's kernel in the workspace's
// colours, and the first pages of the PDF files.
import { BufferGeometry, Float32BufferAttribute, Matrix4, Vector3 } from 'three';
import { OBJLoader } from 'three/addons/loaders/OBJLoader.js';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { drawPage } from '../../service/cad/thumbnail/drawPage.ts';
import { AssemblyDocument } from '../../service/model/assembly/AssemblyDocument.ts';
import { InstanceTree } from '../../service/model/assembly/state.ts';
import type { Plain } from '../../service/model/messages/records.ts';
import type { AssemblyModel } from '../../service/model/part/models.ts';
import { PartDocument } from '../../service/model/part/PartDocument.ts';
import { assemblies, parts } from '../../service/model/samples/index.ts';
import { scanModel } from '../../service/model/samples/scan.ts';
import type { Content } from '../../service/model/state/content.ts';
import { Colors } from '../../src/workspace/scene/colors.ts';
import { entityMaterialStore } from '../../src/workspace/scene/materials/entityMaterialStore.ts';
import { openPdf } from '../../src/workspace/session/pdf/openPdf.ts';
import type { Piece } from './parts.ts';

function trianglesOf(element: Plain<'ElementData'>): BufferGeometry[] {
  return Array.from(element.D ?? [])
    .filter(({ T, V, N, I }) => T === 't' && V && N && I)
    .map(({ V, N, I }) =>
      new BufferGeometry()
        .setAttribute('position', new Float32BufferAttribute(Array.from(V ?? []), 3))
        .setAttribute('normal', new Float32BufferAttribute(Array.from(N ?? []), 3))
        .setIndex(Array.from(I ?? [])),
    );
}

type Look = Pick<Plain<'AttributeData'>, 'Color' | 'Opacity'>;

const pieceOf = (geometries: BufferGeometry[], { Color = 'Default', Opacity }: Look): Piece => ({
  geometry: mergeGeometries(geometries),
  material: entityMaterialStore.tryGetMaterial(
    Color === 'Default' ? Colors.ENTITY.DEFAULT : Color,
    Number(Opacity ?? 1),
  ),
});

/** Draws each body in its colour, and the faces that have a colour of their own apart from it. */
function bodies({ elements, entities }: Content): Piece[] {
  const pieces: Piece[] = [];
  for (const { TopoData, Attr = {}, Visible } of entities.values()) {
    if (!Visible) continue;
    const ids = [...Array.from(TopoData?.Faces ?? []), ...Array.from(TopoData?.Elements ?? [])];
    const faces = ids.flatMap(({ ID }) => elements.get(ID ?? 0) ?? []);
    const plain = faces.filter(({ A }) => !A?.Color).flatMap(trianglesOf);
    if (plain.length > 0) pieces.push(pieceOf(plain, Attr));
    for (const face of faces) if (face.A?.Color) pieces.push(pieceOf(trianglesOf(face), face.A));
  }
  return pieces;
}

/** The shown instances where they stand. */
function placed(sample: AssemblyModel): Piece[] {
  const { state, contents } = new AssemblyDocument(sample);
  const tree = new InstanceTree(state);
  return state.instances.flatMap(({ id, proto = '', unloaded }) => {
    const definition = state.definitions.get(proto);
    if (!definition || unloaded || !tree.isShown(id)) return [];
    const { x, y, z, origin } = tree.world(id);
    const matrix = new Matrix4()
      .makeBasis(new Vector3(...x), new Vector3(...y), new Vector3(...z))
      .setPosition(...origin);
    const pieces = bodies(contents.part(proto, definition.part));
    return pieces.map(piece => ({ ...piece, geometry: piece.geometry.applyMatrix4(matrix) }));
  });
}

function scan(): Piece[] {
  const [mesh] = new OBJLoader().parse(scanModel()).children;
  const { geometry } = mesh as unknown as { geometry: BufferGeometry };
  return [{ geometry, material: entityMaterialStore.tryGetMaterial(0x739eb8, 1) }];
}

const drawn: Record<string, () => Piece[]> = {
  ...Object.fromEntries(
    Object.entries(parts).map(([name, sample]) => [name, () => bodies(new PartDocument(sample).content)]),
  ),
  ...Object.fromEntries(Object.entries(assemblies).map(([name, sample]) => [name, () => placed(sample)])),
  scan,
};

export const models = Object.fromEntries(Object.entries(drawn).map(([name, draw]) => [`doc_${name}`, draw]));

export const pages: Record<string, string> = {
  doc_drawing: '/service/pdf/drawing.pdf',
  doc_instructions: '/service/pdf/instructions.pdf',
};

export async function drawFirstPage(
  address: string,
  width: number,
  height: number,
): Promise<HTMLCanvasElement> {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  await drawPage(await (await openPdf(address).promise).getPage(1), canvas);
  return canvas;
}
