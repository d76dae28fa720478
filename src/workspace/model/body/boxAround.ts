import { Box3, type BufferGeometry, Sphere } from 'three';

/**
 * The box around lists of points, three numbers each. It works with plain numbers, because a vector for each point
 * would take ten times as long. Points with an infinite coordinate would make the box useless and are left out.
 */
export function boxAround(lists: readonly ArrayLike<number>[], box = new Box3()): Box3 {
  let x0 = Infinity;
  let y0 = Infinity;
  let z0 = Infinity;
  let x1 = -Infinity;
  let y1 = -Infinity;
  let z1 = -Infinity;
  for (const points of lists) {
    for (let at = 0; at < points.length; at += 3) {
      const x = points[at] as number;
      const y = points[at + 1] as number;
      const z = points[at + 2] as number;
      if (!Number.isFinite(x + y + z)) continue;
      if (x < x0) x0 = x;
      if (x > x1) x1 = x;
      if (y < y0) y0 = y;
      if (y > y1) y1 = y;
      if (z < z0) z0 = z;
      if (z > z1) z1 = z;
    }
  }
  box.min.set(x0, y0, z0);
  box.max.set(x1, y1, z1);
  return box;
}

/** The renderer would make a vector for each point to find the sphere, and one infinite point would spoil it. */
export function setBounds(geometry: BufferGeometry, position: ArrayLike<number>): void {
  geometry.boundingBox = boxAround([position]);
  geometry.boundingSphere = geometry.boundingBox.getBoundingSphere(new Sphere());
}
