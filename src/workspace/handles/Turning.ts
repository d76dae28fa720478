import { MathUtils, type Vector3 } from 'three';
import type { ViewTouch } from '../scene/types.ts';
import { wayAlong } from './screenWays.ts';

/** How far a finger turns about a point, in degrees. It may go round more than once. */
export class Turning {
  private readonly angleOf: (finger: ViewTouch) => number;
  private last: number;
  private angle = 0;

  /** A turn from `u` towards `v` is positive. */
  constructor(finger: ViewTouch, center: Vector3, u: Vector3, v: Vector3) {
    this.angleOf = place => {
      const [a, b] = wayAlong(undefined, place, center, u, v);
      return MathUtils.radToDeg(Math.atan2(b, a));
    };
    this.last = this.angleOf(finger);
  }

  follow(finger: ViewTouch): number {
    const now = this.angleOf(finger);
    const step = now - this.last;
    this.angle += step - 360 * Math.round(step / 360);
    this.last = now;
    return this.angle;
  }
}
