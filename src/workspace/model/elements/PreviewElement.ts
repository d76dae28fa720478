import {
  BufferAttribute,
  BufferGeometry,
  Group,
  type Material,
  Mesh,
  type MeshBasicMaterial,
  type MeshPhongMaterial,
  Object3D,
  Points,
  type Texture,
} from 'three';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { plainNumbers } from '../../../modeldata/reader/tokens.ts';
import { scene } from '../../scene/currentScene.ts';
import type { RenderMode } from '../../scene/enums.ts';
import { LineGeometry } from '../../scene/LineGeometry.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { CosmeticThreadTexture, textureWrap } from '../../scene/materials/textures.ts';
import { placementMatrix } from '../../scene/placement.ts';
import { Element } from '../../scene/registry/Element.ts';
import type { DisplayRecord } from '../body/displayRecords.ts';

interface PreviewParams {
  /** False means that it has the colours of the model. */
  previewColor?: boolean;
  showPoint?: boolean;
}

/** Middle steps, finished shapes and curves of a sketch come in records that are much alike. */
type PreviewRecord = Node<'PreviewDataMessage'> | Node<'SolidPreviewData'> | Node<'ElementData'>;

/** What a running command shows of its result. */
export class PreviewElement extends Element {
  previewParams: PreviewParams = {};
  private records: readonly PreviewRecord[] = [];
  /** The materials that it has to release. All others are shared. */
  private readonly ownMaterials: (Material & { map?: Texture | null })[] = [];

  setPreviewParams({ previewColor, showPoint }: PreviewParams): void {
    this.previewParams = { previewColor, showPoint };
  }

  takePreview(records: readonly PreviewRecord[]): void {
    this.records = records;
  }

  override buildObject3d(renderMode: RenderMode | undefined = scene?.renderMode): void {
    this.display = buildPreview(this.records, renderMode, this.previewParams, this.ownMaterials);
    this.display.elementRef = this;
  }

  override dispose(): void {
    super.dispose();
    for (const material of this.ownMaterials.splice(0)) {
      material.map?.dispose();
      material.dispose();
    }
  }
}

/**
 * Triangles, lines and points. A record with places repeats its last line at each of them and shows no triangles.
 * Materials made for the preview alone are added to `ownMaterials`.
 */
function buildPreview(
  records: readonly PreviewRecord[],
  mode: RenderMode | undefined,
  { previewColor, showPoint }: PreviewParams,
  ownMaterials: Material[],
): Object3D {
  const preview = new Group();
  const face = materialStore.getMaterialByRenderMode(mode, previewColor === false ? 'normal' : 'preview');
  const point = materialStore.getMaterial('VertexMaterials', showPoint ? 'preview' : 'hidden');

  for (const record of records) {
    const group = new Object3D();
    preview.add(group);
    const places = ModelDataReader.getMatrixObjMatrixDataArray(record as Node<'PreviewDataMessage'>) ?? [];
    let lastLine: LineGeometry | undefined;
    for (const piece of ModelDataReader.getDObjArray(record) ?? []) {
      const kind = ModelDataReader.getT(piece);
      if (kind === 'c') {
        lastLine = lineGeometry(piece);
        group.add(wideLine(lastLine));
      } else if (kind === 't' && places.length === 0) {
        group.add(surface(piece, face, ownMaterials));
      } else if (kind === 'p') {
        for (const at of triples(positionsOf(piece))) {
          group.add(
            new Points(new BufferGeometry().setAttribute('position', new BufferAttribute(at, 3)), point),
          );
        }
      }
    }
    if (!lastLine) continue;
    for (const numbers of places) {
      const placed = new Object3D().add(wideLine(lastLine));
      placed.applyMatrix4(placementMatrix(numbers));
      preview.add(placed);
    }
  }
  return preview;
}

function positionsOf(piece: DisplayRecord): Float32Array {
  const encoded = ModelDataReader.getVArray(piece);
  return Float32Array.from(encoded ? plainNumbers(encoded) : []);
}

function triples(positions: Float32Array): Float32Array[] {
  return Array.from({ length: Math.floor(positions.length / 3) }, (_, i) =>
    positions.slice(i * 3, i * 3 + 3),
  );
}

function lineGeometry(piece: DisplayRecord): LineGeometry {
  const points = triples(positionsOf(piece));
  const segments = [...(ModelDataReader.getIArray(piece) ?? [])].flatMap(i => [...(points[i] ?? [0, 0, 0])]);
  return new LineGeometry().setPositionsSegmented(points.length > 0 ? segments : []);
}

function wideLine(geometry: LineGeometry): LineSegments2 {
  const line = new LineSegments2(geometry, materialStore.getMaterial('Edge2Materials', 'preview'));
  return geometry.instanceCount > 0 ? line.computeLineDistances() : line;
}

function surface(
  piece: DisplayRecord,
  material: MeshBasicMaterial | MeshPhongMaterial,
  ownMaterials: Material[],
): Mesh {
  const geometry = new BufferGeometry();
  const positions = positionsOf(piece);
  geometry.setAttribute('position', new BufferAttribute(positions, 3));
  geometry.setIndex(new BufferAttribute(Uint32Array.from(ModelDataReader.getIArray(piece) ?? []), 1));
  const normals = ModelDataReader.getNArray(piece);
  if (normals && normals.length === positions.length) {
    geometry.setAttribute('normal', new BufferAttribute(Float32Array.from(normals), 3));
  } else {
    geometry.computeVertexNormals();
  }

  const texture = ModelDataReader.getTEArray(piece);
  const coordinates = Float32Array.from(texture ? plainNumbers(texture) : []);
  if (coordinates.length === 0) return new Mesh(geometry, material);
  geometry.setAttribute('uv', new BufferAttribute(coordinates, 2));
  const threaded = material.clone();
  threaded.map = CosmeticThreadTexture.clone();
  threaded.map.repeat.setScalar(textureWrap(geometry));
  ownMaterials.push(threaded);
  return new Mesh(geometry, threaded);
}
