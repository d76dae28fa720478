import type { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { SnapPointBuilder } from '../kernel/SnapPointBuilder.ts';
import { DrawingTool } from './DrawingTool.ts';

export class Point extends DrawingTool {
  protected readonly steps = ['指定点的位置'];
  protected override readonly drawn = 'point';

  protected commands(at: Vector3) {
    return [
      SnapPointBuilder.pointCoords(fromXoy(at), 'point'),
      SketchCommands.createAbsRelPoint('point', this.constraints(PointOnCurveType.Point)),
    ];
  }
}
