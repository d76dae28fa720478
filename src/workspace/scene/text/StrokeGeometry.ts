import {
  type Color,
  DynamicDrawUsage,
  InstancedInterleavedBuffer,
  type InterleavedBuffer,
  InterleavedBufferAttribute,
  type Matrix4,
  type Vector2Like,
} from 'three';
import { LineSegmentsGeometry } from 'three/addons/lines/LineSegmentsGeometry.js';

/** In a plane, or off it by z. */
export type Point = Vector2Like & { z?: number };

/**
 * Where the numbers of a segment are: its start, its end, its colour, and how far along its line it starts and ends,
 * which dashes need.
 */
export const layout = { start: 0, end: 3, color: 6, distance: 9 } as const;
export const perSegment = 11;

/** Lets the material for wide lines find the numbers. */
export function setSegments(geometry: LineSegmentsGeometry, numbers: InterleavedBuffer): void {
  const part = (size: number, offset: number) => new InterleavedBufferAttribute(numbers, size, offset);
  geometry.setAttribute('instanceStart', part(3, layout.start));
  geometry.setAttribute('instanceEnd', part(3, layout.end));
  geometry.setAttribute('instanceColorStart', part(3, layout.color));
  geometry.setAttribute('instanceColorEnd', part(3, layout.color));
  geometry.setAttribute('instanceDistanceStart', part(1, layout.distance));
  geometry.setAttribute('instanceDistanceEnd', part(1, layout.distance + 1));
}

/** Coloured lines, written anew from `begin` to `end` into the same buffer as long as it is large enough. */
export class StrokeGeometry extends LineSegmentsGeometry {
  private numbers = new Float32Array();
  private buffer?: InstancedInterleavedBuffer;
  private count = 0;
  private color = [0, 0, 0];

  begin(): void {
    this.count = 0;
  }

  /** The colour of everything that is written after it. */
  setColor({ r, g, b }: Color): void {
    this.color = [r, g, b];
  }

  line(points: readonly Point[]): void {
    let length = 0;
    let from: Point | undefined;
    for (const to of points) {
      if (from) length = this.segment(from, to, length);
      from = to;
    }
  }

  end(): void {
    this.instanceCount = this.count;
    if (this.buffer) this.buffer.needsUpdate = true;
  }

  /** Calls for each segment. Its start is at `at`, its end three numbers further. */
  eachSegment(call: (numbers: Float32Array, at: number) => void): void {
    for (let i = 0; i < this.count; i += 1) call(this.numbers, i * perSegment);
  }

  private segment(from: Point, to: Point, distance: number): number {
    if ((this.count + 1) * perSegment > this.numbers.length) this.grow();
    const at = this.count * perSegment;
    const { numbers } = this;
    put(numbers, at + layout.start, from);
    put(numbers, at + layout.end, to);
    numbers.set(this.color, at + layout.color);
    const end = distance + Math.hypot(to.x - from.x, to.y - from.y, (to.z ?? 0) - (from.z ?? 0));
    numbers[at + layout.distance] = distance;
    numbers[at + layout.distance + 1] = end;
    this.count += 1;
    return end;
  }

  private grow(): void {
    const before = this.numbers;
    this.numbers = new Float32Array(Math.max(8 * perSegment, 2 * before.length));
    this.numbers.set(before);
    // Releases the old buffer on the graphics card.
    this.dispose();
    const buffer = new InstancedInterleavedBuffer(this.numbers, perSegment, 1);
    this.buffer = buffer;
    setSegments(this, buffer.setUsage(DynamicDrawUsage));
  }
}

function put(numbers: Float32Array, at: number, { x, y, z = 0 }: Point): void {
  numbers[at] = x;
  numbers[at + 1] = y;
  numbers[at + 2] = z;
}

/** Changes three numbers in place, because many of them move with every frame of a zoom. */
export function transform(numbers: Float32Array, at: number, { elements: m }: Matrix4): void {
  const [x, y, z] = [numbers[at] ?? 0, numbers[at + 1] ?? 0, numbers[at + 2] ?? 0];
  for (let i = 0; i < 3; i += 1)
    numbers[at + i] = (m[i] ?? 0) * x + (m[i + 4] ?? 0) * y + (m[i + 8] ?? 0) * z + (m[i + 12] ?? 0);
}
