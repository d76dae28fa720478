// Tools that draw by points. Each says what to ask for, what to show and what to create.
import type { Vector3 } from 'three';
import { say } from '../../../common/notice.ts';
import { newestOnly } from '../../../common/watch.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { ElementType } from '../../scene/enums.ts';
import type { ConstraintRecord } from '../../scene/sketchPlane/constraintRecord.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqualPoint } from '../../scene/sketchPlane/lines.ts';
import { getCurDistol } from '../../scene/sketchPlane/tolerances.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { diagonals } from '../inference/candidates.ts';
import { constraintsOf, type Drawn, type End, type PickedPoint } from '../inference/Inferred.ts';
import { type Inference, infer, type Purpose } from '../inference/infer.ts';
import type { Change, Sequel } from '../kernel/Change.ts';
import { shapesOf } from '../kernel/drawnCurves.ts';
import { sketchQueue } from '../kernel/sketchQueue.ts';
import type { Measure } from '../labels/Measure.ts';
import type { Spot, Touches } from '../pointer/Spot.ts';
import type { Shape } from '../preview/shapes.ts';
import { type Done, type Drawing, keptPoints, newPoints, stepBack } from './drawingSteps.ts';
import { HoverView } from './HoverView.ts';
import { joinEnds } from './joinEnds.ts';
import { OfferedSizes, type TypedSize } from './OfferedSizes.ts';
import { type Count, type Option, SketchTool } from './SketchTool.ts';

const { CONSTRAINT_LOGICAL_COINCIDENCE: COINCIDENCE } = ConstraintType;
const { SNAPPOINT, POINT, POINTONCURVE, VERTEX, CURVE, EDGE } = ElementType;

type Points = readonly Vector3[];

/** All points are in the sketch's own coordinates; the kernel takes them in those of the model (`fromXoy`). */
export abstract class DrawingTool extends SketchTool<Drawing> {
  protected get touches(): Touches {
    const except = new Set([...sketchQueue.leaving, ...diagonals()].map(({ id }) => id));
    return { types: [SNAPPOINT, POINT, POINTONCURVE, VERTEX, CURVE, EDGE], unmarked: true, except };
  }
  /** What the user is asked for, point by point. */
  protected abstract readonly steps: readonly string[];
  /** Says which form the kernel wants the constraints in. */
  protected readonly drawn: Drawn = 'line';

  private readonly view = new HoverView();
  private readonly offered = new OfferedSizes(size => this.takeSize(size));
  /** The user goes on with each point that he sets. What comes for an earlier one isn't offered any more. */
  private readonly goOn = newestOnly();
  /** Where the pointer has been since the last point was set. */
  private hovered?: Spot | undefined;

  constructor(count?: Count, option?: Option) {
    super({ picks: [], done: [], count, option });
    runningCommand.whileRunning(() => {
      this.view.dispose();
      this.offered.hide();
    });
  }

  /** What the points would make. The last one is under the finger. */
  protected preview(...points: Points): readonly Shape[] {
    return shapesOf(this.commands(...points));
  }
  /** Lines that help to place the last point. */
  protected aids(..._points: Points): readonly Shape[] {
    return [];
  }
  /** What to ask of the kernel once all points are there. Nothing when they make no shape. */
  protected abstract commands(...points: Points): readonly KernelCommand[];
  /**
   * Binds the new curves, as a part of the same step of undo. If there are several commands, the ends of their curves
   * that meet stay together.
   */
  protected bonds(commands: readonly KernelCommand[]): Sequel | undefined {
    return commands.filter(({ Type }) => Type.startsWith('create')).length > 1 ? joinEnds : undefined;
  }
  /** The sizes that show meanwhile, and that the user may type afterwards. */
  protected measures(..._points: Points): readonly Measure[] {
    return [];
  }
  /** What the point after these is set for: that tells what inference looks for. */
  protected purpose(..._points: Points): Purpose {
    return {};
  }
  /** For tools that draw chains: where the next piece begins. Empty where the chain ends by itself. */
  protected next?(piece: Change, ...points: Points): readonly PickedPoint[];

