import type { ViewTouchEvent } from '../types.ts';

/**
 * Where a finger, a pen or a mouse is. One object serves the whole gesture and changes with it: copy what you keep
 * while the gesture goes on. `locationX` and `locationY` count from the view's corner, as picking expects it.
 */
export interface GestureEvent extends ViewTouchEvent {
  /** Counted from the window's corner. */
  clientX: number;
  clientY: number;
  pointerType: string;
  ctrlKey: boolean;
  /** It is the only finger and hasn't moved further than a tap may. */
  isTap: boolean;
}

/**
 * What a handle, a tool or the camera makes of gestures. Whoever answers a question with true takes the gesture, and
 * nobody else hears of it: then come `move` and at last one of `lift`, `doubleTap` and `lost`.
 */
export interface GestureTaker {
  /** A finger, a pen or the main mouse button has come down. */
  press?(event: GestureEvent): boolean;
  /** The finger moves, and nobody has taken the gesture yet. It may still become a tap: see `isTap`. */
  drag?(event: GestureEvent): boolean;
  /** It lies still for half a second. */
  hold?(event: GestureEvent): boolean;
  /** Several fingers are down, or another mouse button. Asked anew whenever a finger comes or goes. */
  pinch?(event: GestureEvent): boolean;

  /** Called only for the one who has taken the gesture. */
  move?(event: GestureEvent): void;
  /** The end. `isTap` tells a click from a drag. */
  lift?(event: GestureEvent): void;
  /** The end without a result: another finger has come down, the phone was turned, the system took the finger away. */
  lost?(): void;

  /**
   * Replaces the second `tap`, whether anybody wants it or not. Whoever took the press gets it in place of the second
   * `lift`, which comes as usual after a false.
   */
  doubleTap?(event: GestureEvent): boolean;

  /** A mouse or a pen moves without a press. True keeps it from whoever is asked later. */
  hover?(event: GestureEvent): boolean;
  /** Somebody else has taken the hovering pointer, or it has left the view. */
  leave?(): void;
  wheel?(event: WheelEvent): boolean;
}

export interface TapTaker extends GestureTaker {
  /** Asked when a tap is over and nobody has taken its press. */
  tap(event: GestureEvent): boolean;
  /**
   * What a tap there would be about, or undefined if this taker wants none. By it two quick picks of things that lie close
   * together are told from a double tap.
   */
  target(event: GestureEvent): unknown;
}
