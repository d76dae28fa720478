import type { Vector3 } from 'three';
import { ConstraintElement } from '../../model/elements/ConstraintElement.ts';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { ElementType } from '../../scene/enums.ts';
import { elementNow } from '../../scene/registry/elementNow.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqualPoint } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { guidesFrom } from '../inference/guides.ts';
import type { Inferred } from '../inference/Inferred.ts';
import type { Change } from '../kernel/Change.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { lengthOf, radiusOf } from '../labels/Measure.ts';
import { outsideStart } from '../labels/outsideStart.ts';
import type { Spot } from '../pointer/Spot.ts';
import type { Shape } from '../preview/shapes.ts';
import { ChainEnd } from './ChainEnd.ts';
import { DrawingTool } from './DrawingTool.ts';
import { endOf, type LeavingArc } from './LeavingArc.ts';

const { Start, End, Center, SnapPoint, OnCurve } = PointOnCurveType;
const { CONSTRAINT_LOGICAL_COINCIDENCE: COINCIDENCE } = ConstraintType;

/** A chain of lines and arcs. A finger that rests on the chain's end begins an arc, too. */
export class Line extends DrawingTool {
  protected readonly steps = ['指定起点', '指定终点'];
  /** The arc that the button has begun. A mouse comes to it from there, so each place chooses the direction anew. */
  private unaimed?: LeavingArc | undefined;

  override get prompt(): string {
    return this.bent ? '指定圆弧终点' : super.prompt;
  }

  override get option() {
    return this.chainEnd && { title: '圆弧', isOn: this.chainEnd.isBent };
  }
  override toggleOption(): void {
    this.bend(!this.bent);
    this.unaimed = this.bent;
  }

  protected override comeDown(): void {
    this.unaimed = undefined;
    this.bent?.forgetHeading();
  }

  protected override hover(spot: Spot): void {
    this.unaimed?.forgetHeading();
    // Whoever slides on keeps the direction that he has chosen where he came down.
    if (this.isPressed) this.unaimed = undefined;
    super.hover(spot);
  }

  protected override aids(start: Vector3, end: Vector3): Shape[] {
    const { guide } = this.state;
    return guide ? [guidesFrom(start, guide)] : (this.chainEnd?.leaving.aidsTo(end) ?? []);
  }

  protected override measures(start: Vector3, end: Vector3) {
    const bend = this.bent?.to(end);
    if (bend) return [radiusOf(bend.center, start, { point: start })];
    const along = this.chainEnd?.along;
    return [lengthOf(start, end, { by: 'endPoint', offered: span => outsideStart(...span, along) })];
  }

  protected override purpose(start?: Vector3) {
    return this.bent?.purpose ?? { from: start };
  }

  protected override rest(spot: Spot): void {
    const start = this.points.at(-1);
    if (start && isEqualPoint(start, spot.at)) this.bend(true);
    else if (start && spot.snap === OnCurve && !this.bent) {
      this.set({ guide: spot.element });
      this.hover(spot);
    }
  }

  protected commands(start: Vector3, end: Vector3) {
    const { bent } = this;
    if (!bent) return [SketchCommands.createLine(fromXoy(start), fromXoy(end), this.constraints(Start, End))];
    const bend = bent.to(end);
    if (!bend) return [];
    // The kernel knows only arcs that run counter-clockwise.
    const [from, to] = bend.clockwise ? [end, start] : [start, end];
    const constraints = [
      ...this.constraints(bend.clockwise ? End : Start),
      ...bent.constraints(bend, 0),
      ...this.constraints(undefined, bend.clockwise ? Start : End),
    ];
    return [SketchCommands.createArc(fromXoy(bend.center), fromXoy(from), fromXoy(to), constraints)];
  }

  protected override next(piece: Change, _start: Vector3, end: Vector3): readonly ChainEnd[] {
    const id = piece.drafts[0]?.id ?? 0;
    const snap = this.bent?.to(end)?.clockwise ? Start : End;
    const element = sketchManager.getElementById(id);
    const last = element && endOf(element, snap);
    return last && !this.endsOnPoint() ? [new ChainEnd(id, snap, last)] : [];
  }

  private get chainEnd(): ChainEnd | undefined {
    const [start] = this.state.picks;
    return start instanceof ChainEnd ? start : undefined;
  }

  /** Set while the next piece is an arc. */
  private get bent(): LeavingArc | undefined {
    return this.chainEnd?.isBent ? this.chainEnd.leaving : undefined;
  }

  private bend(isBent: boolean): void {
    if (this.chainEnd) this.set({ picks: [this.chainEnd.bend(isBent)] });
  }

  /**
   * Whether the chain has met a point of the sketch, where it ends. The origin counts only if something is bound to it
   * already, and the centre of a hole of the model never: nobody sees a point there.
   */
  private endsOnPoint(): boolean {
    const { picks, done } = this.state;
    const isOrigin = ({ snap }: { snap: number }) => snap === SnapPoint;
    const isHole = ({ id, snap }: Inferred) => snap === Center && elementNow(id)?.type === ElementType.EDGE;
    const isHeld = () =>
      [...done.flatMap(({ from }) => from), ...picks.slice(0, -1)].some(({ inferred }) =>
        inferred.some(isOrigin),
      ) ||
      sketchManager.elementList.some(
        element =>
          element instanceof ConstraintElement &&
          element.subType === COINCIDENCE &&
          element.geometries.some(({ snapType }) => snapType === SnapPoint),
      );
    const { inferred = [] } = picks.at(-1) ?? {};
    return inferred.some(held => held.type === COINCIDENCE && !isHole(held) && (!isOrigin(held) || isHeld()));
  }
}
