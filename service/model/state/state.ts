// What the kernel remembers of a part. Commands don't change a state but make a new one: undo goes back to the old one.
// States are kept. If they get another form, a step in `keeping/forms.ts` has to bring older ones up to date.
import { standardPlanes } from '../geometry/standardPlanes.ts';
import type { Frame } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import type { SketchData } from './sketch.ts';

export type Feature = {
  readonly id: number;
  /** Its uuid, stable over edits. */
  readonly key: string;
  readonly type: string;
  readonly subType?: string;
  readonly name: string;
  /** Bits: 1 can't be deleted, 2 can't be suppressed, 4 can't be edited. */
  readonly flag?: number;
  readonly suppressed?: boolean;
  readonly sketch?: SketchData;
  /** The face, the datum plane or the other sketch on which a sketch stands. 0 if an older version didn't note it. */
  readonly base?: number;
  readonly plane?: Frame;
  readonly move?: Move;
};

export type Move = { readonly faces: readonly number[]; readonly matrix: readonly number[] };

/** They are listed apart from what shapes the part. */
export const isAnnotation = ({ type }: Pick<Feature, 'type'>): boolean =>
  type === 'Label' || type === 'Dimension';

export type OpenSketch = {
  /** A new one joins the part when the sketch is closed. */
  readonly feature: Feature;
  readonly sketch: SketchData;
  readonly isNew: boolean;
};

/** The key stays when the variable gets another name. */
export type Variable = Plain<'VariableData'> & { readonly key?: string };
export const keyOf = ({ key, VariableName = '' }: Variable): string => key ?? VariableName;

export type State = {
  readonly features: readonly Feature[];
  /** Features from this place on stand behind the roll-back bar. */
  readonly bar: number;
  /** Entities that were shown or hidden by hand. */
  readonly shown: ReadonlyMap<number, boolean>;
  readonly looks: ReadonlyMap<number, Plain<'AttributeData'>>;
  readonly names: ReadonlyMap<number, string>;
  readonly variables: readonly Variable[];
  readonly removed: ReadonlySet<number>;
  /** What closed sketches had become by following what has gone since. */
  readonly followed?: ReadonlyMap<SketchData, SketchData>;
  /** The sketch that the user has open: its feature keeps the old curves until it is closed. */
  readonly open?: OpenSketch | undefined;
};

export function firstState(
  features: readonly Omit<Feature, 'id'>[],
  variables: State['variables'] = [],
): State {
  const planes = standardPlanes.map(({ key, name }) => ({ key, name, type: 'DatumPlane', flag: 7 }));
  const all = [...planes, ...features].map((feature, i) => ({ ...feature, id: i + 1 }));
  return {
    features: all,
    bar: all.length,
    shown: new Map(),
    looks: new Map(),
    names: new Map(),
    removed: new Set(),
    variables,
  };
}

/** Changes in an open sketch leave the part as it is. A dragging finger can't wait until it is built anew. */
export const isSamePart = ({ open: _, ...a }: State, b: State): boolean =>
  (Object.keys(a) as (keyof typeof a)[]).every(key => a[key] === b[key]);

/** Whether a feature takes part: it isn't suppressed and stands before the roll-back bar. */
export const isActive = ({ features, bar }: Pick<State, 'features' | 'bar'>, place: number): boolean =>
  place < bar && !features[place]?.suppressed;

/** Puts a new feature before the roll-back bar. */
export const withFeature = (state: State, feature: Feature): State => ({
  ...state,
  features: state.features.toSpliced(state.bar, 0, feature),
  bar: state.bar + 1,
});

/** The part with the feature of the open sketch: a new one is known to its user alone. */
export const withOpen = (state: State): State =>
  !state.open || state.features.some(({ key }) => key === state.open?.feature.key)
    ? state
    : withFeature(state, state.open.feature);

export function changeFeature(state: State, id: number, change: Partial<Feature>): State {
  return {
    ...state,
    features: state.features.map(feature => (feature.id === id ? { ...feature, ...change } : feature)),
  };
}

/** A sketch as it was closed, or as it had followed what has gone since. */
export const keptIn = ({ followed }: State, closed: SketchData): SketchData =>
  followed?.get(closed) ?? closed;

/** A sketch is kept as it was closed, and goes along with the part. When what leads it goes, it stays as it is `now`. */
export function withoutLead(
  state: State,
  now: ReadonlyMap<number, SketchData>,
  isLed: (sketch: Feature) => boolean,
): State {
  const followed = new Map(state.followed);
  for (const feature of state.features) {
    const [closed, stays] = [feature.sketch, now.get(feature.id)];
    if (closed && stays && stays !== keptIn(state, closed) && isLed(feature)) followed.set(closed, stays);
  }
  return followed.size > 0 ? { ...state, followed } : state;
}

/** Tells which sketches stand on one of these pieces of the part or are bound to it. */
export const isLedBy =
  (pieces: ReadonlySet<number>) =>
  ({ base = 0, sketch }: Feature): boolean =>
    pieces.has(base) ||
    (sketch?.constraints.some(({ on }) => on.some(({ id, outside }) => outside && pieces.has(id))) ?? false);

/** The one that is new, changed or gone in a later state. */
export const changedFeature = (
  { features: before }: State,
  { features: after }: State,
): Feature | undefined =>
  after.find(feature => !before.includes(feature)) ?? before.find(feature => !after.includes(feature));

export function withoutFeature(state: State, id: number): State {
  const at = state.features.findIndex(feature => feature.id === id);
  if (at < 0) return state;
  return {
    ...state,
    features: state.features.toSpliced(at, 1),
    bar: at < state.bar ? state.bar - 1 : state.bar,
  };
}
