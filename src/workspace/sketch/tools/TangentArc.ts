import type { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { radiusOf } from '../labels/Measure.ts';
import type { Spot } from '../pointer/Spot.ts';
import type { Shape } from '../preview/shapes.ts';
import { DrawingTool } from './DrawingTool.ts';
import { endOf, LeavingArc } from './LeavingArc.ts';

const { Start, End } = PointOnCurveType;

/** Goes on from the end of a curve. */
export class TangentArc extends DrawingTool {
  protected readonly steps = ['选择曲线端点', '指定圆弧终点'];
  protected override readonly drawn = 'arc';
  private leaving?: LeavingArc;

  protected override pick(spot: Spot): void {
    if (this.state.picks.length === 0) {
      const from = spot.element && endOf(spot.element, spot.snap);
      if (!from) return;
      this.leaving = new LeavingArc(from);
    }
    super.pick(spot);
  }

  protected override rest(): void {
    this.leaving?.forgetHeading();
  }

  protected preview(_start: Vector3, end: Vector3): Shape[] {
    return this.leaving ? [this.leaving.shapeTo(end)] : [];
  }

  protected override aids(_start: Vector3, end: Vector3): Shape[] {
    return this.leaving?.aidsTo(end) ?? [];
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
