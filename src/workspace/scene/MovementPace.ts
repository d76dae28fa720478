import { MathUtils } from 'three';

/** In milliseconds. At 50 frames a second a movement looks fluent. */
const fluent = 20;
const rest = 150;
/** How late frames must be altogether. A single one that had to wait for something else never makes up for it. */
const tooLate = 40;
const mostOfOne = 30;

/** Decides when smooth edges have to wait: while the device is too slow for them, and in the first picture. */
export class MovementPace {
  /** True until the camera has rested for a moment, so that the picture doesn't change to and fro on the way. */
  isHasty = false;
  /** Movements that are slow even in haste leave it high: the next one is hasty from its beginning. */
  private late = 0;
  private hasMoved = false;
  private stillFor = 0;
  private lastFrame = 0;
  /** How long frames take in which nothing moves. A phone that saves power shows 30 a second, whatever is drawn. */
  private idle = fluent / 2;

  /** To be called before the first picture of a model that takes long to draw. It is there sooner without them. */
  begin(): void {
    this.isHasty = true;
    this.stillFor = 0;
  }

  /** To be called before the frame that shows the camera's new place. */
  move(): void {
    this.hasMoved = true;
    this.isHasty ||= this.late > tooLate;
  }

  /** To be called at the beginning of every frame. Tells whether a hasty movement has ended. */
  next(time: number): boolean {
    const took = time - this.lastFrame;
    this.lastFrame = time;
    if (this.hasMoved) {
      const delay = Math.min(took - Math.max(fluent, 1.3 * this.idle), mostOfOne);
      this.late = MathUtils.clamp(this.late + delay, 0, 2 * tooLate);
      this.hasMoved = false;
      this.stillFor = 0;
      return false;
    }
    this.idle = MathUtils.clamp(took, 0.9 * this.idle, 1.1 * this.idle);
    // The frame after the first picture waits for it, which is no rest.
    this.stillFor += Math.min(took, mostOfOne);
    if (!this.isHasty || this.stillFor < rest) return false;
    this.isHasty = false;
    return true;
  }
}