  /** For tools that do more once the piece is there. */
  protected follow(_piece: Change): void {}

  /** A chain ends where the user says so, once it has a piece. */
  override get canFinish(): boolean {
    return this.next !== undefined && keptPoints(this.state) > 0;
  }

  /** The pieces of a chain are on their way already. Any other shape is made of the points that are there. */
  override finish(): void {
    if (this.next) this.reset();
    else this.create();
  }

  protected reset(): void {
    this.step({ picks: [], done: [] });
    this.view.show([]);
  }

  /** The user goes on or back, and the sizes of what he has drawn last are no longer offered. */
  private step(changed: Partial<Drawing>): () => boolean {
    this.view.hideSizes();
    this.offered.hide();
    return this.change(changed);
  }

  private change(changed: Partial<Drawing>): () => boolean {
    this.hovered = undefined;
    this.set({ guide: undefined, ...changed });
    return this.goOn();
  }

  override get count(): Count | undefined {
    return this.state.count;
  }

  override get option(): Option | undefined {
    return this.state.option;
  }
  override toggleOption(): void {
    if (this.option) this.set({ option: { ...this.option, isOn: !this.option.isOn } });
  }

  override recount(value: number): void {
    if (this.count) this.set({ count: { ...this.count, value } });
    if (this.points.length > 1) this.view.show(this.preview(...this.points));
  }

  get prompt(): string {
    return this.steps[this.state.picks.length] ?? '';
  }

  /**
   * The constraints that the picked points bring. `ends` says for each of them which point of the new geometry it is. A
   * point without an end brings none.
   */
  protected constraints(...ends: readonly (End | undefined)[]): ConstraintRecord[] {
    return this.state.picks.flatMap((pick, i) => {
      const end = ends[i];
      return end === undefined ? [] : constraintsOf(pick, end, this.drawn);
    });
  }

  /** A point of the unfinished shape to which the user comes back. */
  protected ownPoint(_spot: Spot): Vector3 | undefined {
    return undefined;
  }

  protected override meant(spot: Spot): Spot {
    const { reach } = spot;
    const own = this.ownPoint(spot);
    if (own) return { at: own, snap: 0, reach };
    const pointed: Spot = { at: spot.pointed ?? spot.at, snap: 0, reach };
    const last = this.points.at(-1);
    const { isRim, isAround = isRim, isFree } = this.purpose(...this.points);
    // A small circle runs so close to its centre that the finger on its rim touches that too.
    if ((isAround || isFree) && last && isEqualPoint(last, spot.at)) return pointed;
    // The middle line of a slot gives it no width, though the finger on its rim touches that too.
    if (isFree && !this.givesShape(spot.at)) return pointed;
    return spot;
  }

  /** False only for a last point that leaves nothing to draw. */
  private givesShape(at: Vector3): boolean {
    const points = [...this.points, at];
    return points.length < this.steps.length || this.commands(...points).length > 0;
  }

  protected hover(spot: Spot): void {
    this.hovered = spot;
    const place = this.place(spot);
    const points = [...this.points, place.at];
    if (points.length === 1) {
      this.view.follow(place, [], []);
      return;
    }
    const shapes = [...this.preview(...points), ...this.aids(...points)];
    this.view.follow(place, shapes, this.measures(...points));
    // A mouse may be on its way to them.
    if (this.isPressed) this.offered.hide();
  }

  protected pick(spot: Spot): void {
    const picked = this.place(spot);
    const before = this.points.at(-1);
    if (before && isEqualPoint(before, picked.at)) return;
    this.step({ picks: [...this.state.picks, picked] });
    if (this.state.picks.length === this.steps.length) this.create();
  }

