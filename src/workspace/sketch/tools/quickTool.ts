// Tools that do their work as soon as everything is picked: constraints, deleting, trimming.
import { scene } from '../../scene/currentScene.ts';
import { canMean, nextPicture } from '../../scene/picking/canMean.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { getCurDistol } from '../../scene/sketchPlane/tolerances.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { KernelPreview } from '../kernel/KernelPreview.ts';
import {
  askFor,
  isRightUnder,
  type Picked,
  type Picks,
  pickAt,
  present,
  presentOf,
} from '../pointer/Picked.ts';
import type { Spot, Touches } from '../pointer/Spot.ts';
import { ElementTool } from './ElementTool.ts';

export interface Rule {
  steps: readonly string[];
  touches: Touches;
  /** It matters where a curve is touched, so one that was selected before doesn't count. */
  byPlace?: true;
  refusal?(pick: Picked, ...before: Picks): string | undefined;
  /** Gives nothing while more picks are needed. */
  commands(...picks: Picks): readonly KernelCommand[] | undefined;
  /** Shows what lifting the finger would do. The last pick is under it. */
  preview?(...picks: Picks): KernelCommand | undefined;
}

export const quickTool = ({ steps, touches, byPlace, refusal, commands, preview }: Rule) =>
  class extends ElementTool {
    protected readonly touches: Touches = { roomy: true, ...touches };
    protected readonly steps = steps;
    private readonly kernelPreview = new KernelPreview();
    /** The pick that the preview was made for. A finger that has hardly moved since needs no other. */
    private shown?: Picked;
    /** What was picked for each change, and the first picture that shows it changed. */
    private readonly changes = new Set<{ picks: Picks; picture: ReturnType<typeof nextPicture> }>();

    constructor() {
      super({ picks: [] });
    }

    protected override refusal(pick: Picked, ...before: Picks) {
      return refusal?.(pick, ...before);
    }

    /** Everything that was selected before is changed in one step, so that one undo takes it back. */
    override begin(): void {
      if (byPlace) return;
      if (steps.length > 1) super.begin();
      else {
        const fitting = this.selected().filter(pick => this.refusal(pick) === undefined);
        this.make(() => presentOf(fitting).flatMap(pick => commands(pick) ?? []), fitting);
      }
    }

    protected override pick(spot: Spot): void {
      if (!this.isDone(spot)) super.pick(spot);
    }

    /** Whoever taps it again before he can have seen the change means the same once more. */
    private isDone(spot: Spot): boolean {
      for (const change of this.changes) {
        if (canMean(change.picture.since, spot.time)) this.changes.delete(change);
        else if (change.picks.some(pick => this.isSame(pick, spot))) return true;
      }
      return false;
    }

    /**
     * The second of two quick taps picks another element only if the finger is right on it. After a change it also has to be
     * somewhere else: otherwise it just reaches what crosses there, or lies beside something that has gone by then.
     */
    protected override isRepeated(spot: Spot): boolean {
      const { tapped, state } = this;
      if (!tapped) return false;
      const isDone = state.picks.length === 0;
      const isNext = isDone
        ? isRightUnder(spot) && !this.isOnLastTap
        : present(tapped)?.touched !== spot.touched;
      return !isNext || this.isSame(tapped, spot);
    }

    private isSame(pick: Picked, { touched, element, at, pointed = at, reach = 0 }: Spot): boolean {
      const now = present(pick);
      if (now?.touched === touched && !byPlace) return true;
      // A finger may hit a point once and its curve the other time, or whatever lies where something has just gone.
      const isPoint = pick.touched !== pick.element;
      if (now === pick && (element !== pick.element || (isPoint && touched !== element))) return false;
      return pick.point.distanceTo(fromXoy(pointed)) <= (isPoint ? 2 : 1) * reach;
    }

    protected changed(picks: Picks): void {
      if (picks.length === 0 || !commands(...picks)) return;
      // Of two curves that are bound to each other, the second may be the first of the next two.
      this.make(askFor(picks, commands, byPlace), picks.length === 1 ? picks : []);
    }

    private async make(wanted: () => readonly KernelCommand[], picks: Picks): Promise<void> {
      this.choose([]);
      this.shown = undefined;
      const change = { picks, picture: { since: Infinity } };
      this.changes.add(change);
      await this.kernelPreview.make(wanted);
      change.picture = nextPicture();
      scene?.render();
    }

    /** What is taken back can be asked for again. */
    protected override takeBack(): boolean {
      this.changes.clear();
      return super.takeBack();
    }

    protected override hover(spot: Spot): void {
      if (!preview) return;
      const pick = pickAt(spot);
      const { shown } = this;
      if (shown && shown.touched === pick?.touched && shown.point.distanceTo(pick.point) < getCurDistol())
        return;
      this.shown = pick;
      const { picks } = this.state;
      const isNew = pick && picks.every(({ touched }) => touched !== pick.touched);
      if (isNew && preview(...picks, pick))
        this.kernelPreview.ask(askFor([...picks, pick], preview, byPlace));
      else this.kernelPreview.drop();
    }

    protected override leave(): void {
      this.shown = undefined;
      this.kernelPreview.drop();
    }
  };
