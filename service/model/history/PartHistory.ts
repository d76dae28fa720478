// The states of a part. A user who opens a sketch has his own states of it, and the part changes when he closes it.
import { changedAlike } from '../commands/variables.ts';
import { differs } from '../state/differences.ts';
import { type Feature, isSamePart, type OpenSketch, type State } from '../state/state.ts';
import type { Step } from './memory.ts';
import { UndoStack } from './UndoStack.ts';

/** The states of one open sketch. The first is null: the sketch isn't open yet. */
type Steps = UndoStack<OpenSketch | null>;

export class PartHistory {
  /** Whose state it is that is asked for and changed. */
  user = '';
  private readonly part: UndoStack<State>;
  /** By user. Steps that were undone down to their beginning stay: a redo leads into the sketch again. */
  private readonly sketching = new Map<string, Steps>();
  /** For a state that came about when a sketch was closed: the steps in that sketch. An undo leads back into them. */
  private readonly closed = new WeakMap<State, Steps>();
  /** For a state that was undone: the steps in a sketch that the same user had undone before it. */
  private readonly undone = new WeakMap<State, readonly [user: string, steps: Steps]>();
  private readonly whole = new WeakMap<OpenSketch, State>();

  constructor(first: State) {
    this.part = new UndoStack(first);
  }

  /** Makes any of the steps below. */
  take(step: Step<State>): boolean {
    this.user = step.user ?? '';
    if (step.way === 'undo' || step.way === 'redo') return this[step.way]();
    if (step.way === 'amend') this.amend(step.state);
    // Documents of older versions may have steps that nobody makes any more.
    if (step.way === 'go') this.go(step.state, step.continues);
    return true;
  }

  get current(): State {
    const part = this.part.current;
    const open = this.own?.current;
    if (!open) return part;
    const known = this.whole.get(open);
    if (known && isSamePart(known, part)) return known;
    const whole = { ...part, open };
    this.whole.set(open, whole);
    return whole;
  }

  /** Where an undo leads within the open sketch. */
  get sketchBefore(): OpenSketch | null | undefined {
    return this.own?.previous;
  }

  /** What all see, without open sketches. */
  get shared(): State {
    return this.part.current;
  }

  get steps() {
    return (this.own?.current ? this.own : this.part).steps;
  }

  go({ open, ...next }: State, continues = false): void {
    const { own } = this;
    const { variables } = this.part.current;
    // When a document is opened again, some lists of variables are worked out again.
    const part = differs(variables, next.variables) ? next : { ...next, variables };
    // A sketch that is closed and opened again at once is another feature if anything in it has changed.
    const isSame = own?.current?.feature === open?.feature;
    const isChanged = !isSamePart(part, this.part.current);
    if (isChanged) this.part.go(part);
    if (isChanged && own?.current && !isSame) this.closed.set(part, own);
    if (!isSame || (isChanged && !open)) this.sketching.delete(this.user);
    if (!open) return;
    const steps = (isSame && own) || new UndoStack<OpenSketch | null>(null);
    steps.go(open, continues);
    this.sketching.set(this.user, steps);
  }

  /** Steps lead back only to states with these variables: none takes one away from whatever has come to need it. */
  private amend({ variables }: State): void {
    const { closed, undone } = this;
    const before = this.part.current.variables;
    const lists = new Map([[before, variables]]);
    this.part.amend(state => {
      // A step that has changed variables leads back to theirs, with what has come since.
      const list = lists.get(state.variables) ?? changedAlike(state.variables, before, variables);
      lists.set(state.variables, list);
      const amended = { ...state, variables: list };
      const [end, beginning] = [closed.get(state), undone.get(state)];
      if (end) closed.set(amended, end);
      if (beginning) undone.set(amended, beginning);
      return amended;
    });
  }

  /**
   * Whether a step would lead this user into a sketch that somebody else has open, or change it in the part. Whoever ends
   * that sketch last would take away what the other has drawn.
   */
  isTaken(way: 'undo' | 'redo'): boolean {
    const { own, part } = this;
    if (own?.current) return false;
    const next = way === 'undo' ? part.previous : part.next;
    const closing = way === 'undo' ? part.current : next;
    const entered =
      (way === 'redo' && this.redoableSteps?.next) || (closing && this.closed.get(closing)?.current);
    // Such a step changes other sketches only where they have followed that one.
    if (entered) return this.taken.some(({ key }) => key === entered.feature.key);
    // Any other step changes them only where they have followed something, too, unless it brings one back.
    return this.taken.some(({ key, sketch }) => {
      const [now, then] = [part.current, next].map(state => state?.features.find(one => one.key === key));
      return !now && then !== undefined && differs(then.sketch, sketch);
    });
  }

  undo(): boolean {
    const { own, part, user } = this;
    if (own?.current) return own.undo();
    const { current } = part;
    if (!part.undo()) return false;
    if (own) this.undone.set(current, [user, own]);
    this.enter(user, this.closed.get(current)?.copy());
    return true;
  }

  redo(): boolean {
    const { own, part } = this;
    if (this.redoableSteps?.redo()) return true;
    const { next } = part;
    if (!next || (own?.current && this.closed.get(next)?.current !== own.current)) return false;
    part.redo();
    if (own?.current) this.sketching.delete(this.user);
    const [user, steps] = this.undone.get(next) ?? [];
    this.undone.delete(next);
    if (user !== undefined && !this.sketching.has(user)) this.enter(user, steps);
    return true;
  }

  get sketchers(): string[] {
    return [...this.sketching.keys()].filter(user => this.openTo(user));
  }

  /** The sketch that a user has open. */
  openTo(user: string): OpenSketch | null | undefined {
    return this.sketching.get(user)?.current;
  }

  /** The features whose sketches others have open. */
  get taken(): Feature[] {
    return [...this.sketching].flatMap(([user, { current }]) =>
      current && user !== this.user ? current.feature : [],
    );
  }

  private get own(): Steps | undefined {
    return this.sketching.get(this.user);
  }

  /** The own steps, unless a redo would lead back into a sketch that others have changed or deleted since. */
  private get redoableSteps(): Steps | undefined {
    const { own, part } = this;
    if (!own || own.current) return own;
    const left = own.next?.feature;
    const now = part.current.features.find(({ key }) => key === left?.key);
    // A new sketch has never been in the part.
    return differs(now?.sketch, left?.sketch) ? undefined : own;
  }

  private enter(user: string, steps: Steps | undefined): void {
    if (steps) this.sketching.set(user, steps);
    else this.sketching.delete(user);
  }
}
