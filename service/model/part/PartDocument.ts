// One part as the modelling kernel holds it: its states, its steps, and the ids of its pieces.
import { refuseTaken } from '../commands/command.ts';
import { finely } from '../geometry/fineness.ts';
import { type Memory, noMemory, type Step } from '../history/memory.ts';
import { PartHistory } from '../history/PartHistory.ts';
import type { Twice } from '../measuring/measurableIn.ts';
import type { Ids } from '../messages/Ids.ts';
import type { Plain, PlainMessage } from '../messages/records.ts';
import type { Content } from '../state/content.ts';
import { differs } from '../state/differences.ts';
import { renumbered } from '../state/sketch.ts';
import { type Feature, firstState, isSamePart, type OpenSketch, type State } from '../state/state.ts';
import { isUnseen, stepFrom, withSame } from '../state/stepFrom.ts';
import type { PartModel } from './models.ts';
import { PartMaker } from './PartMaker.ts';
import { PartMessages } from './PartMessages.ts';

export class PartDocument {
  readonly history: PartHistory;
  private readonly messages: PartMessages;
  private readonly maker: PartMaker;
  private readonly ids: Ids;
  private readonly memory: Memory<State>;
  private built: { state: State; content: Content } | undefined;
  private twiceBuilt: Twice | undefined;
  /** What has brought each state of an open sketch about. */
  private readonly deeds = new WeakMap<OpenSketch, string>();
  /** The last step is a move that isn't kept yet. */
  private isHeld = false;

  constructor(model: PartModel, memory: Memory<State> = noMemory(), ids = memory.ids()) {
    this.ids = ids;
    this.maker = new PartMaker(model, ids.of);
    this.memory = memory;
    const features = model.features.map(feature => ({
      ...feature,
      sketch: feature.sketch && renumbered(feature.sketch, id => this.idOf(`${feature.key}/${id}`)),
    }));
    this.history = new PartHistory(memory.begin(firstState(features, model.variables)));
    for (const step of memory.steps) this.history.take(step);
    this.messages = new PartMessages(this);
  }

  get state(): State {
    return this.history.current;
  }

  get idOf(): Ids['of'] {
    return this.ids.of;
  }

  idOfFeature(key: string): number {
    return this.state.features.find(feature => feature.key === key)?.id ?? 0;
  }

  nextId(): number {
    return this.ids.next();
  }

  get content(): Content {
    return this.contentOf(this.state);
  }

  /**
   * The part as clients draw it, and once more with finer chords. Measuring takes both to work out true areas and
   * volumes.
   */
  get twice(): Twice {
    return this.twiceOf(this.state);
  }

  twiceOf(state: State): Twice {
    const { maker } = this;
    const drawn = this.contentOf(state);
    if (this.twiceBuilt?.drawn !== drawn) {
      const fine = maker.model.hasFixedMesh ? drawn : finely(() => maker.contentOf(state));
      // A face that has come to touch another may be refused in one of them alone, which is another shape then.
      const isOther = differs([...drawn.failures.keys()], [...fine.failures.keys()]);
      this.twiceBuilt = { drawn, fine: isOther ? drawn : fine };
    }
    return this.twiceBuilt;
  }

  contentOf(state: State): Content {
    if (!this.built || !isSamePart(this.built.state, state))
      this.built = { state, content: this.maker.contentOf(state) };
    return this.built.content;
  }

  /** For a client that opens the part: what the others show, so that the next message fits all of them. */
  load(user = ''): PlainMessage {
    this.history.user = user;
    return this.messages.known;
  }

  get whole(): PlainMessage {
    return this.messages.whole;
  }

  /** Goes to another state and tells what changed on the way. */
  change(next: State, Mode: string, { wholeSketch = false, deed = '', isHeld = false } = {}): PlainMessage {
    const { state: before, history } = this;
    const { user } = history;
    const contentOf = (state: State) => this.contentOf(state);
    let state = stepFrom(before, next, contentOf);
    const continues = deed !== '' && before.open !== undefined && this.deeds.get(before.open) === deed;
    // Nothing may be left of what the user has done, as of a size that turns out to say nothing new.
    const start = continues ? history.sketchBefore : undefined;
    const isBack = start && state.open && withSame(start, state.open) === start;
    if (isBack) state = { ...state, open: start };
    // Another deed has brought about the state to which it leads back.
    else if (state.open && state.open !== before.open) this.deeds.set(state.open, deed);
    if (isUnseen(before, state, contentOf)) this.take({ way: 'amend', user, state });
    // The moves of a finger are kept when it lifts, though it changes nothing any more.
    else if (state !== before || (this.isHeld && !isHeld))
      this.take({ way: 'go', user, state, continues }, isHeld);
    return this.messages.changesSince(before, Mode, wholeSketch);
  }

  get taken(): Feature[] {
    return this.history.taken;
  }

  undo(): PlainMessage | undefined {
    return this.step('undo');
  }

  redo(): PlainMessage | undefined {
    return this.step('redo');
  }

  private step(way: 'undo' | 'redo'): PlainMessage | undefined {
    const before = this.state;
    refuseTaken(this.history.isTaken(way));
    return this.take({ way, user: this.history.user }) ? this.messages.changesSince(before, way) : undefined;
  }

  told(answer: PlainMessage, user: string): PlainMessage | undefined {
    return this.messages.told(answer, user);
  }

  /** A piece of the sketch that the user has open, as he sees it. */
  sketched(id: number): Plain<'ElementData'> | undefined {
    return this.messages.sketched(id);
  }

  /** A step that can't be kept isn't made. */
  private take(step: Step<State>, isHeld = false): boolean {
    this.memory.keep(step, isHeld);
    this.isHeld = isHeld;
    return this.history.take(step);
  }
}
