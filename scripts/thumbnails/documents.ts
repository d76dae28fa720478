// The pictures of the sample documents show the very parts that the local service's kernel opens.
import { BufferGeometry, Color, Float32BufferAttribute } from 'three';
import { OBJLoader } from 'three/addons/loaders/OBJLoader.js';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { PartDocument } from '../../service/model/PartDocument.ts';
import type { Plain } from '../../service/model/records.ts';
import { parts } from '../../service/model/samples/index.ts';
import type { Sample } from '../../service/model/samples/sample.ts';
import { scanModel } from '../../service/model/samples/scan.ts';
import type { Piece } from './parts.ts';

const steel = 0xb9c2cc;

function trianglesOf(element?: Plain<'ElementData'>): BufferGeometry[] {
  return Array.from(element?.D ?? [])
    .filter(({ T, V, N, I }) => T === 't' && V && N && I)
    .map(({ V, N, I }) =>
      new BufferGeometry()
        .setAttribute('position', new Float32BufferAttribute(Array.from(V ?? []), 3))
        .setAttribute('normal', new Float32BufferAttribute(Array.from(N ?? []), 3))
        .setIndex(Array.from(I ?? [])),
    );
}

function bodies(sample: Sample): Piece[] {
  const { elements, entities } = new PartDocument(sample).content;
  const pieces: Piece[] = [];
  for (const { TopoData, Attr, Visible } of entities.values()) {
    const faces = [...Array.from(TopoData?.Faces ?? []), ...Array.from(TopoData?.Elements ?? [])];
    const geometries = faces.flatMap(({ ID }) => trianglesOf(elements.get(ID ?? 0)));
    if (!Visible || geometries.length === 0) continue;
    const colour = Attr?.Color && Attr.Color !== 'Default' ? new Color(Attr.Color).getHex() : steel;
    pieces.push({ geometry: mergeGeometries(geometries), colour });
  }
  return pieces;
}

function scan(): Piece[] {
  const [mesh] = new OBJLoader().parse(scanModel()).children;
  const { geometry } = mesh as unknown as { geometry: BufferGeometry };
  return [{ geometry: geometry.rotateX(Math.PI / 2), colour: 0x739eb8 }];
}

export const documents: Record<string, () => Piece[]> = {
  ...Object.fromEntries(Object.entries(parts).map(([name, sample]) => [`doc_${name}`, () => bodies(sample)])),
  doc_scan: scan,
};
