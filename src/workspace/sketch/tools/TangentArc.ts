import type { Vector3 } from 'three';
import { say } from '../../../common/notice.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqualPoint } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementView } from '../../scene/types.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { radiusOf } from '../labels/Measure.ts';
import type { Spot } from '../pointer/Spot.ts';
import type { Shape } from '../preview/shapes.ts';
import { DrawingTool } from './DrawingTool.ts';
import { endOf, LeavingArc } from './LeavingArc.ts';

const { Start, End } = PointOnCurveType;
const closed: readonly unknown[] = [GeomType.CIRCLE, GeomType.ELLIPSE];

/**
 * Finds the curve that ends at the spot. The finger may have touched something else there, such as the centre of a
 * hole, so all curves of the sketch are searched, the touched one first.
 */
function endAt(spot: Spot): Spot | undefined {
  const isOpen = ({ type, params }: ElementView) =>
    type === ElementType.CURVE && !closed.includes(params.type);
  return sketchManager.elementList
    .filter(isOpen)
    .sort((a, b) => Number(b === spot.element) - Number(a === spot.element))
    .flatMap(element => [Start, End].map(snap => ({ ...spot, element, snap })))
    .find(({ element, snap }) => {
      const end = endOf(element, snap);
      return end && isEqualPoint(end.at, spot.at);
    });
}

/** Goes on from the end of a curve. */
export class TangentArc extends DrawingTool {
  protected readonly steps = ['选择曲线端点', '指定圆弧终点'];
  protected override readonly drawn = 'arc';
  private leaving?: LeavingArc;

  protected override pick(spot: Spot): void {
    if (this.state.picks.length > 0) {
      super.pick(spot);
      return;
    }
    const place = endAt(spot);
    const from = place?.element && endOf(place.element, place.snap);
    if (from) {
      this.leaving = new LeavingArc(from);
      super.pick(place);
    } else say('请选择草图中曲线的端点');
  }

  protected override comeDown(): void {
    this.leaving?.forgetHeading();
  }

  /**
   * A finger that rests at the arc's start lets it leave in another direction. Elsewhere the user only looks at what
   * he has drawn.
   */
  protected override rest({ at }: Spot): void {
    const [start] = this.points;
    if (start && isEqualPoint(start, at)) this.leaving?.forgetHeading();
  }

  protected override aids(_start: Vector3, end: Vector3): Shape[] {
    return this.leaving?.aidsTo(end) ?? [];
  }

  protected override measures(start: Vector3, end: Vector3) {
    const bend = this.leaving?.to(end);
    return bend ? [radiusOf(bend.center, start)] : [];
  }

  protected override purpose(start?: Vector3) {
    return (start && this.leaving?.purpose) ?? {};
  }

  protected commands(start: Vector3, end: Vector3) {
    const bend = this.leaving?.to(end);
    if (!this.leaving || !bend) return [];
    const [from, to] = bend.clockwise ? [end, start] : [start, end];
    const ends = bend.clockwise ? [End, Start] : [Start, End];
    const constraints = [...this.leaving.constraints(bend), ...this.constraints(...ends)];
    return [SketchCommands.createArc(fromXoy(bend.center), fromXoy(from), fromXoy(to), constraints)];
  }
}
