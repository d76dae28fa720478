// Tools that show what they would make until the user is content: he picks more, drags or types a size, then ends it or
// goes on to something else.
import { type Message, ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { ElementType } from '../../scene/enums.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { KernelPreview } from '../kernel/KernelPreview.ts';
import type { Verb } from '../kernel/SketchCommands.ts';
import { askFor, type Picked, type Picks } from '../pointer/Picked.ts';
import type { Touches } from '../pointer/Spot.ts';
import { ElementTool } from './ElementTool.ts';

export type Preview = Node<'SerializePreviewData'> | undefined;

/** The handle or the numbers by which the user sizes a proposal. */
export interface SizeControl<Size> {
  /** Places the control where the preview needs it. Gives the size that the kernel has made of the asked one. */
  show(preview: Preview, asked: Size, picks: Picks): Size;
  /** The kernel can't make the size that the user wants. */
  refuse?(): void;
  /** Turns the size to its other side. */
  reverse?(): void;
  hide(): void;
}

/** What a size control tells the tool. */
export interface Sizing<Size> {
  /** The user is still choosing: show him what this makes of the size that he has chosen so far. */
  change(next: (size: Size) => Size): void;
  /** The user has chosen: make it with this size. The next one may begin with another, such as a variable's value. */
  settle(size: Size, next: Size): void;
}

interface Rule<Size> {
  steps: readonly string[];
  /** How many elements it takes. Left out, any number. */
  most?: number;
  refusal?(pick: Picked, ...before: Picks): string | undefined;
  /** Gives nothing while more picks are needed. */
  propose(verb: Verb, picks: Picks, size: Size): KernelCommand | undefined;
  /** The picks that stay for the next proposal. */
  kept?(picks: Picks): Picks;
  /** The size before the user chooses one. */
  usualSize: Size;
  /** The next proposal begins with the size of the last one. */
  keepsSize?: boolean;
  control?(sizing: Sizing<Size>): SizeControl<Size>;
}

export const proposalTool = <Size>(rule: Rule<Size>) =>
  class extends ElementTool<{ picks: Picks; size: Size }> {
    protected readonly touches: Touches = { types: [ElementType.CURVE], around: [], roomy: true };
    protected readonly steps = rule.steps;
    private readonly kernelPreview = new KernelPreview(() => this.refused());
    protected readonly control = rule.control?.({
      change: next => {
        this.set({ size: next(this.state.size) });
        this.show();
      },
      settle: (size, next) => {
        this.set({ size });
        this.finish();
        if (rule.keepsSize) this.set({ size: next });
      },
    });
    /** The last size that the kernel could show for these picks. It comes back when the kernel refuses another one. */
    private good?: Size;

    constructor() {
      super({ picks: [], size: rule.usualSize });
      runningCommand.whileRunning(() => this.control?.hide());
    }

    protected override refusal(pick: Picked, ...before: Picks) {
      return before.length < (rule.most ?? Infinity) ? rule.refusal?.(pick, ...before) : '';
    }

    protected changed(): void {
      this.control?.hide();
      this.renewed();
    }

    /** The control stays: the user may be dragging it or typing a number. */
    protected override renewed(): void {
      this.good = undefined;
      this.show();
    }

    override get canFinish(): boolean {
      const { picks, size } = this.state;
      return rule.propose('create', picks, size) !== undefined;
    }

    override async finish(): Promise<void> {
      if (!this.canFinish) return;
      const { picks } = this.state;
      const wanted = this.proposal('create');
      const { good } = this;
      this.control?.hide();
      const isCurrent = this.choose(rule.kept?.(picks) ?? []);
      if (!rule.keepsSize) this.set({ size: rule.usualSize });
      if ((await this.kernelPreview.make(wanted)) || !isCurrent()) return;
      // The user can correct what the kernel has refused.
      if (good !== undefined) this.set({ size: good });
      this.choose(picks);
      this.changed();
    }

    private proposal(verb: Verb) {
      const { picks, size } = this.state;
      return askFor(picks, (...found) => rule.propose(verb, found, size));
    }

    private show(): void {
      const { picks, size } = this.state;
      const shown = (reply: Message, isLast: boolean) => {
        this.good = this.control?.show(previewIn(reply), size, picks) ?? size;
        if (isLast) this.set({ size: this.good });
      };
      if (this.canFinish) this.kernelPreview.ask(this.proposal('preview'), shown);
      else this.kernelPreview.drop();
    }

    private refused(): void {
      const { good, control } = this;
      const { picks, size } = this.state;
      if (good !== undefined) {
        this.set({ size: good });
        control?.refuse?.();
      } else if (picks.length > 1 || JSON.stringify(size) === JSON.stringify(rule.usualSize)) {
        // The last pick makes nothing possible, so it is taken back.
        this.letGo();
      } else {
        // The size that was kept from the last proposal is too large here.
        this.set({ size: rule.usualSize });
        this.show();
      }
    }
  };

const previewIn = (reply: Message): Preview => ModelDataReader.getData<'SerializePreviewData'>(reply);
