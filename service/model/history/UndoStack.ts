// States that follow each other. Whose step an undo takes back in a part is decided in `PartHistory.ts`.
import type { Step } from './memory.ts';

export class UndoStack<State> {
  current: State;
  private readonly done: State[] = [];
  private undone: State[] = [];
  /** What a redo could have made again before the last step. */
  private lost: State[] = [];

  constructor(first: State) {
    this.current = first;
  }

  /** What all see. */
  get shared(): State {
    return this.current;
  }

  get steps(): { UndoStepNum: number; RedoStepNum: number } {
    return { UndoStepNum: this.done.length, RedoStepNum: this.undone.length };
  }

  /** Where an undo leads. */
  get previous(): State | undefined {
    return this.done.at(-1);
  }

  /** Where a redo leads. */
  get next(): State | undefined {
    return this.undone.at(-1);
  }

  copy(): UndoStack<State> {
    const copy = new UndoStack(this.current);
    copy.done.push(...this.done);
    return copy;
  }

  /** Makes any of the steps below. */
  take(step: Step<State>): boolean {
    if (step.way === 'undo' || step.way === 'redo') return this[step.way]();
    // Documents of older versions may have steps that nobody makes any more.
    if (step.way === 'go') this.go(step.state);
    return true;
  }

  /**
   * A state that `continues` the last step replaces it: one undo takes back both. Where it leads back to the state before,
   * it is as if that step had never been made.
   */
  go(next: State, continues = false): void {
    if (next === this.current) return;
    const isBack = continues && next === this.previous;
    if (isBack) this.done.pop();
    if (!continues) {
      this.done.push(this.current);
      this.lost = this.undone;
    }
    this.undone = isBack ? this.lost : [];
    this.current = next;
  }

  /** Changes all states alike, so that it is no step itself. */
  amend(change: (state: State) => State): void {
    this.current = change(this.current);
    for (const states of [this.done, this.undone]) states.splice(0, states.length, ...states.map(change));
  }

  undo(): boolean {
    const state = this.done.pop();
    if (state === undefined) return false;
    this.undone.push(this.current);
    this.current = state;
    return true;
  }

  redo(): boolean {
    const state = this.undone.pop();
    if (state === undefined) return false;
    this.done.push(this.current);
    this.current = state;
    return true;
  }
}
