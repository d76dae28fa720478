import { Matrix4 } from 'three';

/** A place as the service sends it: twelve numbers, the x, y and z axes and the origin. */
export function placementMatrix(numbers: Iterable<number>, target = new Matrix4()): Matrix4 {
  const [xx = 1, xy = 0, xz = 0, yx = 0, yy = 1, yz = 0, zx = 0, zy = 0, zz = 1, x = 0, y = 0, z = 0] =
    numbers;
  return target.set(xx, yx, zx, x, xy, yy, zy, y, xz, yz, zz, z, 0, 0, 0, 1);
}
