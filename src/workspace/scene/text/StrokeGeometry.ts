import {
  DynamicDrawUsage,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
  type Vector2Like,
} from 'three';
import { LineSegmentsGeometry } from 'three/addons/lines/LineSegmentsGeometry.js';

/** In a plane, or off it by z. */
export type Point = Vector2Like & { z?: number };

/** Start, end, and how far along its line each of them lies, which dashes go by. */
const perSegment = 8;

/** Lines that are written anew from `begin` to `end`, into the same buffer as long as it is large enough. */
export class StrokeGeometry extends LineSegmentsGeometry {
  private numbers = new Float32Array();
  private buffer?: InstancedInterleavedBuffer;
  private count = 0;

  begin(): void {
    this.count = 0;
  }

  line(...points: readonly Point[]): void {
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

  /** Calls with the ends of each segment, in one array that is used again. */
  eachSegment(call: (numbers: Float32Array, at: number) => void): void {
    for (let i = 0; i < this.count; i += 1) call(this.numbers, i * perSegment);
  }

  private segment(from: Point, to: Point, start: number): number {
    if ((this.count + 1) * perSegment > this.numbers.length) this.grow();
    const at = this.count * perSegment;
    const { numbers } = this;
    const end = start + Math.hypot(to.x - from.x, to.y - from.y, (to.z ?? 0) - (from.z ?? 0));
    numbers[at] = from.x;
    numbers[at + 1] = from.y;
    numbers[at + 2] = from.z ?? 0;
    numbers[at + 3] = to.x;
    numbers[at + 4] = to.y;
    numbers[at + 5] = to.z ?? 0;
    numbers[at + 6] = start;
    numbers[at + 7] = end;
    this.count += 1;
    return end;
  }

  private grow(): void {
    const before = this.numbers;
    this.numbers = new Float32Array(Math.max(8 * perSegment, 2 * before.length));
    this.numbers.set(before);
    // The old buffer leaves the graphics card.
    this.dispose();
    const buffer = new InstancedInterleavedBuffer(this.numbers, perSegment, 1).setUsage(DynamicDrawUsage);
    this.buffer = buffer as InstancedInterleavedBuffer;
    const part = (size: number, offset: number) => new InterleavedBufferAttribute(buffer, size, offset);
    this.setAttribute('instanceStart', part(3, 0));
    this.setAttribute('instanceEnd', part(3, 3));
    this.setAttribute('instanceDistanceStart', part(1, 6));
    this.setAttribute('instanceDistanceEnd', part(1, 7));
  }
}
