// What all tools of the sketch share: the finger that points, what lies under it, one end for all that a tool begins.
import type { Vector3 } from 'three';
import { LiveState } from '../../../common/LiveState.ts';
import type { Message } from '../../../modeldata/reader/ModelDataReader.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { dropSketchPreview, newestNext, previewSketch } from '../kernel/sketchSteps.ts';
import { loupe } from '../pointer/loupe.ts';
import { type Spot, spotAt, type Touches } from '../pointer/Spot.ts';

export interface Count {
  title: string;
  value: number;
  min: number;
  max: number;
}

interface Question {
  commands: readonly KernelCommand[];
  /** What `previewing` was. */
  wanted: object;
  shown(): void;
}

/**
 * Runs from its construction to the end of the running command. A finger that moves is the hovering pointer, and lifting
 * it is the click there; two fingers move the camera and cancel nothing.
 */
export abstract class SketchTool<Pick = unknown> extends LiveState<{ picks: readonly Pick[] }> {
  protected abstract readonly touches: Touches;
  /** The next frame shows where the pointer has gone: it may move more often than that. */
  private frame = 0;
  /** A reply that comes when the tool has ended finds nobody. */
  protected isOver = false;
  /** Stands for what is previewed. A reply to an earlier question isn't shown. */
  private previewing?: object;
  /** The newest question. */
  private asked?: Question;

  constructor() {
    super({ picks: [] });
    const move = (event: GestureEvent) => {
      if (event.pointerType === 'touch') loupe.show(event, this.drawnFrom);
      this.frame ||= requestAnimationFrame(() => {
        this.frame = 0;
        this.look(event);
      });
      return true;
    };
    const leave = () => {
      this.stopLooking();
      this.leave();
    };
    runningCommand.whileRunning(() => {
      this.isOver = true;
      this.dropPreview();
      leave();
    });
    runningCommand.whileRunning(
      claimGestures('tool', {
        press: move,
        move,
        hover: move,
        lift: event => {
          const spot = this.look(event);
          this.stopLooking();
          if (spot) this.pick(spot);
        },
        hold: event => {
          const spot = this.look(event);
          if (spot) this.rest(spot);
          return true;
        },
        lost: leave,
        leave,
        doubleTap: () => {
          if (!this.canFinish) return false;
          leave();
          this.finish();
          return true;
        },
      }),
    );
    runningCommand.takeBack = () => this.takeBack();
  }

  /** Called once when the tool is ready. */
  begin(): void {}

  /** What the user has to do next. */
  abstract get prompt(): string;
  /** A whole number that shapes what is drawn. The user changes it beside the prompt. */
  readonly count?: Count;
  recount(value: number): void {
    if (!this.count) return;
    this.count.value = value;
    // The prompt follows the picks.
    this.set({ picks: [...this.state.picks] });
  }

  /** What the user can switch on beside the prompt. */
  option?: { title: string; isOn: boolean };
  toggleOption(): void {
    if (!this.option) return;
    this.option.isOn = !this.option.isOn;
    this.set({ picks: [...this.state.picks] });
  }

  /** Something is under way that the user can end where it is: a chain of lines, a spline. */
  get canFinish(): boolean {
    return false;
  }
  /** Ends it, with the second of two taps or with the button. */
  finish(): void {}

  /** The last point before the one under the finger, in the model's coordinates. */
  protected get drawnFrom(): Vector3 | undefined {
    return undefined;
  }

  /** What the user means by what lies under the pointer. */
  protected meant(spot: Spot): Spot {
    return spot;
  }

  /** The pointer is here, and may be lifted here. */
  protected abstract hover(spot: Spot): void;
  /** The user has chosen a spot. The pointer was there before. */
  protected abstract pick(spot: Spot): void;
  /** The finger has come down here and lies still. */
  protected rest(_spot: Spot): void {}
  /** The pointer is nowhere. */
  protected leave(): void {}

  /** Lets the kernel show what it would do. While it thinks, only the newest question waits. */
  protected askPreview(commands: readonly KernelCommand[], shown = () => {}): void {
    this.previewing ??= {};
    this.asked = { commands, wanted: this.previewing, shown };
    this.nextPreview(this.asked);
  }

  protected dropPreview(): void {
    this.previewing = undefined;
    dropSketchPreview();
  }

  /** What is shown stays until it is dropped, and no late answer follows it. */
  protected holdPreview(): void {
    this.previewing = undefined;
  }

  /** The preview is there. Its reply also tells where a handle for it stands. */
  protected previewed(_reply: Message): void {}
  /** The kernel can't do it, and the user has read why. */
  protected refused(): void {
    dropSketchPreview();
  }

  private readonly nextPreview = newestNext(async (question: Question) => {
    const isWanted = () => this.previewing === question.wanted;
    if (!isWanted()) return;
    const reply = await previewSketch(question.commands, isWanted);
    if (reply) {
      question.shown();
      this.previewed(reply);
    } else if (isWanted() && this.asked === question) this.refused();
  });

  /** Undo takes the last pick back before it reaches for the sketch. */
  protected takeBack(): boolean {
    const { picks } = this.state;
    this.set({ picks: picks.slice(0, -1) });
    return picks.length > 0;
  }

  private look(event: GestureEvent): Spot | undefined {
    const touched = spotAt(event, this.touches);
    const spot = touched && this.meant(touched);
    viewEffectManager.clearHighlights();
    viewEffectManager.addHighlightElement(spot?.touched);
    if (spot) this.hover(spot);
    return spot;
  }

  private stopLooking(): void {
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    loupe.hide();
    viewEffectManager.clearHighlights();
  }
}
