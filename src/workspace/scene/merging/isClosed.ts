import type { BufferGeometry } from 'three';

/**
 * Tells whether geometries form a closed surface whose triangles all face outwards. For such a surface, and hardly
 * for any other, the sum of place times area is the volume along each axis and zero across.
 */
export function isClosed(geometries: readonly BufferGeometry[]): boolean {
  let [xx, xy, xz, yx, yy, yz, zx, zy, zz] = [0, 0, 0, 0, 0, 0, 0, 0, 0];
  let [sumX, sumY, sumZ, area] = [0, 0, 0, 0];
  const first = geometries[0]?.getAttribute('position');
  if (!first) return false;
  const [x0, y0, z0] = [first.getX(0), first.getY(0), first.getZ(0)];
  let farthest = 0;
  for (const { attributes, index } of geometries) {
    const points = attributes.position?.array;
    const corners = index?.array;
    if (!points || !corners) return false;
    for (let i = 0; i < corners.length; i += 3) {
      const a = 3 * (corners[i] as number);
      const b = 3 * (corners[i + 1] as number);
      const c = 3 * (corners[i + 2] as number);
      const ax = (points[a] as number) - x0;
      const ay = (points[a + 1] as number) - y0;
      const az = (points[a + 2] as number) - z0;
      const bx = (points[b] as number) - x0;
      const by = (points[b + 1] as number) - y0;
      const bz = (points[b + 2] as number) - z0;
      const cx = (points[c] as number) - x0;
      const cy = (points[c + 1] as number) - y0;
      const cz = (points[c + 2] as number) - z0;
      const nx = (by - ay) * (cz - az) - (bz - az) * (cy - ay);
      const ny = (bz - az) * (cx - ax) - (bx - ax) * (cz - az);
      const nz = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
      const x = ax + bx + cx;
      const y = ay + by + cy;
      const z = az + bz + cz;
      xx += x * nx;
      xy += x * ny;
      xz += x * nz;
      yx += y * nx;
      yy += y * ny;
      yz += y * nz;
      zx += z * nx;
      zy += z * ny;
      zz += z * nz;
      sumX += nx;
      sumY += ny;
      sumZ += nz;
      area += Math.abs(nx) + Math.abs(ny) + Math.abs(nz);
      farthest = Math.max(farthest, Math.abs(x) + Math.abs(y) + Math.abs(z));
    }
  }
  const small = 1e-6 * area;
  const across = Math.max(...[xy, xz, yx, yz, zx, zy, xx - yy, xx - zz].map(Math.abs));
  return xx > 0 && across < small * farthest && Math.max(...[sumX, sumY, sumZ].map(Math.abs)) < small;
}
