import { MathUtils, type Vector3 } from 'three';

/** Follows the finger about a centre: the arc runs the way round that the finger has gone. */
export class Sweep {
  private start?: Vector3;
  private last = 0;
  private swept = 0;

  /** Where the arc ends, on the circle through its start. */
  follow(center: Vector3, start: Vector3, finger: Vector3): { at: Vector3; clockwise: boolean } {
    const angle = Math.atan2(finger.y - center.y, finger.x - center.x);
    if (this.start !== start) {
      this.start = start;
      this.last = Math.atan2(start.y - center.y, start.x - center.x);
      this.swept = 0;
    }
    // The shorter way from where the finger was before.
    const step = MathUtils.euclideanModulo(angle - this.last + Math.PI, 2 * Math.PI) - Math.PI;
    this.last = angle;
    this.swept = (this.swept + step) % (2 * Math.PI);
    const at = finger.clone().sub(center).setLength(center.distanceTo(start)).add(center);
    return { at, clockwise: this.swept < 0 };
  }
}
