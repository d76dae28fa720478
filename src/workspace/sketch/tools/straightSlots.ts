import { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { PointTol } from '../../scene/sketchPlane/tolerances.ts';
import type { Purpose } from '../inference/infer.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { lengthOf, radiusOf } from '../labels/Measure.ts';
import { type Shape, segment } from '../preview/shapes.ts';
import { straightRadius } from '../preview/slots.ts';
import { DrawingTool } from './DrawingTool.ts';

const { Start, Middle, End } = PointOnCurveType;

export class StraightSlot extends DrawingTool {
  protected readonly steps: readonly string[] = ['指定中心线起点', '指定中心线终点', '指定槽宽'];
  /** Which point of the centre line the user sets first. */
  protected readonly first: typeof Start | typeof Middle = Start;
  protected readonly slotType: 1 | 2 = 1;

  protected startOf(first: Vector3, _end: Vector3): Vector3 {
    return first;
  }

  protected override preview(first: Vector3, end: Vector3, width?: Vector3): readonly Shape[] {
    if (width) return super.preview(first, end, width);
    const start = this.startOf(first, end);
    const { lines, points } = segment(start, end);
    return [{ dashes: lines, points }];
  }

  protected override measures(first: Vector3, end: Vector3, width?: Vector3) {
    const start = this.startOf(first, end);
    if (!width) return [lengthOf(start, end)];
    const along = end
      .clone()
      .sub(start)
      .setLength(straightRadius(start, end, width));
    const aside = new Vector3(along.y, -along.x);
    const inside = start.clone().lerp(end, 0.5);
    return [
      lengthOf(start.clone().add(aside), end.clone().add(aside), { inside }),
      radiusOf(start, start.clone().sub(along), { which: created => created[3] }),
    ];
  }

  protected override purpose(first?: Vector3, end?: Vector3): Purpose {
    return end ? { isFree: true } : { from: first };
  }

  protected commands(first: Vector3, end: Vector3, width: Vector3) {
    if (straightRadius(first, end, width) < PointTol) return [];
    const points = [first, end, width].map(fromXoy);
    return [SketchCommands.createSlot(this.slotType, points, this.constraints(this.first, End))];
  }
}

export class CenterStraightSlot extends StraightSlot {
  protected override readonly steps = ['指定槽中心', '指定中心线终点', '指定槽宽'];
  protected override readonly first = Middle;
  protected override readonly slotType = 2;

  protected override startOf(middle: Vector3, end: Vector3): Vector3 {
    return middle.clone().multiplyScalar(2).sub(end);
  }
}
