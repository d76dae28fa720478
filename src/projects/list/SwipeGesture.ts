// Follows a finger over a row. A swipe to the left uncovers the option buttons, a swipe to the right covers them
// again.
import { eventBus } from '../../common/eventBus.ts';
import type { Row } from './RowList.ts';
import { selectedManager } from './selectedManager.ts';

type Point = { x: number; y: number };

/** How far a finger has to move sideways before a touch that began on a button belongs to the row. */
const takeover = 30;

export class SwipeGesture {
  private readonly item: Row;
  private readonly width: number;
  private readonly draw: (x: number, animated: boolean) => void;
  private x = 0;
  private startX = 0;
  /** Where the finger came down. */
  private began: Point | undefined;
  /** From where the row follows it. */
  private origin: Point | undefined;
  private taken = false;
  /** How far from there it has to lift to mean the row. */
  private least = 0;
  /** Only open rows listen, so that a long list costs nothing. */
  private listeners: (() => void)[] = [];

  constructor(item: Row, width: number, draw: (x: number, animated: boolean) => void) {
    this.item = item;
    this.width = width;
    this.draw = draw;
  }

  begin(point: Point, onControl: boolean): void {
    this.began = point;
    this.origin = point;
    this.taken = false;
    this.least = onControl ? takeover : 0;
    if (!onControl) this.take(point);
  }

  /** Returns true once the touch belongs to the row and no longer to a button in it. */
  drag(point: Point): boolean {
    if (!this.origin) return false;
    const dx = point.x - this.origin.x;
    if (!this.taken) {
      const further = this.x < 0 && dx < 0;
      if (Math.abs(dx) > takeover && point.y !== this.origin.y && !further) this.take(point);
      return this.taken;
    }
    if (!this.isIdle(dx) && Math.abs(dx) <= this.width) this.move(this.startX + dx, false);
    return true;
  }

  end(point: Point): void {
    // A busy phone tells a quick swipe as one movement, with which the row has only just taken the touch.
    const dx = point.x - (this.began?.x ?? point.x);
    if (this.taken && !this.isIdle(dx) && Math.abs(dx) >= this.least) this.setPosition(dx);
    else this.cancel();
    this.origin = undefined;
  }

  /** Called when the finger has come back, or the list scrolls instead. The row returns to where it was. */
  cancel(): void {
    if (this.taken) this.move(this.startX);
    this.origin = undefined;
  }

  readonly close = (): void => {
    this.forget();
    this.startX = 0;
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

  private take(point: Point): void {
    this.taken = true;
    this.origin = point;
    this.startX = this.x;
    selectedManager.setSelectedItem(this.item);
  }

  /** An open row can't move further left, a closed one can't move right. */
  private isIdle(dx: number): boolean {
    return this.startX === 0 ? dx > 0 : dx < 0;
  }

  private setPosition(dx: number): void {
    if (dx >= 0) {
      if (this.startX !== 0) selectedManager.setSlideItem();
      this.close();
      return;
    }
    this.move(-this.width);
    selectedManager.setSlideItem(this.item);
    this.forget();
    const touched = ({ id }: Row) => id !== this.item.id && this.close();
    this.listeners = [eventBus.on('slideHome', this.close), eventBus.on('changeSelectedItem', touched)];
  }
}
