import { type BufferGeometry, Float32BufferAttribute } from 'three';

/**
 * Gives a geometry without texture coordinates some: each corner is projected along the axis that its normal
 * follows most.
 */
export function assignUV(geometry: BufferGeometry): void {
  if (geometry.getAttribute('uv')) return;
  if (!geometry.getAttribute('normal')) geometry.computeVertexNormals();
  geometry.computeBoundingBox();
  const position = geometry.getAttribute('position');
  const normal = geometry.getAttribute('normal');
  const box = geometry.boundingBox;
  if (!position || !normal || !box) return;

  const extent = box.max.clone().sub(box.min);
  const coordinate = (vertex: number, axis: number) => {
    const size = extent.getComponent(axis);
    return (position.getComponent(vertex, axis) + size) / (size || 1);
  };

  const uv = new Float32Array(position.count * 2);
  for (let vertex = 0; vertex < position.count; vertex += 1) {
    const x = Math.abs(normal.getX(vertex));
    const y = Math.abs(normal.getY(vertex));
    const z = Math.abs(normal.getZ(vertex));
    // The two smaller components, the smallest first. If two are equal, the later axis counts as the larger one.
    let [u, v] = x <= y ? [0, 1] : [1, 0];
    if (z < x && y < x) [u, v] = y <= z ? [1, 2] : [2, 1];
    else if (z < y) [u, v] = x <= z ? [0, 2] : [2, 0];
    uv[2 * vertex] = coordinate(vertex, u);
    uv[2 * vertex + 1] = coordinate(vertex, v);
  }
  geometry.setAttribute('uv', new Float32BufferAttribute(uv, 2));
}
