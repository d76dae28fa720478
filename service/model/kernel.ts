// The modelling kernel of the local service: it holds parts, opens them and carries out command lists.
import { Refusal, type Run } from './command.ts';
import { commands } from './commands.ts';
import { PartDocument } from './PartDocument.ts';
import type { PlainMessage } from './records.ts';
import { type SampleName, samples } from './samples/index.ts';
import { type DataMode, writeMessage } from './writer.ts';

export type KernelCommand = { Type: string; Hid: number; Config: string | null; FeatureUUID: string };

export class Kernel {
  private readonly documents = new Map<string, PartDocument>();

  /** Documents hold the sample whose name their id has; any other id holds the flange. */
  document(documentId: string, sample = documentId): PartDocument {
    const known = this.documents.get(documentId);
    if (known) return known;
    const made = new PartDocument(samples[sample as SampleName] ?? samples.flange);
    this.documents.set(documentId, made);
    return made;
  }

  loadMessage(documentId: string, dataMode: DataMode): Uint8Array {
    return writeMessage(this.document(documentId).load(), dataMode);
  }

  /** Carries out a list and answers it as a whole, with what its last command has to say. */
  runCommands(documentId: string, list: readonly KernelCommand[], dataMode: DataMode): Uint8Array {
    return writeMessage(this.run(documentId, list), dataMode);
  }

  run(documentId: string, list: readonly KernelCommand[]): PlainMessage {
    const document = this.document(documentId);
    const run: Run = { document, name: '', state: document.state, mode: 'attribute' };
    try {
      for (const { Type, Hid, Config } of list) {
        const command = commands[Type];
        if (!command) throw new Refusal(`未知命令 ${Type}`);
        run.name = Type;
        command(run, { Hid, ...(Config ? JSON.parse(Config) : {}) });
      }
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      return { EntityType: 1, Status: 1, Error: { Code: '1', Description: error.message } };
    }
    if (run.answer && run.state === document.state) return run.answer;
    const change = document.change(run.state, run.mode, run.wholeSketch);
    return run.answer ?? change;
  }
}
