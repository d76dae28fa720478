import type { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { roundThrough } from '../../scene/sketchPlane/rounds.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { radiusOf } from '../labels/Measure.ts';
import { circle } from '../preview/shapes.ts';
import { DrawingTool } from './DrawingTool.ts';

/** Two points span the circle until there is a third. */
const centerOf = (a: Vector3, b: Vector3, c?: Vector3) =>
  c ? roundThrough(a, b, c)?.center : a.clone().add(b).divideScalar(2);

export class ThreePntCircle extends DrawingTool {
  protected readonly steps = ['指定圆上第一点', '指定圆上第二点', '指定圆上第三点'];
  protected override readonly drawn = 'circle';

  protected override preview(a: Vector3, b: Vector3, c?: Vector3) {
    const center = centerOf(a, b, c);
    const rim = { rim: c ? [a, b, c] : [a, b] };
    return center ? [circle(center, a), rim] : [rim];
  }

  protected override measures(a: Vector3, b: Vector3, c?: Vector3) {
    const center = centerOf(a, b, c);
    return center ? [radiusOf(center, c ?? b)] : [];
  }

  protected override purpose(a?: Vector3, b?: Vector3) {
    return { through: (c: Vector3) => (a && b ? roundThrough(a, b, c) : undefined) };
  }

  protected commands(a: Vector3, b: Vector3, c: Vector3) {
    const [first, second, third] = [a, b, c].map(fromXoy) as [Vector3, Vector3, Vector3];
    return roundThrough(a, b, c)
      ? [SketchCommands.createCircleForThreePnts(first, second, third, this.constraints(0, 0, 0))]
      : [];
  }
}
