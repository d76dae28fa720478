import {
  type BufferGeometry,
  type Intersection,
  LineSegments,
  Matrix4,
  Mesh,
  type Object3D,
  Ray,
  type Raycaster,
  Vector3,
} from 'three';
import { BoxIndex } from './BoxIndex.ts';

/** Vertices of a run: whole triangles and whole segments. */
const runLength = 192;
const largeGeometry = 20 * runLength;

/** Shared geometries keep their index for all objects that show them. */
const indexes = new WeakMap<BufferGeometry, BoxIndex>();

/** Tests an object and everything below it. Of a large geometry only the runs near the ray are looked at. */
export function hitObjects(root: Object3D, raycaster: Raycaster, hits: Intersection[]): void {
  if (!root.layers.test(raycaster.layers)) return;
  if (isLarge(root)) testRuns(root, raycaster, hits);
  // As in the scene graph's own test, false means that all below is tested too.
  else if ((root.raycast(raycaster, hits) as unknown) === false) return;
  for (const child of root.children) hitObjects(child, raycaster, hits);
}

function isLarge(object: Object3D): object is Mesh | LineSegments {
  const plain =
    object.raycast === Mesh.prototype.raycast || object.raycast === LineSegments.prototype.raycast;
  return plain && vertexCount((object as Mesh).geometry) > largeGeometry;
}

const vertexCount = (geometry: BufferGeometry) =>
  geometry.index?.count ?? geometry.attributes.position?.count ?? 0;

const toLocal = new Matrix4();
const localRay = new Ray();
const scale = new Vector3();

function testRuns(object: Mesh | LineSegments, raycaster: Raycaster, hits: Intersection[]): void {
  const { geometry, matrixWorld } = object;
  let index = indexes.get(geometry);
  if (!index) {
    index = indexRuns(geometry);
    indexes.set(geometry, index);
  }
  localRay.copy(raycaster.ray).applyMatrix4(toLocal.copy(matrixWorld).invert());
  const distance =
    object instanceof LineSegments
      ? raycaster.params.Line.threshold / scale.setFromMatrixScale(matrixWorld).x
      : 0;

  const { start, count } = geometry.drawRange;
  index.along(localRay, distance, run => {
    geometry.setDrawRange(run * runLength, runLength);
    object.raycast(raycaster, hits);
  });
  geometry.setDrawRange(start, count);
}

function indexRuns(geometry: BufferGeometry): BoxIndex {
  const { index } = geometry;
  const position = geometry.attributes.position as NonNullable<typeof geometry.attributes.position>;
  const total = vertexCount(geometry);
  const point = new Vector3();
  return new BoxIndex(Math.ceil(total / runLength), (run, box) => {
    box.makeEmpty();
    const end = Math.min(total, (run + 1) * runLength);
    for (let i = run * runLength; i < end; i++) {
      box.expandByPoint(point.fromBufferAttribute(position, index ? index.getX(i) : i));
    }
  });
}
