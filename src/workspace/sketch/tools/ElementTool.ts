// Tools that work on what is drawn already. The user picks elements, one after the other.
import { eventBus } from '../../../common/eventBus.ts';
import { say } from '../../../common/notice.ts';
import { newestOnly } from '../../../common/watch.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { textOf } from '../../commands/texts/textOf.ts';
import { scene } from '../../scene/currentScene.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchHistory } from '../kernel/sketchHistory.ts';
import { sketchQueue } from '../kernel/sketchQueue.ts';
import { isOutside, type Picked, type Picks, pickAt, present, presentOf } from '../pointer/Picked.ts';
import { curveForMiddle, type Spot, spotOn, wholeCurve } from '../pointer/Spot.ts';
import { SketchTool } from './SketchTool.ts';

interface Choice {
  picks: Picks;
}

export abstract class ElementTool<State extends Choice = Choice> extends SketchTool<State> {
  /** What the user is asked for, pick by pick. The last one goes on for tools that take any number. */
  protected abstract readonly steps: readonly string[];
  private readonly beginChoice = newestOnly();
  /** What the last tap has picked or let go of. */
  protected tapped: Picked | undefined;

  /** Tells why it can't be picked after these: a text of the dictionary, or "" to say nothing. */
  protected refusal(_pick: Picked, ..._before: Picks): string | undefined {
    return undefined;
  }

  /** The user has picked something or let go of it. */
  protected abstract changed(picks: Picks): void;

  /** An answer or a co-editor has made anew what is picked, perhaps in another shape. */
  protected renewed(picks: Picks): void {
    this.changed(picks);
  }

  get prompt(): string {
    const { length } = this.state.picks;
    return this.steps[Math.min(length, this.steps.length - 1)] ?? '';
  }

  constructor(state: State) {
    super(state);
    for (const event of ['modelChanged', 'draftsChange'] as const)
      runningCommand.whileRunning(eventBus.on(event, () => this.followSketch()));
  }

  /** Picks what was selected before the tool began, as far as it fits. */
  override begin(): void {
    for (const pick of this.fitting(this.selected())) this.toggle(pick);
  }

  /** What is selected and of a kind that can be picked. */
  protected selected(): Picks {
    const picks = selectionManager.selectedElements.flatMap(element => pickAt(spotOn(element)) ?? []);
    return picks.filter(pick => this.takes(pick, pick.touched));
  }

  /**
   * Whoever picks a curve touches it near its middle, so the middle point counts only where the curve doesn't fit.
   * Near any other point the curve counts only where that point doesn't fit.
   */
  protected override meant(spot: Spot): Spot {
    const known = [curveForMiddle(spot), spot];
    return known.find(this.isPicked) ?? [...known, wholeCurve(spot)].find(this.fits) ?? spot;
  }

  private readonly isPicked = (spot: Spot) =>
    this.state.picks.some(({ touched }) => touched === spot.touched);

  private readonly fits = (spot: Spot) => {
    const pick = pickAt(spot);
    return pick !== undefined && this.takes(pick) && this.refusal(pick, ...this.state.picks) === undefined;
  };

  protected hover(_spot: Spot): void {}

  protected pick(spot: Spot): void {
    const pick = pickAt(spot);
    this.tapped = pick;
    if (pick) this.toggle(pick);
  }

  protected override isRepeated(spot: Spot): boolean {
    const { touched } = spot;
    const isSame = touched !== undefined && touched === (this.tapped && present(this.tapped)?.touched);
    // Where a double tap would end the tool, its second tap may still pick what lies beside the first pick.
    const isNext = this.canFinish && !this.isPicked(spot) && this.fits(spot);
    return isSame || (!isNext && super.isRepeated(spot));
  }

  /**
   * A second tap on a picked element drops it, together with the picks that fit only with it. A tap on something that
   * doesn't fit changes nothing.
   */
  private toggle(pick: Picked): void {
    const { picks } = this.state;
    const place = picks.findIndex(({ touched }) => touched === pick.touched);
    const refusal = place < 0 ? this.refusal(pick, ...picks) : undefined;
    if (refusal !== undefined) textOf(refusal).then(say);
    else this.change(place < 0 ? [...picks, pick] : this.fitting(this.without(place)));
  }

  /** What is picked may be made anew by an answer, or be gone after the last one. */
  private followSketch(): void {
    const { picks } = this.state;
    const gone = sketchQueue.isWaiting ? -1 : picks.findIndex(pick => !present(pick));
    if (gone >= 0) {
      this.change(this.fitting(this.without(gone)));
      this.followSketch();
      return;
    }
    const now: Picks = picks.map(pick => present(pick) ?? pick);
    if (now.every((pick, i) => pick === picks[i])) return;
    this.set({ picks: now } as Partial<State>);
    this.renewed(now);
  }

  protected without(place: number): Picks {
    return this.state.picks.toSpliced(place, 1);
  }

  /** Those that can be picked one after the other. */
  private fitting(picks: Picks): Picks {
    const fitting: Picked[] = [];
    for (const pick of picks) if (this.refusal(pick, ...fitting) === undefined) fitting.push(pick);
    return fitting;
  }

  private change(picks: Picks): void {
    this.choose(picks);
    this.changed(picks);
  }

  /** Shows these as picked. After an `await` the result tells whether that is still so. */
  protected choose(chosen: Picks): () => boolean {
    const picks = presentOf(chosen);
    this.set({ picks } as Partial<State>);
    inOneStep(() => {
      selectionManager.clearSelections();
      selectionManager.addMultipleSelectElements(picks.map(({ touched }) => touched));
    });
    scene?.render();
    const isNewest = this.beginChoice();
    return () => isNewest() && this.isRunning();
  }

  /** An answer may make anew what is picked, but the place where it was touched stays. */
  protected override get marks(): readonly unknown[] {
    const { picks } = this.state;
    return [picks.length, ...picks.map(({ point }) => point)];
  }

  protected takeBack(): boolean {
    const last = this.state.picks.at(-1);
    // What was made of the picks since goes before them.
    if (!last || last.since < sketchHistory.newest) return false;
    this.letGo();
    return true;
  }

  /** Drops the last pick. */
  protected letGo(): void {
    this.change(this.state.picks.slice(0, -1));
  }

  protected restore(state: State): void {
    this.set(state);
    this.change(state.picks);
  }

  private takes(pick: Picked, { type } = pick.element): boolean {
    const { types, around = types } = this.touches;
    return (isOutside(pick) ? around : types).includes(type);
  }
}
