// Tools that draw by points. Each says what to ask for, what to show and what to create.
import type { Vector3 } from 'three';
import { valueEntry } from '../../commands/panel/valueEntry.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { ElementType } from '../../scene/enums.ts';
import type { ConstraintRecord } from '../../scene/sketchPlane/constraintRecord.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqualPoint } from '../../scene/sketchPlane/lines.ts';
import type { ElementId } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { constraintsOf, type Drawn, type End, type PickedPoint } from '../inference/Inferred.ts';
import { type Inference, infer, type Purpose } from '../inference/infer.ts';
import { highlightRelated, linesOf, symbolsOf } from '../inference/showSuggestions.ts';
import { typed } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchSteps.ts';
import type { Measure } from '../labels/Measure.ts';
import { ValueLabels } from '../labels/ValueLabels.ts';
import type { Spot } from '../pointer/Spot.ts';
import { PreviewLayer } from '../preview/PreviewLayer.ts';
import type { Shape } from '../preview/shapes.ts';
import { keptDimension } from '../select/dimensions.ts';
import { type Count, type Option, SketchTool } from './SketchTool.ts';

const { SNAPPOINT, POINT, POINTONCURVE, VERTEX, CURVE, EDGE } = ElementType;

type Points = readonly Vector3[];

interface Drawing {
  picks: readonly PickedPoint[];
  count?: Count;
  option?: Option | undefined;
}

/** All points are in the sketch's own coordinates; the kernel takes them in those of the model (`fromXoy`). */
export abstract class DrawingTool extends SketchTool<Drawing> {
  protected readonly touches = {
    types: [SNAPPOINT, POINT, POINTONCURVE, VERTEX, CURVE, EDGE],
    crossings: true,
  };
  /** What the user is asked for, point by point. */
  protected abstract readonly steps: readonly string[];
  /** How the kernel wants it bound. */
  protected readonly drawn: Drawn = 'line';

  private readonly layer = new PreviewLayer();
  private readonly labels = new ValueLabels();
  /** A chain waits for the kernel: its last piece may end elsewhere than the user has set it. */
  private isWaiting = false;
  /** Points that the user has set meanwhile. */
  private held: Spot[] = [];
  /** Where the chain goes on by itself. */
  private next?: PickedPoint;

  constructor(count?: Count) {
    super({ picks: [], count });
    runningCommand.whileRunning(() => {
      this.layer.dispose();
      this.labels.clear();
    });
  }

  /** What the points would make. The last one is under the finger. */
  protected abstract preview(...points: Points): readonly Shape[];
  /** What to ask of the kernel once all points are there. Nothing when they make no shape. */
  protected abstract commands(...points: Points): readonly KernelCommand[];
  /** The sizes that show meanwhile, and that the user may type afterwards. */
  protected measures(..._points: Points): readonly Measure[] {
    return [];
  }
  /** What the point after these is set for: that tells what inference looks for. */
  protected purpose(..._points: Points): Purpose {
    return {};
  }
  /** For tools that draw chains: the point where the next piece begins. */
  protected goOn?(created: readonly ElementId[]): PickedPoint | undefined;

  /** A chain ends where the user says so. */
  override get canFinish(): boolean {
    return this.goOn !== undefined && this.state.picks.length > 0;
  }

  /** What a chain has drawn stands already. Anything else is made of the points that are there. */
  override finish(): void {
    if (this.goOn) this.reset();
    else this.create();
  }

  protected reset(): void {
    this.held = [];
    this.set({ picks: [] });
    this.layer.clear();
  }

  override get count(): Count | undefined {
    return this.state.count;
  }
  override get option(): Option | undefined {
    return this.state.option;
  }

  override recount(value: number): void {
    if (this.count) this.set({ count: { ...this.count, value } });
    if (this.points.length > 1) this.layer.show(this.preview(...this.points));
  }

  get prompt(): string {
    return this.steps[this.state.picks.length] ?? '';
  }

