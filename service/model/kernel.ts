// The modelling kernel of the local service: it opens documents and carries out command lists.
import { AssemblyDocument } from './AssemblyDocument.ts';
import { runOnAssembly } from './assemblyCommands.ts';
import type { KernelCommand } from './command.ts';
import { runOnPart } from './commands.ts';
import { PartDocument } from './PartDocument.ts';
import type { PlainMessage } from './records.ts';
import { assemblies, parts } from './samples/index.ts';
import { type DataMode, writeMessage } from './writer.ts';

export type { KernelCommand } from './command.ts';

type Opened = { load(): PlainMessage; run(list: readonly KernelCommand[]): PlainMessage };

function open(name: string): Opened {
  const assembly = assemblies[name];
  if (assembly) {
    const document = new AssemblyDocument(assembly);
    return { load: () => document.load(), run: list => runOnAssembly(document, list) };
  }
  const part = new PartDocument(parts[name] ?? parts.flange);
  return { load: () => part.load(), run: list => runOnPart(part, list) };
}

export class Kernel {
  private readonly documents = new Map<string, Opened>();

  /** What a client gets that opens the document. Its sample is the one that its id names, unless told otherwise. */
  loadMessage(documentId: string, dataMode: DataMode, sample = documentId): Uint8Array {
    return writeMessage(this.opened(documentId, sample).load(), dataMode);
  }

  /** Carries out a list and answers it as a whole. */
  runCommands(documentId: string, list: readonly KernelCommand[], dataMode: DataMode): Uint8Array {
    return writeMessage(this.opened(documentId).run(list), dataMode);
  }

  private opened(documentId: string, sample = documentId): Opened {
    const known = this.documents.get(documentId) ?? open(sample);
    this.documents.set(documentId, known);
    return known;
  }
}
