// The one place that listens to the 3D view's canvas. It decides what a tap, a drag or a pinch is, and each gesture has
// one effect: that of whoever takes it.
import { eventBus } from '../../../common/eventBus.ts';
import type { ViewTouch } from '../types.ts';
import { GestureClaims, type GestureRank } from './GestureClaims.ts';
import type { GestureEvent, GestureTaker, TapTaker } from './GestureTaker.ts';

/** A finger may move this share of the window's width and height and still tap. */
const slack = 1 / 30;
/** In milliseconds. */
const holdTime = 500;
export const doubleTapTime = 300;
const mostLate = 1000;
/** In milliseconds. Whoever takes longer from touch to touch looks before each. */
const slowestPace = 750;
/** So many times longer may a touch take than the one before, in one and the same pace. */
const unevenness = 1.3;

/** A busy phone hands an event over late. If that is longer ago, its time comes from another clock. */
export const timeOf = ({ timeStamp }: { timeStamp: number }): number =>
  Math.max(timeStamp, performance.now() - mostLate);

type Present = GestureEvent & { touches: (ViewTouch & { id: number })[] };

const createEvent = (): Present => ({
  locationX: 0,
  locationY: 0,
  clientX: 0,
  clientY: 0,
  pointerType: '',
  ctrlKey: false,
  isTap: false,
  touches: [],
});

class CanvasGestures {
  readonly claims = new GestureClaims();
  private canvas?: HTMLElement;
  private event = createEvent();
  /** True while one finger is down and the gesture can still be taken. */
  private isFree = false;
  private isSecondTap = false;
  private start = { x: 0, y: 0, time: Number.NEGATIVE_INFINITY, pause: 0, windowWidth: 0 };
  private lastTap = { x: 0, y: 0, time: Number.NEGATIVE_INFINITY };
  private holdTimer?: ReturnType<typeof setTimeout>;
  /** Set by whoever has moved the model on the screen: where a tap finds what it was aimed at, if that isn't where it lies. */
  aimAt?: (tap: GestureEvent) => ViewTouch | undefined;

  connect(canvas: HTMLElement): void {
    if (this.canvas === canvas) return;
    this.disconnect();
    this.canvas = canvas;
    canvas.style.touchAction = 'none';
    canvas.addEventListener('pointerdown', this.down);
    canvas.addEventListener('pointermove', this.move);
    canvas.addEventListener('pointerup', this.up);
    canvas.addEventListener('pointercancel', this.up);
    canvas.addEventListener('pointerleave', this.leave);
    canvas.addEventListener('wheel', this.wheel, { passive: false });
    canvas.addEventListener('contextmenu', refuse);
    canvas.addEventListener('click', takeClick);
  }

  disconnect(): void {
    const { canvas } = this;
    if (!canvas) return;
    canvas.removeEventListener('pointerdown', this.down);
    canvas.removeEventListener('pointermove', this.move);
    canvas.removeEventListener('pointerup', this.up);
    canvas.removeEventListener('pointercancel', this.up);
    canvas.removeEventListener('pointerleave', this.leave);
    canvas.removeEventListener('wheel', this.wheel);
    canvas.removeEventListener('contextmenu', refuse);
    canvas.removeEventListener('click', takeClick);
    this.canvas = undefined;
    this.aimAt = undefined;
    this.lose();
    this.event = createEvent();
  }

  /** Until then a finger may come down that goes on after its last two touches. A quick one isn't always as quick. */
  get endOfPace(): number {
    const { time, pause } = this.start;
    return pause < slowestPace ? time + Math.max(slowestPace, pause * unevenness) : time;
  }

  private readonly down = (pointer: PointerEvent) => {
    const { event } = this;
    this.canvas?.setPointerCapture(pointer.pointerId);
    // A second finger ends what the first one began.
    this.lose();
    this.locate(pointer);
    event.touches.push({ id: pointer.pointerId, locationX: event.locationX, locationY: event.locationY });
    event.isTap = event.touches.length === 1 && pointer.button === 0;
    event.time = timeOf(pointer);
    if (event.touches.length === 1) this.noteStart(pointer.timeStamp);
    if (event.isTap) this.press();
    else this.claims.offer('pinch', event);
    eventBus.emit('touchStart', event);
  };

  private noteStart(time: number): void {
    const { locationX: x, locationY: y } = this.event;
    this.start = { x, y, time, pause: time - this.start.time, windowWidth: innerWidth };
    this.isSecondTap = time - this.lastTap.time < doubleTapTime && this.isNear(this.lastTap);
  }

