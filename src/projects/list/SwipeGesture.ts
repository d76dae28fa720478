// Follows a finger over a row. A swipe to the left uncovers the option buttons, a swipe to the right covers them
// again.
import { eventBus } from '../../common/eventBus.ts';
import type { Row } from './RowList.ts';
import { selectedManager } from './selectedManager.ts';

type Point = { x: number; y: number };

/** How far a finger has to move sideways before a touch that began on a button belongs to the row. */
const takeover = 30;

/** A finger on the row. */
type Touch = {
  began: Point;
  /** How far from there it has to lift to mean the row. */
  least: number;
  /** Set once the touch belongs to the row and no longer to a button in it: where both were then. */
  swipe?: { from: number; row: number };
};

export class SwipeGesture {
  private readonly item: Row;
  private readonly width: number;
  private readonly draw: (x: number, animated: boolean) => void;
  private x = 0;
  private touch: Touch | undefined;
  /** Only open rows listen, so that a long list costs nothing. */
  private listeners: (() => void)[] = [];

  constructor(item: Row, width: number, draw: (x: number, animated: boolean) => void) {
    this.item = item;
    this.width = width;
    this.draw = draw;
  }

  begin(point: Point, onControl: boolean): void {
    this.touch = { began: point, least: onControl ? takeover : 0 };
    if (!onControl) this.take(this.touch, point);
  }

  /** Returns true once the touch belongs to the row. */
  drag(point: Point): boolean {
    const { touch, width } = this;
    if (!touch) return false;
    const { began, swipe } = touch;
    const dx = point.x - (swipe?.from ?? began.x);
    // A button keeps a finger that moves exactly sideways, and on an open row also one that goes further to the left.
    const isKept = point.y === began.y || (this.x < 0 && dx < 0);
    if (swipe && !isIdle(swipe, dx) && Math.abs(dx) <= width) this.move(swipe.row + dx, false);
    else if (!swipe && Math.abs(dx) > takeover && !isKept) this.take(touch, point);
    return touch.swipe !== undefined;
  }

  end(point: Point): void {
    const { began, least = 0, swipe } = this.touch ?? {};
    // A busy phone tells a quick swipe as one movement, with which the row has only just taken the touch.
    const dx = point.x - (began?.x ?? point.x);
    if (!swipe || isIdle(swipe, dx) || Math.abs(dx) < least) this.cancel();
    else if (dx < 0) this.open();
    else {
      if (swipe.row !== 0) selectedManager.setSlideItem();
      this.close();
    }
    this.touch = undefined;
  }

  /** Called when the finger has come back, or the list scrolls instead. The row returns to where it was. */
  cancel(): void {
    if (this.touch?.swipe) this.move(this.touch.swipe.row);
    this.touch = undefined;
  }

  readonly close = (): void => {
    this.forget();
    this.move(0);
  };

  forget(): void {
    for (const end of this.listeners) end();
    this.listeners = [];
  }

  private move(x: number, animated = true): void {
    this.x = x;
    this.draw(x, animated);
  }

  private take(touch: Touch, { x }: Point): void {
    touch.swipe = { from: x, row: this.x };
    selectedManager.setSelectedItem(this.item);
  }

  private open(): void {
    this.move(-this.width);
    selectedManager.setSlideItem(this.item);
    this.forget();
    const touched = ({ id }: Row) => id !== this.item.id && this.close();
    this.listeners = [eventBus.on('slideHome', this.close), eventBus.on('changeSelectedItem', touched)];
  }
}

/** An open row can't move further left, a closed one can't move right. */
const isIdle = ({ row }: { row: number }, dx: number): boolean => (row === 0 ? dx > 0 : dx < 0);
