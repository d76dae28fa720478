import type { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { guidesFrom } from '../inference/guides.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { radiusOf } from '../labels/Measure.ts';
import type { Spot } from '../pointer/Spot.ts';
import { arc, type Shape } from '../preview/shapes.ts';
import { DrawingTool } from './DrawingTool.ts';
import { LeavingArc } from './LeavingArc.ts';

const { Start, End } = PointOnCurveType;

/** Goes on from the end of a curve. */
export class TangentArc extends DrawingTool {
  protected readonly steps = ['选择曲线端点', '指定圆弧终点'];
  protected override readonly drawn = 'arc';
  private leaving?: LeavingArc;

  protected override pick(spot: Spot): void {
    if (this.state.picks.length === 0) {
      this.leaving = spot.element && LeavingArc.from(spot.element, spot.snap);
      if (!this.leaving) return;
    }
    super.pick(spot);
  }

  protected override rest(): void {
    this.leaving?.forgetHeading();
  }

  protected preview(start: Vector3, end: Vector3): Shape[] {
    const { leaving } = this;
    const bend = leaving?.to(end);
    return leaving && bend
      ? [arc(bend.center, start, end, bend.clockwise), guidesFrom(start, leaving.curve)]
      : [{ points: [start] }];
  }

  protected override measures(start: Vector3, end: Vector3) {
    const bend = this.leaving?.to(end);
    return bend ? [radiusOf(bend.center, start)] : [];
  }

  protected override purpose(start?: Vector3) {
    return start ? { turn: (end: Vector3) => this.leaving?.turn(end) } : {};
  }

  protected commands(start: Vector3, end: Vector3) {
    const bend = this.leaving?.to(end);
    if (!this.leaving || !bend) return [];
    const [from, to] = bend.clockwise ? [end, start] : [start, end];
    const ends = bend.clockwise ? [End, Start] : [Start, End];
    const constraints = [...this.leaving.constraints(), ...this.constraints(...ends)];
    return [SketchCommands.createArc(fromXoy(bend.center), fromXoy(from), fromXoy(to), constraints)];
  }
}
