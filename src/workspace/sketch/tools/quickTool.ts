// Tools that do their work as soon as everything is picked: constraints, deleting, trimming.
import type { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { getCurDistol } from '../../scene/sketchPlane/tolerances.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { KernelPreview } from '../kernel/KernelPreview.ts';
import { askFor, type Picked, type Picks, pickAt, presentOf } from '../pointer/Picked.ts';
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
    /** Where the user has tapped for what isn't made yet, so that nothing shows of it. */
    private readonly awaited = new Set<Vector3>();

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
        this.make(() => presentOf(fitting).flatMap(pick => commands(pick) ?? []));
      }
    }

    /** Whoever waits and taps there again means the same. */
    protected override pick(spot: Spot): void {
      const isThere = (place: Vector3) => place.distanceTo(fromXoy(spot.at)) <= 2 * (spot.reach ?? 0);
      if (![...this.awaited].some(isThere)) super.pick(spot);
    }

    protected async changed(picks: Picks): Promise<void> {
      const [pick] = picks;
      if (!pick || !commands(...picks)) return;
      // Of two curves that are bound to each other, the second may be the first of the next two.
      if (steps.length === 1) this.awaited.add(pick.point);
      await this.make(askFor(picks, commands, byPlace));
      this.awaited.delete(pick.point);
    }

    private make(wanted: () => readonly KernelCommand[]): Promise<unknown> {
      this.choose([]);
      this.shown = undefined;
      return this.kernelPreview.make(wanted);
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
