import type { Vector3 } from 'three';
import { ConstraintElement } from '../../model/elements/ConstraintElement.ts';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqualPoint } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId } from '../../scene/types.ts';
import { guidesFrom } from '../inference/guides.ts';
import type { PickedPoint } from '../inference/Inferred.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { lengthOf, radiusOf } from '../labels/Measure.ts';
import type { Spot } from '../pointer/Spot.ts';
import { arc, type Shape, segment } from '../preview/shapes.ts';
import { DrawingTool } from './DrawingTool.ts';
import { LeavingArc } from './LeavingArc.ts';

const { Start, End, SnapPoint } = PointOnCurveType;
const { CONSTRAINT_LOGICAL_COINCIDENCE: COINCIDENCE } = ConstraintType;

/** A chain of lines and arcs. A finger that rests on the chain's end begins an arc, too. */
export class Line extends DrawingTool {
  protected readonly steps = ['指定起点', '指定终点'];
  /** How an arc would go on from the last piece. */
  private leaving?: LeavingArc;
  /** Where the last piece ends: the kernel knows only arcs that run counter-clockwise. */
  private end: typeof Start | typeof End = End;
  private isClosed = false;

  override get prompt(): string {
    return this.isBent ? '指定圆弧终点' : super.prompt;
  }

  override toggleOption(): void {
    this.bend(!this.isBent);
  }

  protected preview(start: Vector3, end: Vector3): Shape[] {
    const leaving = this.leavingFrom(start);
    const guides = leaving ? [guidesFrom(start, leaving.curve)] : [];
    if (!this.isBent) return [segment(start, end), ...guides];
    const bend = leaving?.to(end);
    return [bend ? arc(bend.center, start, end, bend.clockwise) : { points: [start] }, ...guides];
  }

  protected override measures(start: Vector3, end: Vector3) {
    const bend = this.bentFrom(start)?.to(end);
    return bend ? [radiusOf(bend.center, start)] : [lengthOf(start, end)];
  }

  protected override purpose(start?: Vector3) {
    const bent = start && this.bentFrom(start);
    return bent ? { turn: (end: Vector3) => bent.turn(end) } : { from: start };
  }

  protected override rest({ at }: Spot): void {
    const last = this.state.picks.at(-1);
    if (!last || !isEqualPoint(last.at, at) || !this.leavingFrom(last.at)) return;
    this.bend(true);
  }

  protected commands(start: Vector3, end: Vector3) {
    this.isClosed = this.endsOnPoint();
    const bent = this.bentFrom(start);
    if (!bent) {
      this.end = End;
      return [SketchCommands.createLine(fromXoy(start), fromXoy(end), this.constraints(Start, End))];
    }
    const bend = bent.to(end);
    if (!bend) return [];
    this.end = bend.clockwise ? Start : End;
    const [from, to] = bend.clockwise ? [end, start] : [start, end];
    const constraints = [
      ...this.constraints(bend.clockwise ? End : Start),
      ...bent.constraints(0),
      ...this.constraints(undefined, this.end),
    ];
    return [SketchCommands.createArc(fromXoy(bend.center), fromXoy(from), fromXoy(to), constraints)];
  }

  protected override goOn([id = 0]: readonly ElementId[]): PickedPoint | undefined {
    const piece = sketchManager.getElementById(id);
    this.leaving = piece && !this.isClosed ? LeavingArc.from(piece, this.end) : undefined;
    this.bend(false);
    return (
      this.leaving && {
        at: this.leaving.start,
        inferred: [{ type: COINCIDENCE, id: Number(id), snap: this.end }],
      }
    );
  }

  protected override reset(): void {
    this.leaving = undefined;
    this.bend(false);
    super.reset();
  }

  /** The last piece may be another by now than that from whose end the line comes. */
  private leavingFrom(start: Vector3): LeavingArc | undefined {
    return this.leaving && isEqualPoint(this.leaving.start, start) ? this.leaving : undefined;
  }

  private bentFrom(start: Vector3): LeavingArc | undefined {
    return this.isBent ? this.leavingFrom(start) : undefined;
  }

  /** The next piece is an arc, or a line. */
  private get isBent(): boolean {
    return this.option?.isOn ?? false;
  }

  private bend(isOn: boolean): void {
    this.leaving?.forgetHeading();
    this.set({ option: this.leaving && { title: '圆弧', isOn } });
  }

  /** A chain that meets a point of the sketch ends there; at the origin only when something holds to that already. */
  private endsOnPoint(): boolean {
    const isHeld = () =>
      sketchManager.elementList.some(
        element =>
          element instanceof ConstraintElement &&
          element.subType === COINCIDENCE &&
          element.geometries.some(({ snapType }) => snapType === SnapPoint),
      );
    const { inferred = [] } = this.state.picks.at(-1) ?? {};
    return inferred.some(({ type, snap }) => type === COINCIDENCE && (snap !== SnapPoint || isHeld()));
  }
}
