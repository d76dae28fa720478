// One part as the modelling kernel holds it: its states, the way back and forth, and the ids of its pieces.
import { changes } from './changes.ts';
import { type Content, PartBuilder } from './PartBuilder.ts';
import type { Plain, PlainMessage } from './records.ts';
import type { Sample } from './samples/sample.ts';
import type { SketchData } from './sketch.ts';
import { defaultPlanes, type Feature, firstState, type State } from './state.ts';
import { type Frame, WORLD } from './vector.ts';

const PART = 1;

/** Seen from the front, the right and the top: there the y axis, or the view's back, is up. */
const planeFrames: Record<string, Frame> = {
  XY: WORLD,
  YZ: { x: [0, 0, -1], y: [0, 1, 0], z: [1, 0, 0], origin: [0, 0, 0] },
  XZ: { x: [1, 0, 0], y: [0, 0, -1], z: [0, 1, 0], origin: [0, 0, 0] },
};

export class PartDocument {
  state: State;
  private undone: State[] = [];
  private done: State[] = [];
  private readonly sample: Sample;
  private readonly ids = new Map<string, number>();
  private readonly contents = new WeakMap<State, Content>();

  constructor(sample: Sample) {
    this.sample = sample;
    const features = sample.features.map(feature => ({
      ...feature,
      sketch: feature.sketch && this.numbered(feature.key, feature.sketch),
    }));
    this.state = firstState(features, sample.variables);
  }

  /** The same piece keeps its id for as long as the document is open. */
  readonly idOf = (key: string): number => {
    const id = this.ids.get(key) ?? this.ids.size + 1;
    this.ids.set(key, id);
    return id;
  };

  /** Gives ids to the curves of a sketch that have none yet. */
  numbered(key: string, sketch: SketchData): SketchData {
    const curves = sketch.curves.map((curve, i) => ({
      ...curve,
      id: curve.id || this.idOf(`${key}/curve/${i}`),
    }));
    return { ...sketch, curves };
  }

  get content(): Content {
    const known = this.contents.get(this.state);
    if (known) return known;
    const made = this.build(this.state);
    this.contents.set(this.state, made);
    return made;
  }

  /** The whole part, as it is sent to a client that opens it. */
  load(): PlainMessage {
    const { features, elements, entities, variables } = this.content;
    return {
      ...this.frame(),
      Mode: 'loadDoc',
      Data: {
        kind: 'AssemblyPartData',
        FeatureDatas: features,
        Elements: [...elements.values()],
        Entities: [...entities.values()],
        Variables: variables,
      },
    };
  }

  /** Goes to another state and tells what changed on the way. */
  change(next: State, Mode: string): PlainMessage {
    if (next !== this.state) {
      this.done.push(this.state);
      this.undone = [];
    }
    return this.show(next, Mode);
  }

  undo(): PlainMessage | undefined {
    const state = this.done.pop();
    if (!state) return undefined;
    this.undone.push(this.state);
    return this.show(state, 'undo');
  }

  redo(): PlainMessage | undefined {
    const state = this.undone.pop();
    if (!state) return undefined;
    this.done.push(this.state);
    return this.show(state, 'redo');
  }

  private show(next: State, Mode: string): PlainMessage {
    const before = this.content;
    this.state = next;
    return { ...this.frame(), Mode, Data: changes(before, this.content) };
  }

  private frame(): PlainMessage {
    const { features, bar, openSketch } = this.state;
    const sketch = features.find(feature => feature.key === openSketch);
    return {
      EntityType: PART,
      Status: 0,
      // A bar at the end needs no word: new features move it along.
      RollFeatureId: bar < features.length ? (features[bar - 1]?.id ?? 0) : 0,
      SketchWorkState: sketch !== undefined,
      CurrentFeature: sketch && [{ ID: sketch.id, Index: sketch.key, Type: sketch.type, Name: sketch.name }],
      UndoStepNum: this.done.length,
      RedoStepNum: this.undone.length,
    };
  }

  private build(state: State): Content {
    const part = new PartBuilder(state, this.idOf);
    for (const { key } of defaultPlanes) part.datumPlane(key, planeFrames[key] ?? WORLD);
    this.sample.build(part);
    for (const feature of state.features) if (part.has(feature.key)) part.sketch(feature);
    return { features: state.features.map(toRecord(state)), ...part, variables: state.variables };
  }
}

const toRecord =
  ({ features, bar }: State) =>
  (feature: Feature, at: number): Plain<'FeatureData'> => ({
    ID: feature.id,
    Status: feature.suppressed ? 'Suppressed' : at < bar ? 'Normal' : 'RollBack',
    Type: feature.type,
    SubType: feature.subType ?? feature.type,
    Flag: feature.flag ?? 0,
    Name: feature.name,
    Index: feature.key,
    Opt: 'Add',
    Parent: features[at - 1]?.id ?? 0,
  });
