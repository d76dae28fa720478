// What all tools of the sketch share: the finger that points, what lies under it, one end for all that a tool begins.
import type { Vector3 } from 'three';
import { LiveState } from '../../../common/LiveState.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { getLayout } from '../../scene/viewportLayout.ts';
import { sketchHistory } from '../kernel/sketchHistory.ts';
import { loupe } from '../pointer/loupe.ts';
import { type Spot, spotAt, type Touches } from '../pointer/Spot.ts';

export interface Count {
  title: string;
  value: number;
  min: number;
  max: number;
}

export interface Option {
  title: string;
  isOn: boolean;
}

/** In milliseconds. A pointer that lies still for so long asks for more than its place. */
const restTime = 500;
/** In pixels: no finger lies quite still. */
const slack = 4;
/** In pixels. Two taps that lie further apart mean two places, however soon the second one comes. */
const aim = 15;

const nowhere = { x: Number.NEGATIVE_INFINITY, y: 0 };
const placeOf = ({ clientX: x, clientY: y }: GestureEvent) => ({ x, y });
const distance = (one: typeof nowhere, other: typeof nowhere) => Math.hypot(one.x - other.x, one.y - other.y);

/** After a way out of the sketch and back it is a new one, which goes on where the last one was. */
let running: SketchTool | undefined;

/**
 * Runs from its construction to the end of the running command. What the user has under way is in the state and nowhere
 * else, so that it can be shown, taken back and compared as one. A finger that moves is the hovering pointer, and lifting
 * it is the click there; two fingers move the camera and cancel nothing.
 */
export abstract class SketchTool<State extends object = object> extends LiveState<State> {
  protected abstract readonly touches: Touches;
  /** The next frame shows where the pointer has gone: it may move more often than that. */
  private frame = 0;
  private restTimer?: ReturnType<typeof setTimeout>;
  private still = nowhere;
  /** A finger or a mouse button is down. */
  protected isPressed = false;
  /** Where the finger has lifted before. */
  private lifted = nowhere;
  /** A reply may come after the tool has ended. */
  protected readonly isRunning = runningCommand.watch();
  /** The last tap has changed the sketch. */
  private hasChanged = false;

  constructor(first: State) {
    super(first);
    running = this;
    runningCommand.whileRunning(() => {
      running = undefined;
    });
    const move = (event: GestureEvent) => {
      this.awaitRest(event);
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
    runningCommand.whileRunning(leave);
    runningCommand.whileRunning(
      claimGestures('tool', {
        press: event => {
          this.isPressed = true;
          if (this.still === nowhere) this.comeDown();
          return move(event);
        },
        move,
        hover: move,
        lift: event => {
          const spot = this.look(event);
          this.stopLooking();
          this.lifted = placeOf(event);
          const { count } = sketchHistory;
          if (spot) this.pick(spot);
          this.hasChanged = sketchHistory.count !== count;
        },
        lost: leave,
        leave,
        doubleTap: event => {
          const spot = this.look(event);
          if (spot && !this.isRepeated(spot)) return false;
          leave();
          if (this.canFinish) this.finishAt(event);
          return true;
        },
      }),
    );
    runningCommand.handOver({
      takeBack: () => this.takeBack(),
      moment: () => {
        const { state } = this;
        return { marks: this.marks, restore: () => running?.restore(state) };
      },
      complete: () => {
        if (this.canFinish) this.finish();
      },
    });
  }

  /** Called once when the tool is ready. */
  begin(): void {}

  /** What the user has to do next. */
  abstract get prompt(): string;
  /** A whole number that shapes what is drawn. The user changes it beside the prompt. */
  get count(): Count | undefined {
    return undefined;
  }
  recount(_value: number): void {}

  /** What the user can switch on beside the prompt. */
  get option(): Option | undefined {
    return undefined;
  }
  toggleOption(): void {}

  /** Something is under way that the user can end where it is: a chain of lines, a spline. */
  get canFinish(): boolean {
    return false;
  }
  /** Ends it, with the second of two taps, with the button or by going on to something else. */
  finish(): void {}
  protected finishAt(_event: GestureEvent): void {
    this.finish();
  }

  /** The last point before the one under the finger, in the model's coordinates. */
  get drawnFrom(): Vector3 | undefined {
    return undefined;
  }

  /**
   * The second of two quick taps in one place means nothing else than the first. It ends what the user can end. After a
   * change it would do the same once more, or begin the next shape where the last one ends.
   */
  protected isRepeated(_spot: Spot): boolean {
    return this.isOnLastTap && (this.canFinish || this.hasChanged);
  }

  /** The finger is where it was when it lifted last. */
  protected get isOnLastTap(): boolean {
    return distance(this.lifted, this.still) < aim;
  }

  /** What the user means by what lies under the pointer. */
  protected meant(spot: Spot): Spot {
    return spot;
  }

  /**
   * A finger comes down. What one before it has shown, such as the first of a pinch, doesn't count. A mouse shows its place
   * before it presses.
   */
  protected comeDown(): void {}
  /** The pointer is here, and may be lifted here. */
  protected abstract hover(spot: Spot): void;
  /** The user has chosen a spot. The pointer was there before. */
  protected abstract pick(spot: Spot): void;
  /** The pointer has been here for a while. */
  protected rest(_spot: Spot): void {}
  /** The pointer is nowhere. */
  protected leave(): void {}

  /** They stay the same as long as the user does nothing. */
  protected get marks(): readonly unknown[] {
    return [this.state];
  }

  /** Undo takes the last step of the tool back before it reaches for the sketch. False when there is none. */
  protected abstract takeBack(): boolean;
  /** Redo shows again what was under way before. */
  protected abstract restore(state: State): void;

  /** The pointer may come from far away before it rests. */
  private awaitRest(event: GestureEvent): void {
    const place = placeOf(event);
    if (distance(place, this.still) < slack) return;
    this.still = place;
    clearTimeout(this.restTimer);
    this.restTimer = setTimeout(() => {
      const spot = this.look(event);
      if (spot) this.rest(spot);
    }, restTime);
  }

  private look(event: GestureEvent): Spot | undefined {
    if (!isInView(event)) {
      this.leave();
      return undefined;
    }
    const touched = spotAt(event, this.touches);
    const spot = touched && this.meant(touched);
    viewEffectManager.clearHighlights();
    viewEffectManager.addHighlightElement(spot?.touched);
    if (spot) this.hover(spot);
    return spot;
  }

  private stopLooking(): void {
    this.isPressed = false;
    clearTimeout(this.restTimer);
    this.still = nowhere;
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    loupe.hide();
    viewEffectManager.clearHighlights();
  }
}

/** What a finger set that has slid onto a bar, nobody would see. */
function isInView({ locationX: x, locationY: y }: GestureEvent): boolean {
  const { width, height } = getLayout() ?? { width: Infinity, height: Infinity };
  return x >= 0 && y >= 0 && x <= width && y <= height;
}
