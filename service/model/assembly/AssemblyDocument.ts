// One assembly as the modelling kernel holds it: its states, and the parts that its instances show.

import { type Memory, noMemory, type Step } from '../history/memory.ts';
import { UndoStack } from '../history/UndoStack.ts';
import type { Twice } from '../measuring/measurableIn.ts';
import { EntityKind } from '../messages/kinds.ts';
import type { Plain, PlainMessage } from '../messages/records.ts';
import type { AssemblyModel, FirstMate } from '../part/models.ts';
import { PartDocument } from '../part/PartDocument.ts';
import { stepFrom, withSame } from '../state/stepFrom.ts';
import { assemblyChanges, type Contents, wholeAssembly } from './messages.ts';
import { type Assembly, insertion, type Mate } from './state.ts';

/**
 * Readers get the present state from `state`, which is whatever the undo stack holds as current.
 * `change` and `step` hand every step to the memory before the stack takes it, and the constructor
 * replays the steps that the memory already has, so both must see the same steps in the same
 * order.
 */
export class AssemblyDocument {
  readonly contents: Contents;
  private readonly history: UndoStack<Assembly>;
  private readonly memory: Memory<Assembly>;

  constructor(model: AssemblyModel, memory: Memory<Assembly> = noMemory()) {
    this.memory = memory;
    // The assembly's own features live in a part document whose build does nothing, so its content
    // is made by the same calls as that of a part.
    const own = new PartDocument({ features: featuresOf(model), build: () => {} }, noMemory(), memory.ids());
    // One document for each proto, with ids that the memory gives for that proto. These documents
    // make content from whatever state is passed in; the states that count are those in the
    // assembly.
    const parts = new Map(
      Object.entries(model.protos).map(([id, { name, part }]) => [
        id,
        { name, part: new PartDocument(part, noMemory(), memory.ids(id)) },
      ]),
    );
    // A proto id without a part document falls back to the assembly's own one. `twice` relies on
    // this when it passes an empty proto id.
    this.contents = {
      own: state => own.contentOf(state),
      part: (id, state) => (parts.get(id)?.part ?? own).contentOf(state),
      twice: (id, state) => (parts.get(id)?.part ?? own).twiceOf(state),
    };
    // Starts without mates, because `mated` looks up instances and definitions through
    // `this.state`, which needs a history to read from.
    this.history = new UndoStack<Assembly>({
      own: own.state,
      instances: model.instances,
      mates: [],
      definitions: new Map([...parts].map(([id, { name, part }]) => [id, { name, part: part.state }])),
    });
    // Resolves the mates now that the state and the contents can be read. This has to come before
    // the replay, since the kept steps build on this state.
    this.history.current = memory.begin({
      ...this.state,
      mates: model.mates.map((mate, index) => this.mated(mate, index)),
    });
    // Goes straight to the history: through `keepAndTake` the memory would be given its own steps
    // again.
    for (const step of memory.steps) this.history.take(step);
  }

  get state(): Assembly {
    return this.history.current;
  }

  load(): PlainMessage {
    return { ...this.frame('loadDoc'), Data: wholeAssembly(this.state, this.contents) };
  }

  change(next: Assembly, mode: string): PlainMessage {
    const before = this.state;
    // `next` may carry the work of several commands. If `withSame` hands back `before` itself, no
    // step is taken, so a list that changes nothing can't be undone, and the answer compares the
    // state with itself.
    const own = stepFrom(before.own, next.own, this.contents.own);
    const state = withSame(before, { ...next, own });
    if (state !== before) this.keepAndTake({ way: 'go', state });
    return this.changesSince(before, mode);
  }

  /** Undefined when there is no step to take. */
  step(way: 'undo' | 'redo'): PlainMessage | undefined {
    // Read first, because taking the step replaces the current state that the answer is compared
    // with.
    const before = this.state;
    return this.keepAndTake({ way }) ? this.changesSince(before, way) : undefined;
  }

  private keepAndTake(step: Step<Assembly>): boolean {
    this.memory.keep(step);
    return this.history.take(step);
  }

  /** The part that an instance shows. Without an instance it is the assembly's own content. */
  twice(instance = ''): Twice {
    // An empty or unknown id finds no instance, so the proto becomes '' and the own state is used.
    // An instance that has no proto ends the same way.
    const { own, definitions, instances } = this.state;
    const { proto = '' } = instances.find(({ id }) => id === instance) ?? {};
    return this.contents.twice(proto, definitions.get(proto)?.part ?? own);
  }

  /**
   * The model names one surface for both ends of a mate; here each end becomes the id of a face in
   * its instance's part. All mates of the model share the key 'mate' that `featuresOf` gives their
   * feature, and the index tells them apart.
   */
  private mated({ moving, reference, surface, ...mate }: FirstMate, index: number): Mate {
    const first = (instance: string): [string, number] => {
      const { proto } = this.state.instances.find(({ id }) => id === instance) ?? {};
      const faces = [...this.elementsOf(proto).values()].filter(
        ({ T, G }) => T === EntityKind.FACE && G === surface,
      );
      // The first face on the surface is taken, and 0 stands for none found.
      return [instance, faces[0]?.ID ?? 0];
    };
    return { ...mate, feature: 'mate', index, moving: first(moving), reference: first(reference) };
  }

  private elementsOf(proto = ''): ReadonlyMap<number, Plain<'ElementData'>> {
    // No proto, or one without a definition, gives an empty map, so `mated` needs no check of its
    // own.
    const definition = this.state.definitions.get(proto);
    return definition ? this.contents.part(proto, definition.part).elements : new Map();
  }

  /**
   * Call it only after the history has moved, as it takes the current state for the new one.
   */
  private changesSince(before: Assembly, mode: string): PlainMessage {
    return { ...this.frame(mode), Data: assemblyChanges(before, this.state, this.contents) };
  }

  private frame(Mode: string): PlainMessage {
    return { EntityType: EntityKind.ASSEMBLY, Mode, Status: 0, ...this.history.steps };
  }
}

/** Each instance at the top came with a feature of its own. */
const featuresOf = ({ instances, mates }: AssemblyModel) => [
  ...instances
    .filter(({ parent }) => parent === undefined)
    .map(({ id, name }) => ({ key: insertion(id), type: 'Insert', name: `插入 ${name}` })),
  ...(mates.length > 0 ? [{ key: 'mate', type: 'Mate', name: '配合1' }] : []),
];
