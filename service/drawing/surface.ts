// The triangles of a body that may hide something.
import type { Face, Placed } from './Body.ts';

/** Everything is measured on the sheet, and in the same measure towards the viewer. */
export type Surface = {
  /** Nine numbers for each triangle. */
  readonly corners: Float64Array;
  /** How far behind each triangle something has to lie to be hidden by it. What is nearer lies on it. */
  readonly depths: Float64Array;
  /** The clear body that it belongs to: it hides only the lines of that one. */
  readonly clear: Placed | undefined;
};

/** `thin` is that depth for a plane face that is seen from the front. */
export function surfaceOf({ mesh: { V, N, I }, isRound }: Face, placed: Placed, thin: number): Surface {
  const { kind, isClear } = placed.body;
  const corners = new Float64Array(3 * I.length);
  const depths = new Float64Array(I.length / 3);
  // A wall of large loose triangles only looks round where it meets a rounding. What is behind it stays hidden.
  const most = isRound ? Infinity : 0.1;
  let count = 0;
  for (let at = 0; at < I.length; at += 3) {
    const [a, b, c] = [3 * (I[at] as number), 3 * (I[at + 1] as number), 3 * (I[at + 2] as number)];
    const facing = towardsViewer(V, a, b, c);
    if (facing === 0 || (kind === 'solid' && facing < 0)) continue;
    for (let axis = 0; axis < 3; axis += 1) {
      corners[9 * count + axis] = V[a + axis] as number;
      corners[9 * count + 3 + axis] = V[b + axis] as number;
      corners[9 * count + 6 + axis] = V[c + axis] as number;
    }
    const off = Math.max(bulge(V, N, a, b), bulge(V, N, b, c), bulge(V, N, c, a));
    depths[count] = (thin + Math.min(off, most)) / Math.abs(facing);
    count += 1;
  }
  return {
    corners: corners.subarray(0, 9 * count),
    depths: depths.subarray(0, count),
    clear: isClear ? placed : undefined,
  };
}

/** 1 for a triangle that faces the viewer, 0 for one that he sees from the side, -1 for one that looks away. */
function towardsViewer(V: ArrayLike<number>, a: number, b: number, c: number): number {
  const way = (to: number, axis: number) => (V[to + axis] as number) - (V[a + axis] as number);
  const [ax, ay, az, bx, by, bz] = [way(b, 0), way(b, 1), way(b, 2), way(c, 0), way(c, 1), way(c, 2)];
  const [x, y, z] = [ay * bz - az * by, az * bx - ax * bz, ax * by - ay * bx];
  return z / Math.sqrt(x * x + y * y + z * z) || 0;
}

/** Twice as far as the true surface lies from the middle between two corners: it may be curved both ways. */
function bulge(V: ArrayLike<number>, N: ArrayLike<number>, a: number, b: number): number {
  let turned = 0;
  for (let axis = 0; axis < 3; axis += 1)
    turned +=
      ((V[b + axis] as number) - (V[a + axis] as number)) *
      ((N[b + axis] as number) - (N[a + axis] as number));
  return Math.abs(turned) / 4;
}
