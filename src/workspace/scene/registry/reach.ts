import { type BufferGeometry, type Matrix4, Vector3 } from 'three';

const column = new Vector3();
const middle = new Vector3();
const half = new Vector3();

/**
 * How far a geometry reaches from a point, forwards or backwards in a direction. Gives `known` if that is more. Most
 * geometries lie within it, which their box already tells.
 */
export function farther(
  known: number,
  geometry: BufferGeometry,
  place: Matrix4,
  point: Vector3,
  direction: Vector3,
): number {
  const { boundingBox, attributes } = geometry;
  if (!boundingBox) return known;
  // The direction in the geometry's own coordinates, where a step is as long as in the world.
  const along = (axis: number) => column.setFromMatrixColumn(place, axis).dot(direction);
  const [x, y, z] = [along(0), along(1), along(2)];
  const from = column.setFromMatrixPosition(place).sub(point).dot(direction);
  boundingBox.getCenter(middle);
  boundingBox.getSize(half).divideScalar(2);
  const most =
    Math.abs(from + middle.x * x + middle.y * y + middle.z * z) +
    Math.abs(half.x * x) +
    Math.abs(half.y * y) +
    Math.abs(half.z * z);
  if (most <= known) return known;
  // The positions of a wide line are only the corners of a stroke.
  const points = attributes.position?.array;
  if (!points || 'isInstancedBufferGeometry' in geometry) return most;
  let reached = known;
  for (let i = 0; i < points.length; i += 3) {
    const length =
      from + (points[i] as number) * x + (points[i + 1] as number) * y + (points[i + 2] as number) * z;
    if (length > reached) reached = length;
    else if (-length > reached) reached = -length;
  }
  return reached;
}
