import type { GestureEvent, GestureTaker, TapTaker } from './GestureTaker.ts';

/** In the order in which they are asked. */
const ranks = ['handle', 'tool', 'selection', 'camera'] as const;
export type GestureRank = (typeof ranks)[number];

type Gesture = 'press' | 'drag' | 'hold' | 'pinch' | 'tap' | 'doubleTap' | 'hover';

type Taker = GestureTaker & Partial<TapTaker>;

/** Who wants gestures, and who has taken the present one. */
export class GestureClaims {
  holder?: GestureTaker;
  private claims: readonly { rank: number; taker: Taker }[] = [];
  private hovering?: GestureTaker;

  add(rank: GestureRank, taker: Taker): () => void {
    const claim = { rank: ranks.indexOf(rank), taker };
    const before = this.claims.filter(other => other.rank < claim.rank);
    this.claims = [...before, claim, ...this.claims.slice(before.length)];
    return () => {
      this.claims = this.claims.filter(other => other !== claim);
      if (this.holder === taker) this.holder = undefined;
      if (this.hovering === taker) this.hovering = undefined;
    };
  }

  /** Asks one after the other until somebody takes the gesture. */
  ask(gesture: Gesture, event: GestureEvent): GestureTaker | undefined {
    for (const { taker } of this.claims) if (taker[gesture]?.(event)) return taker;
  }

  /** What a tap there would be about. */
  targetOf(event: GestureEvent): unknown {
    for (const { taker } of this.claims) {
      const target = taker.target?.(event);
      if (target !== undefined) return target;
    }
  }

  /** Tells whether somebody has taken the gesture. */
  offer(gesture: Gesture, event: GestureEvent): boolean {
    const taker = this.ask(gesture, event);
    // A tool may end when it gets the gesture. It then hears nothing more.
    this.holder = this.claims.some(claim => claim.taker === taker) ? taker : undefined;
    return taker !== undefined;
  }

  /** Takes the gesture away from its holder. */
  release(): GestureTaker | undefined {
    const { holder } = this;
    this.holder = undefined;
    return holder;
  }

  hover(event?: GestureEvent): void {
    const taker = event && this.ask('hover', event);
    if (taker !== this.hovering) this.hovering?.leave?.();
    this.hovering = taker;
  }

  wheel(event: WheelEvent): void {
    for (const { taker } of this.claims) if (taker.wheel?.(event)) return;
  }
}
