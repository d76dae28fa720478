// What lies side by side is drawn together, so that the renderer can pass over what the camera doesn't see.
import { Box3, type BufferGeometry, type Frustum, type Sphere, Vector3 } from 'three';

/** More corners need numbers of twice the size. */
const mostCorners = 65_535;

/** Puts neighbours one behind the other, on a way that fills space in ever smaller eighths. */
export function sortByPlace<T>(things: readonly T[], boxOf: (thing: T) => Box3): T[] {
  const centers = new Map(things.map(thing => [thing, boxOf(thing).getCenter(new Vector3())]));
  const { min, max } = new Box3().setFromPoints([...centers.values()]);
  const size = Math.max(max.x - min.x, max.y - min.y, max.z - min.z) || 1;
  const step = (from: number, to: number) => spread(Math.floor((1023 * (to - from)) / size));
  const keys = new Map(
    [...centers].map(([thing, { x, y, z }]) => [
      thing,
      4 * step(min.x, x) + 2 * step(min.y, y) + step(min.z, z),
    ]),
  );
  return [...things].sort((a, b) => (keys.get(a) ?? 0) - (keys.get(b) ?? 0));
}

/** Leaves room for two other bits after each of the ten. */
function spread(number: number): number {
  let bits = number;
  bits = (bits | (bits << 16)) & 0x30000ff;
  bits = (bits | (bits << 8)) & 0x300f00f;
  bits = (bits | (bits << 4)) & 0x30c30c3;
  return (bits | (bits << 2)) & 0x9249249;
}

/** Cuts the list into cells whose corners can be counted with 16 bits. */
export function cutIntoCells<T>(things: readonly T[], geometryOf: (thing: T) => BufferGeometry): T[][] {
  const cells: T[][] = [];
  let corners = Number.POSITIVE_INFINITY;
  for (const thing of things) {
    const own = geometryOf(thing).getAttribute('position').count;
    corners += own;
    if (corners <= mostCorners) cells.at(-1)?.push(thing);
    else {
      cells.push([thing]);
      corners = own;
    }
  }
  return cells;
}

export const isWholeIn = ({ planes }: Frustum, { center, radius }: Sphere) =>
  planes.every(plane => plane.distanceToPoint(center) >= radius);
