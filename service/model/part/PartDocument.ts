// One part as the modelling kernel holds it: its states, the way back and forth, and the ids of its pieces.
import { refuseTaken } from '../commands/command.ts';
import { finely } from '../geometry/fineness.ts';
import { type Memory, noMemory, type Step } from '../history/memory.ts';
import { PartHistory } from '../history/PartHistory.ts';
import type { Twice } from '../measuring/measurableIn.ts';
import type { Ids } from '../messages/Ids.ts';
import { EntityKind } from '../messages/kinds.ts';
import type { Plain, PlainMessage } from '../messages/records.ts';
import { changes, compare, differs, elementsOf, isEmpty, variableChanges } from '../state/changes.ts';
import type { Content } from '../state/content.ts';
import { recordsOf } from '../state/featureRecords.ts';
import { isOverConstrained, renumbered } from '../state/sketch.ts';
import {
  changedFeature,
  type Feature,
  firstState,
  isAnnotation,
  isSamePart,
  type OpenSketch,
  type State,
  withOpen,
} from '../state/state.ts';
import { isUnseen, stepFrom, withSame } from '../state/stepFrom.ts';
import type { PartModel } from './models.ts';
import { PartMaker } from './PartMaker.ts';
import { PartPieces } from './PartPieces.ts';

export class PartDocument {
  readonly history: PartHistory;
  /** What clients show of the part, without open sketches. The next message tells what differs from it. */
  private sent: Content;
  private readonly maker: PartMaker;
  private readonly ids: Ids;
  private readonly memory: Memory<State>;
  private built: { state: State; content: Content } | undefined;
  private twiceBuilt: Twice | undefined;
  private readonly sketches = new WeakMap<State, PartPieces>();
  /** What the answer about an open sketch means for the part that everybody sees. */
  private readonly shared = new WeakMap<PlainMessage, Plain<'IncrementalData'>>();
  /** What has brought each state of an open sketch about. */
  private readonly deeds = new WeakMap<OpenSketch, string>();
  /** The last step is a move that isn't kept yet. */
  private isHeld = false;
  /** What each user's client shows of the sketch that he has open. */
  private readonly sentSketches = new Map<string, PartPieces['elements']>();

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
    this.sent = this.content;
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
    return this.wholeOf(this.sent);
  }

  get whole(): PlainMessage {
    return this.wholeOf(this.content);
  }

  private wholeOf({ features, elements, entities, variables, views }: Content): PlainMessage {
    return {
      ...this.frame(),
      Mode: 'loadDoc',
      Data: {
        kind: 'AssemblyPartData',
        FeatureDatas: features,
        Elements: [...elements.values()],
        Entities: [...entities.values()],
        Variables: variables,
        ViewDatas: views,
      },
    };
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
    return this.changesSince(before, Mode, wholeSketch);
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
    return this.take({ way, user: this.history.user }) ? this.changesSince(before, way) : undefined;
  }

  /**
   * What another user is told of an answer. He isn't led into the sender's sketch or out of his own: he hears only of
   * what changes the part for everybody, such as variables and steps that an undo has taken back.
   */
  told(answer: PlainMessage, user: string): PlainMessage | undefined {
    const own = this.history.openTo(user)?.feature;
    const SketchWorkState = own !== undefined;
    if (!answer.SketchWorkState)
      return own ? { ...withoutSketch(answer, own), Mode: 'attribute', SketchWorkState } : answer;
    const Data = this.shared.get(answer);
    return Data && { EntityType: EntityKind.PART, Status: 0, Mode: 'attribute', SketchWorkState, Data };
  }

  /** A step that can't be kept isn't made. */
  private take(step: Step<State>, isHeld = false): boolean {
    this.memory.keep(step, isHeld);
    this.isHeld = isHeld;
    return this.history.take(step);
  }

  private changesSince(before: State, Mode: string, wholeSketch = false): PlainMessage {
    const { sent, state } = this;
    const { open } = state;
    const Data = open ? this.inSketch(before, open, Mode, wholeSketch) : this.inPart(before.open);
    const sketch = (open ?? before.open)?.feature.key;
    const concerned = sketch
      ? withOpen(state).features.find(({ key }) => key === sketch)
      : changedFeature(before, state);
    const answer = { ...this.frame(concerned), Mode, Data };
    const shared = open && changes(sent, this.sent);
    if (shared && !isEmpty(shared)) this.shared.set(answer, shared);
    return answer;
  }

  private inPart(closed: State['open']): Plain<'IncrementalData'> {
    const { sent, content } = this;
    this.sent = content;
    if (!closed) return changes(sent, content);
    // A new sketch that was left empty never came into the part, but its user's client shows it. It counts as known
    // here, so that the client is told to remove it.
    const { id: ID, type: Type } = closed.feature;
    const known = { ...sent, features: [...sent.features.filter(other => other.ID !== ID), { ID, Type }] };
    return afterSketch(changes(known, content), content, closed, this.idOf(closed.feature.key));
  }

  /** While a sketch is open, its pieces are sent for the sketch, and the part keeps those of the sketch as it was. */
  private inSketch(before: State, open: OpenSketch, Mode: string, whole: boolean): Plain<'IncrementalData'> {
    const { key, id } = open.feature;
    const stays = before.open?.feature.key === key;
    const entered = whole || !stays;
    const { elements, entities } = this.openSketchPieces(this.state);
    const old = (!entered && this.sentSketches.get(this.history.user)) || new Map();
    this.sentSketches.set(this.history.user, elements);
    const { added, changed, removed } = compare(old, elements);
    const entity = [...entities.values()];
    const isKnown = stays || this.sent.features.some(({ ID }) => ID === id);
    // Others are told of an undo, but not of somebody who begins a sketch.
    const { features = [], gone = [] } = entered && open.isNew && Mode === 'undo' ? this.takenBack(id) : {};
    const turned = before.open && isOverConstrained(before.open.sketch) !== isOverConstrained(open.sketch);
    const state = withOpen(this.state);
    const variables = variableChanges(this.sent.variables, state.variables);
    this.sent = { ...this.sent, variables: state.variables };
    const record = {
      ...recordsOf(state).find(({ ID }) => ID === id),
      Status: isOverConstrained(open.sketch) ? 'Failed' : 'Normal',
      Opt: isKnown ? (entered && !open.isNew ? 'Edit' : 'Update') : 'Add',
    };
    return {
      kind: 'IncrementalData',
      FeatureDatas: [...(entered || turned ? [record] : []), ...features],
      DelElements: [...gone, ...removed],
      AddElements: added,
      ModElements: changed,
      AddEntities: entered && open.isNew ? entity : [],
      ModEntities: entered && open.isNew ? [] : entity,
      ...variables,
    };
  }

  /**
   * An undo that leads into a new sketch removes what was made of that sketch. Everything else waits until it is
   * closed.
   */
  private takenBack(sketch: number) {
    const { FeatureDatas, DelElements } = changes(this.sent, this.content);
    const { features, elements, entities } = this.content;
    this.sent = {
      ...this.sent,
      features,
      elements: among(this.sent.elements, elements),
      entities: among(this.sent.entities, entities),
    };
    return {
      features: FeatureDatas?.filter(({ ID }) => ID !== sketch),
      gone: Array.from(DelElements ?? []),
    };
  }

  /** A piece of the sketch that the user has open, as he sees it. */
  sketched(id: number): Plain<'ElementData'> | undefined {
    return this.state.open && this.openSketchPieces(this.state).elements.get(id);
  }

  private openSketchPieces(state: State): PartPieces {
    const known = this.sketches.get(state);
    if (known) return known;
    const part = new PartPieces(withOpen(state), this.idOf);
    if (state.open) part.sketch({ ...state.open.feature, sketch: state.open.sketch }, true);
    this.sketches.set(state, part);
    return part;
  }

  private frame(current?: Feature): PlainMessage {
    const { features, bar, open } = withOpen(this.state);
    return {
      EntityType: EntityKind.PART,
      Status: 0,
      RollFeatureId: features.slice(0, bar).findLast(feature => !isAnnotation(feature))?.id ?? 0,
      SketchWorkState: open !== undefined,
      CurrentFeature: current && [
        { ID: current.id, Index: current.key, Type: current.type, Name: current.name },
      ],
      ...this.history.steps,
    };
  }
}

