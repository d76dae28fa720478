// The states of a part. A user who opens a sketch has his own states of it, and the part changes when he closes it.
import { differs } from './changes.ts';
import { History } from './History.ts';
import type { Step } from './memory.ts';
import { type Feature, isSamePart, type OpenSketch, type State } from './state.ts';
import { changedAlike } from './variables.ts';

/** The states of one open sketch. The first is null: the sketch isn't open yet. */
type Steps = History<OpenSketch | null>;

export class PartHistory {
  /** Whose state it is that is asked for and changed. */
  user = '';
  private readonly part: History<State>;
  private readonly sketching = new Map<string, Steps>();
  /** For a state that came about when a sketch was closed: the steps in that sketch. An undo leads back into them. */
  private readonly closed = new WeakMap<State, Steps>();
  /**
   * The steps of sketches that were undone down to their beginning, by the part's state at that time and by user. A
   * redo leads into them again.
   */
  private readonly undone = new WeakMap<State, Map<string, Steps>>();
  private readonly whole = new WeakMap<OpenSketch, State>();

  constructor(first: State) {
    this.part = new History(first);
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
    const isSame = own?.current?.feature.key === open?.feature.key;
    const isChanged = !isSamePart(part, this.part.current);
    if (isChanged || !isSame) this.undone.get(this.part.current)?.delete(this.user);
    if (isChanged) this.part.go(part);
    if (isChanged && own?.current && !isSame) this.closed.set(part, own);
    if (!isSame || (isChanged && !open)) this.end(own);
    if (!open) return;
    const steps = (isSame && own) || new History<OpenSketch | null>(null);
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
      const [end, beginnings] = [closed.get(state), undone.get(state)];
      if (end) closed.set(amended, end);
      if (beginnings) undone.set(amended, beginnings);
      return amended;
    });
  }

  /** The feature whose sketch a step would open for this user, or bring back as it was closed. */
  concerns(way: 'undo' | 'redo'): Feature | undefined {
    const { own, part, closed } = this;
    if (own?.current) return undefined;
    if (way === 'undo') return closed.get(part.current)?.current?.feature;
    const opened = this.undone.get(part.current)?.get(this.user)?.next;
    return (opened ?? (part.next && closed.get(part.next)?.current))?.feature;
  }

  undo(): boolean {
    const { own } = this;
    if (own?.current) {
      own.undo();
      if (!own.current) this.keep(own);
      return true;
    }
    const closed = this.closed.get(this.part.current);
    if (!this.part.undo()) return false;
    this.end(own);
    if (closed) this.sketching.set(this.user, closed.copy());
    return true;
  }

  redo(): boolean {
    const own = this.own ?? this.undone.get(this.part.current)?.get(this.user);
    if (own?.redo()) {
      this.sketching.set(this.user, own);
      return true;
    }
    const { next } = this.part;
    if (own?.current && (!next || this.closed.get(next)?.current !== own.current)) return false;
    this.end(own);
    return this.part.redo();
  }

  get sketchers(): string[] {
    return [...this.sketching.keys()].filter(user => this.isSketching(user));
  }

  isSketching(user: string): boolean {
    return Boolean(this.sketching.get(user)?.current);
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

  private keep(steps: Steps): void {
    const { current } = this.part;
    this.undone.set(current, new Map(this.undone.get(current)).set(this.user, steps));
  }

  /** Ends the sketch for everybody who is in it. */
  private end(steps: Steps | undefined): void {
    for (const [user, theirs] of this.sketching) if (theirs === steps) this.sketching.delete(user);
  }
}
