import { type BufferGeometry, type Matrix4, Vector3 } from 'three';

const along = new Vector3();
const start = new Vector3();

/**
 * How far a geometry at its place reaches from a point, forth or back in a direction, or how far others do already. Most
 * lie within what others reach, which their box tells.
 */
export function farther(
  known: number,
  { boundingBox, attributes, ...geometry }: BufferGeometry,
  place: Matrix4,
  point: Vector3,
  direction: Vector3,
): number {
  if (!boundingBox) return known;
  const { elements } = place;
  // The direction in the geometry's own coordinates, as long as a step there is in the world.
  along.set(...([0, 4, 8].map(i => start.fromArray(elements, i).dot(direction)) as [number, number, number]));
  const from = start.setFromMatrixPosition(place).sub(point).dot(direction);
  const { min, max } = boundingBox;
  let most = 0;
  const { x, y, z } = along;
  for (const a of [min.x * x, max.x * x])
    for (const b of [min.y * y, max.y * y])
      for (const c of [min.z * z, max.z * z]) most = Math.max(most, Math.abs(from + a + b + c));
  // What wide lines call positions are the corners of a stroke.
  const points = attributes.position?.array;
  if (most <= known || !points || 'isInstancedBufferGeometry' in geometry) return Math.max(known, most);
  let reached = known;
  for (let i = 0; i < points.length; i += 3) {
    const length =
      from + (points[i] as number) * x + (points[i + 1] as number) * y + (points[i + 2] as number) * z;
    if (length > reached) reached = length;
    else if (-length > reached) reached = -length;
  }
  return reached;
}