/** An answer without the pieces of a sketch. Whoever has that open shows them as he has changed them. */
function withoutSketch(answer: PlainMessage, { id }: Feature): PlainMessage {
  const Data = answer.Data as Plain<'IncrementalData'> | undefined;
  if (Data?.kind !== 'IncrementalData') return answer;
  const isOther = ({ FID }: { readonly FID?: number }) => FID !== id;
  const { ModElements, ModEntities } = Data;
  return {
    ...answer,
    Data: { ...Data, ModElements: ModElements?.filter(isOther), ModEntities: ModEntities?.filter(isOther) },
  };
}

const among = <Id, T>(known: ReadonlyMap<Id, T>, left: ReadonlyMap<Id, unknown>): Map<Id, T> =>
  new Map([...known].filter(([id]) => left.has(id)));

/**
 * The client still shows the entity of the open sketch. It is removed, or replaced by that of the part. Curves that were gone
 * from the sketch for a while, the client has also taken from the part. It passes over those that it still has.
 */
function afterSketch(
  data: Plain<'IncrementalData'>,
  { elements, entities, features }: Content,
  { feature: { key, name }, isNew }: OpenSketch,
  id: number,
): Plain<'IncrementalData'> {
  const entity = entities.get(id);
  const feature = features.find(({ Index }) => Index === key);
  const told = [...(data.AddEntities ?? []), ...(data.ModEntities ?? [])].some(({ ID }) => ID === id);
  const others = (data.FeatureDatas ?? []).filter(({ ID }) => ID !== feature?.ID);
  const drawn = elementsOf(entity ?? {}).flatMap(piece => elements.get(piece) ?? []);
  // Clients take another name only with a feature that is added.
  const Opt = isNew ? (feature?.Name === name ? 'Update' : 'Add') : 'Edit';
  return {
    ...data,
    FeatureDatas: feature ? [{ ...feature, Opt }, ...others] : others,
    AddElements: [...new Set([...(data.AddElements ?? []), ...drawn])],
    DelEntities: entity ? data.DelEntities : [...Array.from(data.DelEntities ?? []), id],
    ModEntities: entity && !told ? [...(data.ModEntities ?? []), entity] : data.ModEntities,
  };
}
