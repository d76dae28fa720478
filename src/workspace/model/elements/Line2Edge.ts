import { BufferGeometry, Line, LineSegments } from 'three';
import { LineMaterial } from 'three/addons/lines/LineMaterial.js';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { LineGeometry } from '../../scene/LineGeometry.ts';

/** A line of constant width on the screen. A tap tests the thin line inside it. */
export class Line2Edge extends LineSegments2 {
  readonly isLine2 = true;
  /** It isn't a child of this line, because it is never drawn. It uses the same coordinates. */
  readonly line: Line;

  constructor(geometry = new BufferGeometry(), material = new LineMaterial()) {
    super(
      geometry.getAttribute('position') ? new LineGeometry().fromLine({ geometry }) : undefined,
      material,
    );
    this.line = geometry.index ? new LineSegments(geometry) : new Line(geometry);
    this.line.parent = this;
    // Dashes are measured along the line.
    if (!geometry.index) this.computeLineDistances();
  }

  override clone(): this {
    return new Line2Edge(this.line.geometry, this.material.clone()) as this;
  }

  /** Not called yet. */
  setGeometryFromPoints(points: readonly { x: number; y: number; z?: number }[]): this {
    this.geometry.dispose();
    this.geometry = new LineGeometry().setPositions(points.flatMap(({ x, y, z = 0 }) => [x, y, z]));
    return this;
  }

  override updateMatrixWorld(force?: boolean): void {
    if (this.parent) this.line.matrixWorld.copy(this.parent.matrixWorld);
    super.updateMatrixWorld(force);
  }

  override raycast(...test: Parameters<Line['raycast']>): void {
    this.line.raycast(...test);
  }

  /** The same line for another place, without the thin one that taps test. */
  getDisplayObj(material: LineMaterial = this.material): LineSegments2 {
    return Object.assign(new LineSegments2(this.geometry, material), { isLine2: true });
  }
}
