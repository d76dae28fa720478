import type { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { PointTol } from '../../scene/sketchPlane/tolerances.ts';
import type { Purpose } from '../inference/infer.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { radiusOf } from '../labels/Measure.ts';
import { ellipse } from '../preview/shapes.ts';
import { DrawingTool } from './DrawingTool.ts';

/** The short half axis. Until the user sets it, it is half as long as the other. */
function across(center: Vector3, major: Vector3, width?: Vector3): Vector3 {
  const { x, y } = major.clone().sub(center);
  const aside = major.clone().set(-y, x, 0);
  return width ? width.clone().sub(center).projectOnVector(aside) : aside.divideScalar(2);
}

export class Ellipse extends DrawingTool {
  protected readonly steps = ['指定椭圆中心', '指定长轴端点', '指定短轴长度'];

  protected override preview(center: Vector3, major: Vector3, width?: Vector3) {
    return [ellipse(center, major, across(center, major, width).length())];
  }

  protected override measures(center: Vector3, major: Vector3, width?: Vector3) {
    const long = radiusOf(center, major);
    return width ? [long, radiusOf(center, across(center, major, width).add(center))] : [long];
  }

  protected override purpose(center?: Vector3): Purpose {
    return { isFree: center !== undefined };
  }

  protected commands(center: Vector3, major: Vector3, width: Vector3) {
    const minorRadius = across(center, major, width).length();
    const constraints = this.constraints(PointOnCurveType.Center);
    return minorRadius > PointTol
      ? [SketchCommands.createEllipse(fromXoy(center), fromXoy(major), minorRadius, constraints)]
      : [];
  }
}
