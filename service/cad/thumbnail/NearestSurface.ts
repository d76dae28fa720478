// What a viewer sees of a model, pixel by pixel: the direction and the colour of whatever is nearest to him.
import { dot, pointAt, times, unit, type Vec3 } from '../../model/geometry/vector.ts';

/** Corners as the viewer sees them: pixels to the right and up, and in the same measure towards him. */
export type Seen = { readonly points: Float64Array; readonly normals: Float64Array };

/** Surfaces that meet at a sharper angle show an edge, given by its cosine. */
const sharp = 0.88;

export class NearestSurface {
  readonly width: number;
  readonly height: number;
  private readonly depths: Float32Array;
  private readonly normals: Float32Array;
  private readonly colors: Int32Array;

  constructor(width: number, height: number) {
    this.width = width;
    this.height = height;
    this.depths = new Float32Array(width * height).fill(Number.NEGATIVE_INFINITY);
    this.normals = new Float32Array(width * height * 3);
    this.colors = new Int32Array(width * height).fill(-1);
  }

  /** Negative where nothing is. */
  colorAt(pixel: number): number {
    return this.colors[pixel] ?? -1;
  }

  depthAt(pixel: number): number {
    return this.depths[pixel] ?? Number.NEGATIVE_INFINITY;
  }

  /** The inside of an open surface is lit like its outside. */
  normalAt(pixel: number): Vec3 {
    const normal = unit(pointAt(this.normals, pixel));
    return normal[2] < 0 ? times(normal, -1) : normal;
  }

  isEdge(pixel: number): boolean {
    const above = pixel + this.width;
    const below = pixel - this.width;
    return (
      this.breaks(pixel, pixel + 1, 0) ||
      this.breaks(pixel - 1, pixel, 0) ||
      this.breaks(pixel, above, 1) ||
      this.breaks(below, pixel, 1)
    );
  }

  draw({ points, normals }: Seen, corners: ArrayLike<number>, color: number): void {
    for (let at = 0; at < corners.length; at += 3)
      this.triangle(points, normals, corners[at] ?? 0, corners[at + 1] ?? 0, corners[at + 2] ?? 0, color);
  }

  /** Whether the surface ends or bends sharply between two neighbours. */
  private breaks(pixel: number, next: number, axis: 0 | 1): boolean {
    if (this.colorAt(pixel) !== this.colorAt(next)) return true;
    if (this.colorAt(pixel) < 0) return false;
    const normals = [this.normalAt(pixel), this.normalAt(next)] as const;
    if (dot(...normals) < sharp) return true;
    const step = (this.depths[next] ?? 0) - (this.depths[pixel] ?? 0);
    // A surface that is seen from the side gets deeper with each pixel, too.
    return normals.every(normal => Math.abs(step + normal[axis] / Math.max(normal[2], 0.05)) > 4);
  }

  private triangle(
    points: Float64Array,
    normals: Float64Array,
    a: number,
    b: number,
    c: number,
    color: number,
  ): void {
    const [ax, ay, az] = pointAt(points, a);
    const [bx, by, bz] = pointAt(points, b);
    const [cx, cy, cz] = pointAt(points, c);
    const area = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
    if (!area) return;
    const right = Math.min(this.width - 1, Math.max(ax, bx, cx));
    const top = Math.min(this.height - 1, Math.max(ay, by, cy));
    for (let y = Math.max(0, Math.ceil(Math.min(ay, by, cy))); y <= top; y += 1)
      for (let x = Math.max(0, Math.ceil(Math.min(ax, bx, cx))); x <= right; x += 1) {
        const ofB = ((x - ax) * (cy - ay) - (y - ay) * (cx - ax)) / area;
        const ofC = ((bx - ax) * (y - ay) - (by - ay) * (x - ax)) / area;
        const ofA = 1 - ofB - ofC;
        if (ofA < 0 || ofB < 0 || ofC < 0) continue;
        const pixel = y * this.width + x;
        const depth = ofA * az + ofB * bz + ofC * cz;
        // Of surfaces that lie in each other, the last one shows.
        if (depth < (this.depths[pixel] ?? 0) - 0.01) continue;
        this.depths[pixel] = depth;
        this.colors[pixel] = color;
        for (let axis = 0; axis < 3; axis += 1)
          this.normals[3 * pixel + axis] =
            ofA * (normals[3 * a + axis] ?? 0) +
            ofB * (normals[3 * b + axis] ?? 0) +
            ofC * (normals[3 * c + axis] ?? 0);
      }
  }
}
