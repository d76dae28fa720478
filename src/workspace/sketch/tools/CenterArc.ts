import type { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqualPoint } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { turnAbout } from '../inference/turns.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { radiusOf } from '../labels/Measure.ts';
import { Sweep } from '../preview/Sweep.ts';
import { arc, circle, type Shape, turnLines } from '../preview/shapes.ts';
import { DrawingTool } from './DrawingTool.ts';

const { Center, Start, End } = PointOnCurveType;

export class CenterArc extends DrawingTool {
  protected readonly steps = ['指定圆心', '指定圆弧起点', '指定圆弧终点'];
  protected override readonly drawn = 'arc';
  private readonly sweep = new Sweep();

  protected override preview(center: Vector3, start: Vector3, end?: Vector3): Shape[] {
    if (!end) return [circle(center, start)];
    const { at, clockwise } = this.sweep.follow(center, start, end);
    return [arc(center, start, at, clockwise)];
  }

  protected override aids(center: Vector3, start: Vector3, end?: Vector3): Shape[] {
    if (!end) return [];
    const { at } = this.sweep.follow(center, start, end);
    return [{ lines: [[center, at]] }, turnLines(center, start, at, false)];
  }

  protected override measures(center: Vector3, start: Vector3) {
    return [radiusOf(center, start)];
  }

  protected override purpose(center?: Vector3, start?: Vector3) {
    // The end is the direction in which the user points, however far away.
    return center && start
      ? { isFree: true, turn: (end: Vector3) => turnAbout(center, start, end) }
      : { isAround: true };
  }

  protected commands(center: Vector3, start: Vector3, end: Vector3) {
    const { at, clockwise } = this.sweep.follow(center, start, end);
    if (isEqualPoint(at, start)) return [];
    const [from, to] = clockwise ? [at, start] : [start, at];
    const constraints = this.constraints(Center, ...(clockwise ? [End, Start] : [Start, End]));
    return [SketchCommands.createArc(fromXoy(center), fromXoy(from), fromXoy(to), constraints)];
  }
}
