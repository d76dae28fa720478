import { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { lengthOf } from '../labels/Measure.ts';
import { isWide } from '../preview/shapes.ts';
import { DrawingTool } from './DrawingTool.ts';

const { Point, End } = PointOnCurveType;

/** All four corners, beginning with the one across the centre. */
function cornersOf(center: Vector3, corner: Vector3) {
  const across = center.clone().multiplyScalar(2).sub(corner);
  return [across, new Vector3(corner.x, across.y), corner, new Vector3(across.x, corner.y)] as const;
}

export class CenterRect extends DrawingTool {
  protected readonly steps = ['指定中心点', '指定角点'];

  protected override measures(center: Vector3, corner: Vector3) {
    const [a, b, , d] = cornersOf(center, corner);
    return [lengthOf(a, b, { inside: center }), lengthOf(a, d, { curve: 3, inside: center })];
  }

  protected commands(center: Vector3, corner: Vector3) {
    if (!isWide(center, corner)) return [];
    const constraints = this.constraints({ id: -1, snap: Point }, { id: -2, snap: End });
    return [SketchCommands.createRectangleForCenter(fromXoy(center), fromXoy(corner), constraints)];
  }
}
