// The modelling kernel of the local service: it opens documents and carries out command lists.
import { AssemblyDocument } from './assembly/AssemblyDocument.ts';
import { runOnAssembly } from './assembly/commands.ts';
import type { Assembly } from './assembly/state.ts';
import type { KernelCommand } from './commands/command.ts';
import { queries } from './commands/queries.ts';
import { type Memories, type Memory, noMemories } from './history/memory.ts';
import type { PlainMessage } from './messages/records.ts';
import { runOnPart } from './part/commands.ts';
import type { AssemblyModel, PartModel } from './part/models.ts';
import { PartDocument } from './part/PartDocument.ts';
import { assemblies, parts } from './samples/index.ts';
import type { State } from './state/state.ts';

export type { KernelCommand } from './commands/command.ts';

/** A part or an assembly: what a client gets that opens it, and the answer to a list of commands. */
type Opened = {
  load(user?: string): PlainMessage;
  /** For whoever only reads the document. It has also what others hear of when somebody closes his sketch. */
  readonly whole: PlainMessage;
  run(list: readonly KernelCommand[], user: string): PlainMessage;
  /** What another user is told of the answer. */
  told(answer: PlainMessage, user: string): PlainMessage | undefined;
};

/** Finds what isn't among the samples: models that were imported. */
type Find = (name: string) => PartModel | AssemblyModel | undefined;

export const exitSketch: KernelCommand = { Type: 'exitSketch', Hid: 0, Config: null, FeatureUUID: '' };

/** Questions change nothing. Parts and assemblies know the same ones. */
export const isQuestion = ({ Type }: KernelCommand): boolean => Object.hasOwn(queries, Type);

/** The first who opens a document with lost steps reads of it. */
function telling(load: Opened['load'], { hasLost }: Pick<Memory<never>, 'hasLost'>): Opened['load'] {
  let notice: PlainMessage = hasLost
    ? { Error: { Code: '1', Description: '文档数据已损坏，部分修改已丢失' } }
    : {};
  return user => {
    const message = { ...load(user), ...notice };
    notice = {};
    return message;
  };
}

function open(name: string, find: Find, remember: <State>() => Memory<State>): Opened {
  // A document that holds no model is a new part.
  const model = assemblies[name] ?? parts[name] ?? find(name) ?? { features: [], build: () => {} };
  if ('protos' in model) {
    const memory = remember<Assembly>();
    const document = new AssemblyDocument(model, memory);
    return {
      load: telling(() => document.load(), memory),
      get whole() {
        return document.load();
      },
      run: list => runOnAssembly(document, list),
      told: answer => answer,
    };
  }
  const memory = remember<State>();
  const part = new PartDocument(model, memory);
  // Whoever sketched when the service ended finds his sketch closed, as after any broken connection.
  for (const user of part.history.sketchers) runOnPart(part, [exitSketch], user);
  return {
    load: telling(user => part.load(user), memory),
    get whole() {
      return part.whole;
    },
    run: (list, user) => runOnPart(part, list, user),
    told: (answer, user) => part.told(answer, user),
  };
}

export class Kernel {
  private readonly documents = new Map<string, Opened>();
  private readonly find: Find;
  private readonly memories: Memories;

  constructor(find: Find = () => undefined, memories = noMemories) {
    this.find = find;
    this.memories = memories;
  }

  /** A document holds the model that its id names, unless told otherwise when it is first opened. */
  document(documentId: string, model = documentId): Opened {
    const known =
      this.documents.get(documentId) ?? open(model, this.find, () => this.memories.of(documentId));
    this.documents.set(documentId, known);
    return known;
  }

  /** Whoever asks for it next finds it as it was kept. */
  close(documentId: string): void {
    this.documents.delete(documentId);
  }
}