  private press(): void {
    this.isFree = !this.claims.offer('press', this.event);
    this.holdTimer = setTimeout(() => {
      const { holder } = this.claims;
      if (holder) holder.hold?.(this.event);
      else if (this.isFree) this.isFree = !this.claims.offer('hold', this.event);
    }, holdTime);
  }

  private readonly move = (pointer: PointerEvent) => {
    const { event, claims } = this;
    const finger = this.fingerOf(pointer);
    if (!finger) {
      if (event.touches.length > 0) return;
      claims.hover(this.locate(pointer));
      eventBus.emit('touchMove', event);
      return;
    }
    // The view has turned with the phone, so the finger is at another place of it without having moved.
    if (innerWidth !== this.start.windowWidth) this.lose();
    this.locate(pointer);
    finger.locationX = event.locationX;
    finger.locationY = event.locationY;
    if (event.isTap && !this.isNear(this.start)) {
      event.isTap = false;
      clearTimeout(this.holdTimer);
    }
    if (claims.holder) claims.holder.move?.(event);
    else if (this.isFree) this.isFree = !claims.offer('drag', event);
    eventBus.emit('touchMove', event);
  };

  private readonly up = (pointer: PointerEvent) => {
    const { event } = this;
    const finger = this.fingerOf(pointer);
    if (!finger) return;
    this.locate(pointer);
    event.cancelled = pointer.type === 'pointercancel';
    try {
      if (event.cancelled) this.lose();
      else this.finish(pointer.timeStamp);
    } finally {
      event.touches.splice(event.touches.indexOf(finger), 1);
      // A new object, because somebody may still read the old one later.
      if (event.touches.length === 0) this.event = createEvent();
    }
    if (event.touches.length > 1) this.claims.offer('pinch', event);
    eventBus.emit('touchEnd', event);
  };

  /** Ends a pinch. Its last finger can't begin another gesture. */
  private finish(time: number): void {
    const { event, claims, isFree } = this;
    const holder = this.release();
    const { isTap, locationX: x, locationY: y } = event;
    // A finger that stays longer has taken aim.
    const isSecond = isTap && this.isSecondTap && time - this.start.time < holdTime;
    const isDouble = isSecond && (holder ? holder.doubleTap?.(event) === true : this.hitsTheSame());
    if (isTap) this.lastTap = { x, y, time: isDouble ? Number.NEGATIVE_INFINITY : time };
    if (holder) {
      if (!isDouble) holder.lift?.(event);
    } else if (isFree && isTap) {
      const aimed = { ...event, ...this.aimAt?.(event), touches: [] };
      // As a tap of its own the second one would take back what the first has done, or hit what that has uncovered.
      claims.ask(isDouble ? 'doubleTap' : 'tap', aimed);
    }
  }

  /** Both places are looked at now, because the first tap may have changed what lies there. */
  private hitsTheSame(): boolean {
    const { event, claims, lastTap } = this;
    const first = { ...event, locationX: lastTap.x, locationY: lastTap.y, touches: [] };
    return claims.targetOf(first) === claims.targetOf(event);
  }

  private lose(): void {
    this.release()?.lost?.();
  }

  private release(): GestureTaker | undefined {
    clearTimeout(this.holdTimer);
    this.isFree = false;
    return this.claims.release();
  }

  private readonly leave = () => this.claims.hover();

  private readonly wheel = (event: WheelEvent) => {
    event.preventDefault();
    this.claims.wheel(event);
  };

  private fingerOf({ pointerId }: PointerEvent) {
    for (const finger of this.event.touches) if (finger.id === pointerId) return finger;
  }

  private locate(pointer: PointerEvent): GestureEvent {
    const { event } = this;
    event.locationX = pointer.offsetX;
    event.locationY = pointer.offsetY;
    event.clientX = pointer.clientX;
    event.clientY = pointer.clientY;
    event.pointerType = pointer.pointerType;
    event.ctrlKey = pointer.ctrlKey;
    return event;
  }

  private isNear({ x, y }: { x: number; y: number }): boolean {
    const { locationX, locationY } = this.event;
    return Math.abs(locationX - x) <= innerWidth * slack && Math.abs(locationY - y) <= innerHeight * slack;
  }
}

const refuse = (event: Event) => event.preventDefault();

/** Browsers give a touch that lies beside a button to that button, unless what is under the finger takes clicks, too. */
const takeClick = () => {};

export const canvasGestures = new CanvasGestures();

/** Lets the taker have gestures until the result is called. Of one rank, the latest is asked first. */
export const claimGestures = (
  rank: GestureRank,
  taker: TapTaker | (GestureTaker & { tap?: undefined }),
): (() => void) => canvasGestures.claims.add(rank, taker);
