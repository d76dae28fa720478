import type { Vector3 } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { preferCandidate } from '../inference/candidates.ts';
import type { Inference, Purpose } from '../inference/infer.ts';
import type { Change, Sequel } from '../kernel/Change.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { acrossFrom, circleIn, diameterOf } from '../labels/Measure.ts';
import type { Spot } from '../pointer/Spot.ts';
import { DrawingTool } from './DrawingTool.ts';
import { fixCmd } from './fixCmd.ts';

/** Draws a polygon with its corners on the circle. The next one has as many edges. */
export class InscribedPolygon extends DrawingTool {
  protected readonly steps: readonly string[] = ['指定多边形中心', '指定多边形顶点', '点击视图以确认'];
  protected override readonly drawn = 'polygon';
  protected readonly mode: 'inscribed' | 'circumscribed' = 'inscribed';

  constructor() {
    super({ title: '边数', value: 6, min: 3, max: 100 }, { title: '固定', isOn: false });
  }

  protected get edges(): number {
    return this.count?.value ?? 0;
  }

  /** The user wants the polygon to stay where he draws it. */
  private get enableFix(): boolean {
    return this.option?.isOn ?? false;
  }

  override get canFinish(): boolean {
    return this.state.picks.length === 2;
  }

  /** The last click only confirms, wherever it is. */
  protected override pick(spot: Spot): void {
    if (this.canFinish) this.finish();
    else super.pick(spot);
  }

  protected override measures(center: Vector3, rim: Vector3) {
    const size = diameterOf(center, acrossFrom(center, rim));
    return [this.enableFix ? { ...size, made: () => undefined } : size];
  }

  protected override purpose(_center?: Vector3, rim?: Vector3): Purpose {
    return { isFree: rim !== undefined, isAround: true };
  }

  /** Only the centre is bound to what it is set on. */
  protected override place(spot: Spot): Inference {
    const place = super.place(spot);
    return this.points.length > 0 ? { ...place, inferred: [] } : place;
  }

  protected commands(center: Vector3, rim: Vector3) {
    const constraints = this.constraints(PointOnCurveType.Center);
    const { edges, mode } = this;
    return [SketchCommands.createRegularPolygon(fromXoy(center), fromXoy(rim), edges, mode, constraints)];
  }

  protected override bonds(): Sequel | undefined {
    return this.enableFix
      ? created => [fixCmd.createConstraints([{ id: Number(circleIn(created)) }])]
      : undefined;
  }

  protected override async follow(piece: Change): Promise<void> {
    // Its many edges would crowd out its centre, which the user often needs next.
    const circle = piece.drafts[0] && sketchManager.getElementById(piece.drafts[0].id);
    if (circle) preferCandidate(circle);
    const id = circleIn((await piece.made) ?? []);
    if (id !== undefined) eventBus.emit('updatePolygonParams', { id, created: true });
  }
}

/** Draws a polygon whose edges touch the circle. */
export class CircumscribedPolygon extends InscribedPolygon {
  protected override readonly steps = ['指定多边形中心', '指定边的中点', '点击视图以确认'];
  protected override readonly mode = 'circumscribed';
}
