// What clients are told of a part: all of it, or what changed. A client in a sketch is told of that, and the part waits.
import type { PartHistory } from '../history/PartHistory.ts';
import type { IdOf } from '../messages/Ids.ts';
import { EntityKind } from '../messages/kinds.ts';
import type { Plain, PlainMessage } from '../messages/records.ts';
import type { Content } from '../state/content.ts';
import { changes, compare, elementsOf, isEmpty, variableChanges } from '../state/differences.ts';
import { recordsOf } from '../state/featureRecords.ts';
import { isOverConstrained } from '../state/sketch.ts';
import {
  changedFeature,
  type Feature,
  isAnnotation,
  type OpenSketch,
  type State,
  withOpen,
} from '../state/state.ts';
import { PartPieces } from './PartPieces.ts';

type Part = {
  readonly state: State;
  readonly content: Content;
  readonly history: PartHistory;
  readonly idOf: IdOf;
};

export class PartMessages {
  private readonly part: Part;
  /** What clients show of the part, without open sketches. The next message tells what differs from it. */
  private sent: Content;
  /** What each user's client shows of the sketch that he has open. */
  private readonly sentSketches = new Map<string, PartPieces['elements']>();
  private readonly sketches = new WeakMap<State, PartPieces>();
  /** What the answer about an open sketch means for the part that everybody sees. */
  private readonly shared = new WeakMap<PlainMessage, Plain<'IncrementalData'>>();

  constructor(part: Part) {
    this.part = part;
    this.sent = part.content;
  }

  /** The part as clients know it. */
  get known(): PlainMessage {
    return this.wholeOf(this.sent);
  }

  get whole(): PlainMessage {
    return this.wholeOf(this.part.content);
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

  /**
   * What another user is told of an answer. He isn't led into the sender's sketch or out of his own: he hears only of
   * what changes the part for everybody, such as variables and steps that an undo has taken back.
   */
  told(answer: PlainMessage, user: string): PlainMessage | undefined {
    const own = this.part.history.openTo(user)?.feature;
    const SketchWorkState = own !== undefined;
    if (!answer.SketchWorkState)
      return own ? { ...withoutSketch(answer, own), Mode: 'attribute', SketchWorkState } : answer;
    const Data = this.shared.get(answer);
    return Data && { EntityType: EntityKind.PART, Status: 0, Mode: 'attribute', SketchWorkState, Data };
  }

  /** What changed on the way from another state. */
  changesSince(before: State, Mode: string, wholeSketch = false): PlainMessage {
    const { sent } = this;
    const { state } = this.part;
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
    const { sent } = this;
    const { content } = this.part;
    this.sent = content;
    if (!closed) return changes(sent, content);
    // A new sketch that was left empty never came into the part, but its user's client shows it. It counts as known
    // here, so that the client is told to remove it.
    const { id: ID, type: Type } = closed.feature;
    const known = { ...sent, features: [...sent.features.filter(other => other.ID !== ID), { ID, Type }] };
    return afterSketch(changes(known, content), content, closed, this.part.idOf(closed.feature.key));
  }

  /** While a sketch is open, its pieces are sent for the sketch, and the part keeps those of the sketch as it was. */
  private inSketch(before: State, open: OpenSketch, Mode: string, whole: boolean): Plain<'IncrementalData'> {
    const { key, id } = open.feature;
    const stays = before.open?.feature.key === key;
    const entered = whole || !stays;
    const { elements, entities } = this.openSketchPieces(this.part.state);
    const old = (!entered && this.sentSketches.get(this.part.history.user)) || new Map();
    this.sentSketches.set(this.part.history.user, elements);
    const { added, changed, removed } = compare(old, elements);
    const entity = [...entities.values()];
    const isKnown = stays || this.sent.features.some(({ ID }) => ID === id);
    // Others are told of an undo, but not of somebody who begins a sketch.
    const { features = [], gone = [] } = entered && open.isNew && Mode === 'undo' ? this.takenBack(id) : {};
    const turned = before.open && isOverConstrained(before.open.sketch) !== isOverConstrained(open.sketch);
    const state = withOpen(this.part.state);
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
    const { FeatureDatas, DelElements } = changes(this.sent, this.part.content);
    const { features, elements, entities } = this.part.content;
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
    return this.part.state.open && this.openSketchPieces(this.part.state).elements.get(id);
  }

  private openSketchPieces(state: State): PartPieces {
    const known = this.sketches.get(state);
    if (known) return known;
    const part = new PartPieces(withOpen(state), this.part.idOf);
    if (state.open) part.sketch({ ...state.open.feature, sketch: state.open.sketch }, true);
    this.sketches.set(state, part);
    return part;
  }

  private frame(current?: Feature): PlainMessage {
    const { features, bar, open } = withOpen(this.part.state);
    return {
      EntityType: EntityKind.PART,
      Status: 0,
      RollFeatureId: features.slice(0, bar).findLast(feature => !isAnnotation(feature))?.id ?? 0,
      SketchWorkState: open !== undefined,
      CurrentFeature: current && [
        { ID: current.id, Index: current.key, Type: current.type, Name: current.name },
      ],
      ...this.part.history.steps,
    };
  }
}

/**
 * An answer without the pieces of a sketch. Whoever has that open shows them as he has changed them, and gets them all when he
 * closes it. Until then he would draw in line with what he has deleted.
 */
function withoutSketch(answer: PlainMessage, { id }: Feature): PlainMessage {
  const Data = answer.Data as Plain<'IncrementalData'> | undefined;
  if (Data?.kind !== 'IncrementalData') return answer;
  const isOther = ({ FID }: { readonly FID?: number }) => FID !== id;
  const { AddElements, ModElements, ModEntities } = Data;
  return {
    ...answer,
    Data: {
      ...Data,
      AddElements: AddElements?.filter(isOther),
      ModElements: ModElements?.filter(isOther),
      ModEntities: ModEntities?.filter(isOther),
    },
  };
}

const among = <Id, T>(known: ReadonlyMap<Id, T>, left: ReadonlyMap<Id, unknown>): Map<Id, T> =>
  new Map([...known].filter(([id]) => left.has(id)));

/**
 * The client still shows the entity of the open sketch. It is removed, or replaced by that of the part. All its curves are sent
 * again: those that were gone for a while are missing there, and nobody has told the client where others have moved the rest.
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
  const added = new Set(data.AddElements);
  // Clients take another name only with a feature that is added.
  const Opt = isNew ? (feature?.Name === name ? 'Update' : 'Add') : 'Edit';
  return {
    ...data,
    FeatureDatas: feature ? [{ ...feature, Opt }, ...others] : others,
    ModElements: [...new Set([...(data.ModElements ?? []), ...drawn])].filter(piece => !added.has(piece)),
    DelEntities: entity ? data.DelEntities : [...Array.from(data.DelEntities ?? []), id],
    ModEntities: entity && !told ? [...(data.ModEntities ?? []), entity] : data.ModEntities,
  };
}
