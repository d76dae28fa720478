// Tools that work on what is drawn already: constraints, deleting, trimming, rounding.
import type { Vector3 } from 'three';
import { say } from '../../../common/notice.ts';
import type { Message } from '../../../modeldata/reader/ModelDataReader.ts';
import { textOf } from '../../commands/texts/textOf.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { getCurDistol } from '../../scene/sketchPlane/tolerances.ts';
import type { ElementId, ElementView } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { KernelPreview } from '../kernel/KernelPreview.ts';
import type { Reference } from '../kernel/SketchCommands.ts';
import { changeSketch, dropSketchPreview } from '../kernel/sketchSteps.ts';
import { curveForMiddle, type Spot, spotOn, type Touches } from '../pointer/Spot.ts';
import { SketchTool } from './SketchTool.ts';

const { SNAPPOINT, POINT, POINTONCURVE, VERTEX, CURVE, EDGE } = ElementType;
export const points = [SNAPPOINT, POINT, POINTONCURVE, VERTEX] as const;
export const curves = [CURVE, EDGE] as const;

/** An element, which of its points is meant, and where it was touched in the model's coordinates. */
export interface Picked extends Reference {
  element: ElementView;
  /** The element, or the point of it that shows as selected. */
  touched: ElementView;
  point: Vector3;
}

export const pickAt = ({ element, touched, snap, at }: Spot): Picked | undefined =>
  element && touched && { element, touched, id: element.id, snap, point: fromXoy(at) };

/** The curve itself is meant, none of its points. */
export const isWhole = ({ snap }: Picked) => snap === PointOnCurveType.OnCurve;
/** It belongs to the model around the sketch. */
export const isOutside = ({ element }: Picked) => sketchManager.getElementById(element.id) !== element;

/** A second tap on what is picked lets go of it. */
export abstract class ElementTool extends SketchTool<{ picks: readonly Picked[] }> {
  protected readonly touches: Touches = { types: [...points, ...curves], anywhere: true };
  /** What the user is asked for, pick by pick. The last one goes on for tools that take any number. */
  protected abstract readonly steps: readonly string[];
  protected readonly kernelPreview = new KernelPreview({
    previewed: reply => this.previewed(reply),
    refused: () => this.refused(),
  });

  constructor() {
    super({ picks: [] });
  }

  /** What to ask of the kernel with these picks. Nothing while it takes more of them. */
  protected abstract commands(...picks: readonly Picked[]): readonly KernelCommand[] | undefined;

  protected previewed(_reply: Message): void {}
  protected refused(): void {
    dropSketchPreview();
  }

  /** Why it can't be picked after these: a text of the dictionary, "" to say nothing. */
  protected refusal(_pick: Picked, ..._before: readonly Picked[]): string | undefined {
    return undefined;
  }

  get prompt(): string {
    const { length } = this.state.picks;
    return this.steps[Math.min(length, this.steps.length - 1)] ?? '';
  }

  /** Whoever picks a curve touches it near its middle. That point is meant only where the curve doesn't fit. */
  protected override meant(spot: Spot): Spot {
    const curve = curveForMiddle(spot);
    const pick = pickAt(curve);
    const fits = pick && this.touches.types.includes(pick.element.type);
    return fits && this.refusal(pick, ...this.state.picks) === undefined ? curve : spot;
  }

  /** What to show while the finger is on the last one. */
  protected preview?(...picks: readonly Picked[]): KernelCommand | undefined;
  /** What was shown last. A finger that has hardly moved means the same. */
  private shown?: Picked;

  protected hover(spot: Spot): void {
    if (!this.preview) return;
    const pick = pickAt(spot);
    const { shown } = this;
    if (shown && shown.touched === pick?.touched && shown.point.distanceTo(pick.point) < getCurDistol())
      return;
    this.shown = pick;
    const { picks } = this.state;
    const isNew = pick && picks.every(({ touched }) => touched !== pick.touched);
    const command = isNew ? this.preview(...picks, pick) : undefined;
    if (command) this.kernelPreview.ask([command]);
    else this.kernelPreview.drop();
  }

  protected override leave(): void {
    if (!this.preview) return;
    this.shown = undefined;
    this.kernelPreview.drop();
  }

  /** What the user has selected before he chose the tool is his first pick. */
  protected takeSelection(): void {
    const [selected] = selectionManager.selectedElements;
    const { types } = this.touches;
    if (selected && types.includes(selected.type)) this.pick(spotOn(selected));
  }

  protected pick(spot: Spot): void {
    const pick = pickAt(spot);
    if (!pick) return;
    const { picks } = this.state;
    const others = picks.filter(({ touched }) => touched !== pick.touched);
    const isPicked = others.length < picks.length;
    const refusal = isPicked ? undefined : this.refusal(pick, ...picks);
    if (refusal === undefined) this.choose(isPicked ? others : [...picks, pick]);
    else textOf(refusal).then(say);
  }

  protected choose(picks: readonly Picked[]): void {
    this.kernelPreview.drop();
    this.select(picks);
    if (picks.length > 0) this.picked(picks);
  }

  protected select(picks: readonly Picked[]): void {
    this.changed(picks);
    this.shown = undefined;
    this.set({ picks });
    inOneStep(() => {
      selectionManager.clearSelections();
      selectionManager.addMultipleSelectElements(picks.map(({ touched }) => touched));
    });
    scene?.render();
  }

  /** The picks are others now: a handle or a value for the last ones goes. */
  protected changed(_picks: readonly Picked[]): void {}

  /** Tools with a preview and a value of their own do more here. */
  protected picked(picks: readonly Picked[]): void {
    const commands = this.commands(...picks);
    if (!commands) return;
    this.choose([]);
    if (commands.length > 0) changeSketch(commands);
  }

  /**
   * Makes what is previewed, which stands until it is there. What the kernel refuses can be corrected, unless the user
   * has picked something else meanwhile.
   */
  protected async create(
    command: KernelCommand,
    kept: readonly Picked[] = [],
    correct = (before: readonly Picked[]) => this.choose(before),
  ): Promise<readonly ElementId[]> {
    const before = this.state.picks;
    this.kernelPreview.hold();
    this.select(kept);
    const { picks } = this.state;
    const created = await changeSketch([command]);
    const isCurrent = !this.isOver && this.state.picks === picks;
    if (isCurrent && created) this.kernelPreview.drop();
    else if (isCurrent) correct(before);
    return created ?? [];
  }

  protected override takeBack(): boolean {
    const { picks } = this.state;
    if (picks.length > 0) this.choose(picks.slice(0, -1));
    return picks.length > 0;
  }
}
