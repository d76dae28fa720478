import type { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { acrossFrom, radiusOf } from '../labels/Measure.ts';
import { DrawingTool } from './DrawingTool.ts';

export class CenterCircle extends DrawingTool {
  protected readonly steps = ['指定圆心', '指定圆上一点'];
  protected override readonly drawn = 'circle';

  protected override measures(center: Vector3, rim: Vector3) {
    return [radiusOf(center, acrossFrom(center, rim), { point: rim })];
  }

  protected override purpose(center?: Vector3) {
    return center
      ? { isRim: true, through: (rim: Vector3) => ({ center, radius: center.distanceTo(rim) }) }
      : {};
  }

  protected commands(center: Vector3, rim: Vector3) {
    const constraints = this.constraints(PointOnCurveType.Center, 0);
    return [SketchCommands.createCircle(fromXoy(center), fromXoy(rim), constraints)];
  }
}
