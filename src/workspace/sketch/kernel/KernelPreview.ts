// What the kernel would do, shown while the user is still choosing.
import { watch } from '../../../common/watch.ts';
import type { Message } from '../../../modeldata/reader/ModelDataReader.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { scene } from '../../scene/currentScene.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { kernel } from '../../session/hub/kernel.ts';
import type { Created, Sequel } from './Change.ts';
import { changeSketch, sketchQueue } from './sketchQueue.ts';

type Commands = () => readonly KernelCommand[];

/** The reply also tells where a handle for the preview stands. `isLast`: nothing was asked since. */
type Shown = (reply: Message, isLast: boolean) => void;

/** Ends with the running command. */
export class KernelPreview {
  /** The kernel can't do what it was asked last, and the user has read why. */
  private readonly onRefused: () => void;
  /** The number of questions so far. */
  private asked = 0;
  /** How many of them were asked before the preview was dropped. Replies to those aren't shown. */
  private forgotten = 0;
  /** The number of changes that the kernel is making now. */
  private making = 0;

  constructor(onRefused = dropSketchPreview) {
    this.onRefused = onRefused;
    runningCommand.whileRunning(() => this.drop());
  }

  /** Shows what these would do once all that the user has done before is made. */
  async ask(commands: Commands, shown?: Shown): Promise<void> {
    this.asked += 1;
    const number = this.asked;
    const isWanted = () => number > this.forgotten;
    const isLast = () => number === this.asked;
    await sketchQueue.done();
    const question = isWanted() && isLast() ? commands() : [];
    if (question.length === 0) return;
    const isOpen = watch(() => sketchManager.sketchId);
    const { outcome, reply } = await kernel.ask('preview', question, () => isOpen() && isWanted());
    if (!isWanted()) return;
    if (outcome === 'accepted') shown?.(reply, isLast());
    else if (outcome !== 'dropped' && isLast()) this.onRefused();
  }

  /** Takes the preview away, unless the kernel is making just that. */
  drop(): void {
    this.forget();
    if (this.making === 0) dropSketchPreview();
  }

  /** Makes what was shown. The preview stays until the result is there. Gives nothing when the kernel has refused. */
  async make(commands: Commands, sequel?: Sequel): Promise<Created> {
    this.forget();
    this.making += 1;
    const shown = sketchManager.previewElementList;
    const deletes = commands().flatMap(({ Type, parameters }) =>
      Type === 'delElements' ? (parameters.ElementIds as ElementId[]) : [],
    );
    const created = await changeSketch(commands, { sequel, deletes });
    this.making -= 1;
    // The user may look at another preview by now.
    if (sketchManager.previewElementList === shown) dropSketchPreview();
    return created;
  }

  private forget(): void {
    this.forgotten = this.asked;
  }
}

function dropSketchPreview(): void {
  if (sketchManager.previewElementList.length === 0) return;
  sketchManager.removePreview();
  scene?.render();
}
