import type { Vector3 } from 'three';
import type { LineMaterial } from 'three/addons/lines/LineMaterial.js';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { StrokeGeometry } from './text/StrokeGeometry.ts';

/** Lines that are drawn anew with every move of the finger, always into the same buffers. */
export class Strokes extends LineSegments2 {
  declare geometry: StrokeGeometry;

  constructor(material: LineMaterial) {
    super(new StrokeGeometry(), material);
    // Otherwise its bounding box would have to follow every move.
    this.frustumCulled = false;
  }

  draw(lines: readonly (readonly Vector3[])[]): void {
    this.geometry.begin();
    for (const line of lines) this.geometry.line(line);
    this.geometry.end();
    this.visible = this.geometry.instanceCount > 0;
  }
}
