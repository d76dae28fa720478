// What the kernel would do, shown while the user is still choosing.
import { newestOnly } from '../../../common/watch.ts';
import type { Message } from '../../../modeldata/reader/ModelDataReader.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { changeSketch, dropSketchPreview, newestNext, previewSketch } from './sketchSteps.ts';

/** The reply also tells where a handle for the preview stands. `isLast`: nothing was asked since. */
type Shown = (reply: Message, isLast: boolean) => void;

interface PreviewRequest {
  commands: readonly KernelCommand[];
  isWanted(): boolean;
  shown?: Shown;
}

/** Ends with the running command. */
export class KernelPreview {
  /** The kernel can't do what it was asked last, and the user has read why. */
  private readonly refused: () => void;
  private readonly begin = newestOnly();
  /** A reply to what was asked before the preview was dropped isn't shown. */
  private isWanted = this.begin();
  private asked?: PreviewRequest;
  /** The number of changes that the kernel is making now. */
  private making = 0;

  constructor(refused = dropSketchPreview) {
    this.refused = refused;
    runningCommand.whileRunning(() => this.drop());
  }

  /** While the kernel thinks, only the newest request waits. */
  ask(commands: readonly KernelCommand[], shown?: Shown): void {
    this.asked = { commands, isWanted: this.isWanted, shown };
    this.next(this.asked);
  }

  /** Takes the preview away, unless the kernel is making just that. */
  drop(): void {
    this.forget();
    if (this.making === 0) dropSketchPreview();
  }

  /** Makes what was shown. The preview stays until the result is there. Gives nothing when the kernel has refused. */
  async make(commands: readonly KernelCommand[]): Promise<readonly ElementId[] | undefined> {
    this.forget();
    this.making += 1;
    const shown = sketchManager.previewElementList;
    const created = await changeSketch(commands);
    this.making -= 1;
    // The user may look at another preview by now.
    if (sketchManager.previewElementList === shown) dropSketchPreview();
    return created;
  }

  private forget(): void {
    this.isWanted = this.begin();
    this.asked = undefined;
  }

  private readonly next = newestNext(async (request: PreviewRequest) => {
    const { commands, isWanted, shown } = request;
    if (!isWanted()) return;
    const reply = await previewSketch(commands, isWanted);
    const isLast = this.asked === request;
    if (reply) shown?.(reply, isLast);
    else if (isWanted() && isLast) this.refused();
  });
}