  /** Nobody sets two points at once that lie so close together. */
  protected override isRepeated(): boolean {
    return this.isOnLastTap;
  }

  protected override leave(): void {
    this.hovered = undefined;
    this.view.leave(this.points);
  }

  /** The kernel may have moved what the next point is drawn from, even under a finger that is drawing. */
  private refresh(): void {
    if (this.hovered) this.hover(this.hovered);
    else this.leave();
  }

  protected takeBack(): boolean {
    const begun = newPoints(this.state);
    const { size } = this.state.done.at(-1) ?? {};
    const isNewest = this.step(stepBack(this.state));
    this.leave();
    if (begun === 1) this.offered.offerAgain();
    else if (begun === 0) {
      // The sketch's own undo takes the last shape, or its size.
      this.offered.forget();
      if (size) this.offerAnew(size, isNewest);
    }
    return begun > 0;
  }

  /** The user can correct a size that he has taken back. */
  private async offerAnew(size: TypedSize, isNewest: () => boolean): Promise<void> {
    // The sketch's own undo begins right after that of the tool.
    await null;
    await sketchQueue.done();
    if (this.isRunning() && isNewest()) size.offerAnew();
  }

  protected restore(state: Drawing): void {
    this.step(state);
    this.leave();
  }

  override get drawnFrom(): Vector3 | undefined {
    const last = this.points.at(-1);
    return last && fromXoy(last);
  }

  protected get points(): Points {
    return this.state.picks.map(({ at }) => at);
  }

  /** Where a point that is set here comes to lie, and what it will be bound to. */
  protected place(spot: Spot): Inference {
    const own = this.ownPoint(spot);
    if (own) return { at: own, inferred: [], suggestions: [{ type: COINCIDENCE }] };
    const last = this.points.at(-1);
    if (last && this.isBeside(last, spot)) return { at: last, inferred: [], suggestions: [] };
    return infer(spot, this.purpose(...this.points));
  }

  /**
   * A finger that touches the last point again comes down a little beside it. Only what lies there already, or what needs just a
   * direction or a width, can be so near.
   */
  private isBeside(last: Vector3, { at, element }: Spot): boolean {
    return !element && !this.purpose(...this.points).isFree && last.distanceTo(at) < getCurDistol();
  }

  private async create(): Promise<void> {
    const { points } = this;
    const { picks, done } = this.state;
    const commands = this.commands(...points);
    if (commands.length === 0) {
      this.set({ picks: picks.slice(0, -1) });
      say('此处无法生成图形，请选择其他位置');
      return;
    }
    const measures = this.measures(...points);
    this.offered.forget();
    const piece = sketchQueue.change(commands, { sequel: this.bonds(commands) });
    this.follow(piece);
    const next = this.next?.(piece, ...points) ?? [];
    const from = picks.slice(0, 1);
    const entry = { from, kept: next.length };
    const isNewest = this.step({ picks: next, done: this.next ? [...done, entry] : [] });
    this.leave();
    const created = await piece.made;
    if (!created) this.forget(entry);
    if (!this.isRunning() || !isNewest()) return;
    if (created) this.offered.offer(measures, created);
    // A piece that the kernel refuses can be drawn anew from where it began.
    else if (this.next) this.set({ picks: from });
    this.refresh();
  }

  /** Undo passes over what the kernel hasn't made, whatever the user has done since. */
  private forget(entry: Done): void {
    const { done } = this.state;
    if (done.includes(entry)) this.set({ done: done.filter(other => other !== entry) });
  }

  /** A size that is typed is a step of its own: undo takes it back before the shape. */
  private async takeSize(size: TypedSize): Promise<void> {
    const { picks, done } = this.state;
    const entry = { from: picks, kept: picks.length, size };
    const isNewest = this.change({ done: [...done, entry] });
    if (!(await size.drive())) this.forget(entry);
    if (!this.isRunning() || !isNewest()) return;
    size.offerOthers();
    this.refresh();
  }
}
