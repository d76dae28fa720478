import { BufferAttribute, DynamicDrawUsage, InterleavedBuffer, type Matrix4 } from 'three';
import { LineSegmentsGeometry } from 'three/addons/lines/LineSegmentsGeometry.js';
import { layout, perSegment, type StrokeGeometry, setSegments, transform } from './StrokeGeometry.ts';

/** One segment, as the material for wide lines wants it. */
const { attributes, index } = new LineSegmentsGeometry();
const corners = attributes.position?.count ?? 0;
const triangles = [...(index?.array ?? [])];
const size = corners * perSegment;

/**
 * The lines of many drawings, written anew from `begin` to `end`. Each segment has corners of its own: hundreds of tiny
 * instances would take longer to draw than one large object.
 */
export class StrokeSheet extends LineSegmentsGeometry {
  private numbers = new Float32Array();
  private buffer?: InterleavedBuffer;
  private count = 0;

  constructor() {
    super();
    // Otherwise the renderer would look for instances.
    Object.assign(this, { isInstancedBufferGeometry: false });
  }

  begin(): void {
    this.count = 0;
  }

  /** Adds a copy of lines that stand at `place`. */
  add(lines: StrokeGeometry, place: Matrix4): void {
    lines.eachSegment((segment, from) => {
      const at = this.count * size;
      if (at === this.numbers.length) this.grow();
      const { numbers } = this;
      for (let i = 0; i < perSegment; i += 1) numbers[at + i] = segment[from + i] as number;
      transform(numbers, at + layout.start, place);
      transform(numbers, at + layout.end, place);
      for (let corner = 1; corner < corners; corner += 1)
        numbers.copyWithin(at + corner * perSegment, at, at + perSegment);
      this.count += 1;
    });
  }

  end(): void {
    this.setDrawRange(0, this.count * triangles.length);
    if (this.buffer) this.buffer.needsUpdate = true;
  }

  private grow(): void {
    const room = Math.max(64, 2 * this.count);
    const before = this.numbers;
    this.numbers = new Float32Array(room * size);
    this.numbers.set(before);
    // Releases the old buffers on the graphics card.
    this.dispose();
    this.buffer = new InterleavedBuffer(this.numbers, perSegment);
    setSegments(this, this.buffer.setUsage(DynamicDrawUsage));
    const segments = Array.from({ length: room }, (_, segment) => segment);
    this.setIndex(segments.flatMap(segment => triangles.map(corner => corner + segment * corners)));
    for (const name of ['position', 'uv'] as const) {
      const { array = [], itemSize = 1 } = attributes[name] ?? {};
      const all = Float32Array.from(segments.flatMap(() => [...array]));
      this.setAttribute(name, new BufferAttribute(all, itemSize));
    }
  }
}
