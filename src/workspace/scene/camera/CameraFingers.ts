import { Vector2 } from 'three';
import { wheelPinch, wheelSteps } from '../../../common/wheel.ts';
import type { GestureEvent, GestureTaker } from '../gestures/GestureTaker.ts';
import type { ViewTouch } from '../types.ts';

/** The model follows a little behind the finger. In so many milliseconds it makes up for half of that. */
const halfTime = 40;

/**
 * Sums up in pixels what fingers, mouse and wheel do to the camera, until the camera takes it. Both fingers of a
 * pinch are read together once a frame, because the picture would tremble if they were read one by one.
 */
export class CameraFingers implements GestureTaker {
  /** Drag of one finger. */
  readonly turn = new Vector2();
  /** Drag of all fingers together. */
  readonly pan = new Vector2();
  /** Factor by which the fingers moved apart. */
  zoom = 1;
  /** The point between the fingers; where a single one came down. */
  readonly center = new Vector2();
  /** True when a drag has begun but hasn't turned the model yet. */
  isNew = false;

  private pinching: readonly ViewTouch[] = [];
  private readonly from = new Vector2();
  private readonly middle = new Vector2();
  private spread = 0;
  /** How far the model is behind the finger. It doesn't move as long as the finger may still be tapping. */
  private readonly lag = new Vector2();
  private readAt = 0;

  press({ locationX, locationY }: GestureEvent): boolean {
    this.from.set(locationX, locationY);
    return false;
  }

  drag(event: GestureEvent): boolean {
    if (event.isTap) return false;
    this.center.copy(this.from);
    this.from.set(event.locationX, event.locationY);
    this.lag.subVectors(this.from, this.center);
    this.isNew = true;
    return true;
  }

  pinch({ touches }: GestureEvent): boolean {
    this.lag.set(0, 0);
    this.pinching = touches;
    this.measure();
    this.from.copy(this.middle);
    return true;
  }

  move({ locationX, locationY }: GestureEvent): void {
    if (this.pinching.length > 0) return;
    this.turn.x += locationX - this.from.x;
    this.turn.y += locationY - this.from.y;
    this.from.set(locationX, locationY);
  }

  lift(): void {
    this.readPinch();
    this.pinching = [];
  }

  lost(): void {
    this.lift();
  }

  wheel(event: WheelEvent): boolean {
    this.zoom *= event.ctrlKey ? wheelPinch(event) : Math.exp(-wheelSteps(event) / 500);
    this.center.set(event.offsetX, event.offsetY);
    return true;
  }

  /** Brings the sums up to date. */
  read(now: number): void {
    this.readPinch();
    if (this.lag.lengthSq() > 0) this.catchUp(now - this.readAt);
    this.readAt = now;
  }

  clear(): void {
    this.turn.set(0, 0);
    this.pan.set(0, 0);
    this.zoom = 1;
  }

  private catchUp(elapsed: number): void {
    const left = this.lag.length() < 0.5 ? 0 : 0.5 ** (elapsed / halfTime);
    this.turn.addScaledVector(this.lag, 1 - left);
    this.lag.multiplyScalar(left);
  }

  private readPinch(): void {
    if (this.pinching.length === 0) return;
    const before = this.spread;
    this.measure();
    this.pan.add(this.middle).sub(this.from);
    if (before > 0 && this.spread > 0) this.zoom *= this.spread / before;
    this.from.copy(this.middle);
    this.center.copy(this.middle);
  }

  /** Finds the fingers' middle and how far they are from it, all together. */
  private measure(): void {
    const { pinching, middle } = this;
    middle.set(0, 0);
    for (const { locationX, locationY } of pinching) {
      middle.x += locationX / pinching.length;
      middle.y += locationY / pinching.length;
    }
    this.spread = 0;
    for (const { locationX, locationY } of pinching)
      this.spread += Math.hypot(locationX - middle.x, locationY - middle.y);
  }
}