  /** What the picked points bring with them, told by what each is of the new geometry. One that is nothing brings nothing. */
  protected constraints(...ends: readonly (End | undefined)[]): ConstraintRecord[] {
    return this.state.picks.flatMap((pick, i) => {
      const end = ends[i];
      return end === undefined ? [] : constraintsOf(pick, end, this.drawn);
    });
  }

  protected hover(spot: Spot): void {
    const place = this.place(spot);
    const points = [...this.points, place.at];
    const isFirst = points.length === 1;
    highlightRelated(place);
    const shapes = isFirst ? [] : this.preview(...points);
    this.layer.show([{ points: [place.at] }, linesOf(place), ...shapes], symbolsOf(place));
    if (!isFirst) this.labels.show(this.measures(...points));
  }

  protected pick(spot: Spot): void {
    if (this.isWaiting) {
      this.held.push(spot);
      return;
    }
    const picked = this.place(spot);
    const before = this.points.at(-1);
    if (before && isEqualPoint(before, picked.at)) return;
    this.set({ picks: [...this.state.picks, picked] });
    this.labels.clear();
    if (this.state.picks.length === this.steps.length) this.create();
  }

  /** Only the points that are set stay in sight. */
  protected override leave(): void {
    this.layer.show([{ points: this.points }]);
  }

  /** The last piece of a chain is part of the sketch: the chain ends, and the document's undo takes the piece. */
  protected takeBack(): boolean {
    this.labels.clear();
    const [first, ...others] = this.state.picks;
    if (first !== this.next || others.length > 0) {
      const { picks } = this.state;
      this.set({ picks: picks.slice(0, -1) });
      this.leave();
      return picks.length > 0;
    }
    this.reset();
    return false;
  }

  protected override get drawnFrom(): Vector3 | undefined {
    const last = this.points.at(-1);
    return last && fromXoy(last);
  }

  protected get points(): Points {
    return this.state.picks.map(({ at }) => at);
  }

  private place(spot: Spot): Inference {
    return infer(spot, this.purpose(...this.points));
  }

  private async create(): Promise<void> {
    const { points } = this;
    const commands = this.commands(...points);
    if (commands.length === 0) {
      // The last point makes no shape of the others.
      this.set({ picks: this.state.picks.slice(0, -1) });
      return;
    }
    const [shapes, measures] = [this.preview(...points), this.measures(...points)];
    this.layer.clear();
    const answered = this.layer.keep(shapes);
    const [start] = this.state.picks;
    // A chain shows its next piece from where this one was to end.
    this.beginAt(this.goOn && this.state.picks.at(-1));
    this.isWaiting = this.goOn !== undefined;
    const { picks } = this.state;
    const created = await changeSketch(commands);
    if (this.isOver) return;
    answered();
    this.isWaiting = false;
    if (this.state.picks === picks) {
      // A piece that the kernel refuses can be drawn anew from where it began.
      this.beginAt(created ? this.goOn?.(created) : this.goOn && start);
      if (created) this.offerSizes(measures, created);
    }
    for (const spot of this.held.splice(0)) this.pick(spot);
  }

  private beginAt(next: PickedPoint | undefined): void {
    this.next = next;
    this.set({ picks: next ? [next] : [] });
  }

  /** The sizes of what was just drawn can be typed, one after the other, until the next point is set. */
  private offerSizes(measures: readonly Measure[], created: readonly ElementId[]): void {
    const { picks } = this.state;
    this.labels.show(measures, (measure, label) =>
      valueEntry.ask({
        title: measure.title,
        value: measure.value,
        label,
        variables: !measure.onlyNumber,
        accept: async (value, variable) => {
          this.labels.clear();
          await keptDimension((await changeSketch([measure.drive(created, typed(value, variable))])) ?? []);
          if (this.isOver || this.state.picks !== picks) return;
          this.beginAt(this.goOn?.(created));
          this.offerSizes(
            measures.filter(other => other !== measure),
            created,
          );
        },
      }),
    );
  }
}
