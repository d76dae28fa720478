// What the kernel would do, shown while the user is still choosing.
import { newestOnly } from '../../../common/newestOnly.ts';
import type { Message } from '../../../modeldata/reader/ModelDataReader.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { dropSketchPreview, newestNext, previewSketch } from './sketchSteps.ts';

interface Question {
  commands: readonly KernelCommand[];
  isWanted(): boolean;
  shown?(): void;
}

interface Listener {
  /** The preview is there. Its reply also tells where a handle for it stands. */
  previewed?(reply: Message): void;
  /** The kernel can't do what it was asked last, and the user has read why. */
  refused?(): void;
}

/** Ends with the running command. */
export class KernelPreview {
  private readonly listener: Listener;
  private readonly begin = newestOnly();
  /** A reply to what was asked before the preview was dropped isn't shown. */
  private isWanted = this.begin();
  private asked?: Question;

  constructor(listener: Listener = {}) {
    this.listener = listener;
    runningCommand.whileRunning(() => this.drop());
  }

  /** While the kernel thinks, only the newest question waits. */
  ask(commands: readonly KernelCommand[], shown?: () => void): void {
    this.asked = { commands, isWanted: this.isWanted, shown };
    this.next(this.asked);
  }

  drop(): void {
    this.hold();
    dropSketchPreview();
  }

  /** What is shown stays until it is dropped, and no late answer follows it. */
  hold(): void {
    this.isWanted = this.begin();
  }

  private readonly next = newestNext(async (question: Question) => {
    const { commands, isWanted, shown } = question;
    if (!isWanted()) return;
    const reply = await previewSketch(commands, isWanted);
    if (reply) {
      shown?.();
      this.listener.previewed?.(reply);
    } else if (isWanted() && this.asked === question) {
      if (this.listener.refused) this.listener.refused();
      else dropSketchPreview();
    }
  });
}
