import { InstancedInterleavedBuffer, InterleavedBufferAttribute, type Vector3 } from 'three';
import type { LineMaterial } from 'three/addons/lines/LineMaterial.js';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { LineSegmentsGeometry } from 'three/addons/lines/LineSegmentsGeometry.js';

/** Lines that are drawn anew with every move of the finger, always into the same buffers. */
export class Strokes extends LineSegments2 {
  private capacity = 0;
  private ends = new Float32Array();
  private distances = new Float32Array();

  constructor(material: LineMaterial) {
    super(new LineSegmentsGeometry(), material);
    // Its box would have to follow every move.
    this.frustumCulled = false;
    this.reserve(512);
  }

  draw(lines: readonly (readonly Vector3[])[]): void {
    const count = lines.reduce((sum, line) => sum + Math.max(0, line.length - 1), 0);
    if (count > this.capacity) this.reserve(2 * count);
    const { ends, distances, geometry } = this;
    let at = 0;
    for (const line of lines) {
      let length = 0;
      line.forEach((end, i) => {
        const start = line[i - 1];
        if (!start) return;
        start.toArray(ends, 6 * at);
        end.toArray(ends, 6 * at + 3);
        distances[2 * at] = length;
        length += start.distanceTo(end);
        distances[2 * at + 1] = length;
        at += 1;
      });
    }
    geometry.instanceCount = count;
    this.visible = count > 0;
    for (const name of ['instanceStart', 'instanceDistanceStart'])
      (geometry.attributes[name] as InterleavedBufferAttribute).data.needsUpdate = true;
  }

  private reserve(capacity: number): void {
    this.geometry.dispose();
    this.capacity = capacity;
    this.ends = new Float32Array(6 * capacity);
    this.distances = new Float32Array(2 * capacity);
    const places = new InstancedInterleavedBuffer(this.ends, 6, 1);
    const lengths = new InstancedInterleavedBuffer(this.distances, 2, 1);
    this.geometry = new LineSegmentsGeometry()
      .setAttribute('instanceStart', new InterleavedBufferAttribute(places, 3, 0))
      .setAttribute('instanceEnd', new InterleavedBufferAttribute(places, 3, 3))
      .setAttribute('instanceDistanceStart', new InterleavedBufferAttribute(lengths, 1, 0))
      .setAttribute('instanceDistanceEnd', new InterleavedBufferAttribute(lengths, 1, 1));
  }
}
