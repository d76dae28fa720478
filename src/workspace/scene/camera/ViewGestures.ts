import { Vector2 } from 'three';

/** Pixels that a finger may wander during a tap without turning the view. */
const slop = 8;

interface Pointer {
  id: number;
  x: number;
  y: number;
}

/**
 * Sums up what fingers, mouse and wheel do on an element, in pixels, until somebody takes it. Both fingers of a
 * pinch are read together, once a frame: read one by one they would make the picture tremble.
 */
export class ViewGestures {
  /** Drag of one finger. */
  readonly turn = new Vector2();
  /** Drag of all fingers together. */
  readonly pan = new Vector2();
  /** Factor by which the fingers moved apart. */
  zoom = 1;
  /** The point between the fingers; where a single one came down. */
  readonly center = new Vector2();

  private readonly onStart: (turning: boolean) => void;
  private readonly onEnd: () => void;
  private readonly pointers: Pointer[] = [];
  private element?: HTMLElement;
  private kind: 'none' | 'tap' | 'turn' | 'pan' | 'pinch' = 'none';
  private readonly from = new Vector2();
  private readonly middle = new Vector2();
  private spread = 0;

  /** A gesture starts with its first movement, so a tap is none, and ends when the last finger is gone. */
  constructor(onStart: (turning: boolean) => void, onEnd: () => void) {
    this.onStart = onStart;
    this.onEnd = onEnd;
  }

  connect(element: HTMLElement): void {
    this.disconnect();
    this.element = element;
    element.style.touchAction = 'none';
    element.addEventListener('pointerdown', this.down);
    element.addEventListener('pointermove', this.move);
    element.addEventListener('pointerup', this.up);
    element.addEventListener('pointercancel', this.up);
    element.addEventListener('wheel', this.wheel, { passive: false });
    element.addEventListener('contextmenu', refuse);
  }

  disconnect(): void {
    const { element } = this;
    if (!element) return;
    element.removeEventListener('pointerdown', this.down);
    element.removeEventListener('pointermove', this.move);
    element.removeEventListener('pointerup', this.up);
    element.removeEventListener('pointercancel', this.up);
    element.removeEventListener('wheel', this.wheel);
    element.removeEventListener('contextmenu', refuse);
    this.element = undefined;
    this.pointers.length = 0;
    this.kind = 'none';
    this.clear();
  }

  /** Brings the sums up to date. */
  read(): void {
    if (this.kind === 'none') return;
    const { x, y } = this.findMiddle();
    if (this.kind === 'tap') {
      if (Math.hypot(x - this.from.x, y - this.from.y) <= slop) return;
      this.kind = 'turn';
      this.onStart(true);
    } else if (this.kind === 'turn') {
      this.turn.x += x - this.from.x;
      this.turn.y += y - this.from.y;
    } else {
      this.pan.x += x - this.from.x;
      this.pan.y += y - this.from.y;
    }
    if (this.kind === 'pinch') {
      const spread = this.findSpread();
      if (spread > 0 && this.spread > 0) this.zoom *= spread / this.spread;
      this.spread = spread;
      this.center.set(x, y);
    }
    this.from.set(x, y);
  }

  clear(): void {
    this.turn.set(0, 0);
    this.pan.set(0, 0);
    this.zoom = 1;
  }

  private readonly down = (event: PointerEvent) => {
    this.read();
    this.element?.setPointerCapture(event.pointerId);
    this.pointers.push({ id: event.pointerId, x: event.offsetX, y: event.offsetY });
    if (this.pointers.length > 1) this.begin('pinch');
    else this.begin(event.button === 0 ? 'tap' : 'pan');
  };

  private readonly move = (event: PointerEvent) => {
    const pointer = this.pointers.find(({ id }) => id === event.pointerId);
    if (!pointer) return;
    pointer.x = event.offsetX;
    pointer.y = event.offsetY;
  };

  private readonly up = (event: PointerEvent) => {
    const at = this.pointers.findIndex(({ id }) => id === event.pointerId);
    if (at < 0) return;
    this.read();
    this.pointers.splice(at, 1);
    // The finger that stays down a moment longer must not turn the view.
    if (this.pointers.length > 1) this.begin('pinch');
    else this.kind = 'none';
    if (this.pointers.length === 0) this.onEnd();
  };

  private readonly wheel = (event: WheelEvent) => {
    event.preventDefault();
    const step = event.deltaMode === WheelEvent.DOM_DELTA_PIXEL ? event.deltaY : event.deltaY * 30;
    this.zoom *= Math.exp(-step / 500);
    this.center.set(event.offsetX, event.offsetY);
  };

  private begin(kind: 'tap' | 'pan' | 'pinch'): void {
    if (kind !== 'tap' && this.kind !== kind) this.onStart(false);
    this.kind = kind;
    this.from.copy(this.findMiddle());
    this.center.copy(this.from);
    this.spread = this.findSpread();
  }

  private findMiddle(): Vector2 {
    this.middle.set(0, 0);
    for (const { x, y } of this.pointers) {
      this.middle.x += x / this.pointers.length;
      this.middle.y += y / this.pointers.length;
    }
    return this.middle;
  }

  /** How far the fingers are from their middle, all together. */
  private findSpread(): number {
    let sum = 0;
    for (const { x, y } of this.pointers) sum += Math.hypot(x - this.middle.x, y - this.middle.y);
    return sum;
  }
}

const refuse = (event: Event) => event.preventDefault();
