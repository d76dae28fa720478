// Whatever changes the sketch waits in this line: what the user draws, cuts, drags and types, undo and redo, and the way
// out. It enters when his finger lifts, and is worked out when all before it is answered. So a sketch comes out the same,
// however fast it is drawn.
import { pause } from '../../../common/pause.ts';
import { goStep, type Way } from '../../commands/changeHistory.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { kernel } from '../../session/hub/kernel.ts';
import { unanswered } from '../../session/unanswered.ts';
import { Change, type ChangeOptions, type Created, type Deed, showDrafts } from './Change.ts';

interface Entry {
  run(): Promise<unknown>;
}

class SketchLine {
  /** The first one is being worked out. */
  private entries: Entry[] = [];
  private work: Promise<void> | undefined;
  /** What was taken back, the last one at the end: a change that the kernel has never known, or a step of the kernel. */
  private undone: (Change | 'kernel')[] = [];
  /** Undo and redo don't stop where the kernel has taken so many steps in this sketch: they lie within a single deed. */
  private readonly within = new Set<number>();
  private sketchId = sketchManager.sketchId;
  /** How many changes the user has made and not taken back. */
  changes = 0;
  private deed: Deed | undefined;

  change(commands: ConstructorParameters<typeof Change>[0], options?: ChangeOptions): Change {
    const change = new Change(commands, options);
    this.undone = [];
    if (change.deed !== this.deed) this.changes += 1;
    this.deed = change.deed;
    this.add(change);
    return change;
  }

  /** Does something else when all before it is answered. */
  inTurn(run: () => Promise<void>): Promise<void> {
    return new Promise(resolve => this.enter({ run: () => run().finally(resolve) }));
  }

  /** Settles once nothing waits any more. */
  async done(): Promise<void> {
    while (this.work) await this.work;
  }

  /** Takes back the last change. What is drawn but not known to the kernel just goes. */
  async undo(): Promise<void> {
    this.changes -= 1;
    const last = this.entries.length > 1 && this.entries.at(-1);
    if (!(last instanceof Change) || last.drafts.length === 0) {
      this.undone.push('kernel');
      return this.inTurn(() => this.go('undo'));
    }
    this.undone.push(last);
    this.entries.pop();
    last.hide();
    this.show();
  }

  async redo(): Promise<void> {
    this.changes += 1;
    const last = this.undone.pop();
    if (last instanceof Change && last.isOpen) this.add(last);
    else return this.inTurn(() => this.go('redo'));
  }

  /** The kernel has opened a sketch, in which it begins to count anew. */
  begin(): void {
    this.undone = [];
    this.within.clear();
  }

  /** The document closes: whatever still waits is sent at once, though the kernel may refuse some of it. */
  close(): void {
    for (const entry of this.entries.splice(0).slice(1)) entry.run();
    this.undone = [];
  }

  private add(change: Change): void {
    this.enter(change);
    this.show();
  }

  private enter(entry: Entry): void {
    this.entries.push(entry);
    this.work ??= unanswered.add(this.runAll());
  }

  private async runAll(): Promise<void> {
    for (let [entry] = this.entries; entry; [entry] = this.entries) {
      await entry.run();
      if (entry instanceof Change) this.join(entry);
      this.show();
      // Whoever has waited for it goes on before the next one is worked out.
      await pause(0);
      if (this.entries[0] === entry) this.entries.shift();
    }
    this.work = undefined;
  }

  private async go(way: Way): Promise<void> {
    const isWithin = () => sketchManager.sketchId === this.sketchId && this.within.has(kernel.undoSteps);
    let isMade = await goStep(way);
    if (!isMade) this.changes += way === 'undo' ? 1 : -1;
    while (isMade && isWithin()) isMade = await goStep(way);
  }

  private join({ deed, isIdle }: Change): void {
    if (isIdle) this.changes -= 1;
    const { before = 0 } = deed;
    this.sketchId = sketchManager.sketchId;
    for (const steps of this.within) if (steps > before) this.within.delete(steps);
    // Where nothing is left of a change, undo passes over it to the one before.
    for (let steps = isIdle ? before : before + 1; steps < kernel.undoSteps; steps += 1)
      this.within.add(steps);
  }

  /** What waits comes last among the elements, and shows again after a way out of the sketch and back. */
  private show(): void {
    for (const entry of this.entries) if (entry instanceof Change) entry.show();
    showDrafts();
  }
}

export const sketchLine = new SketchLine();

/** Changes the open sketch when all before it is answered. Gives the elements that came. */
export const changeSketch = (...change: Parameters<SketchLine['change']>): Promise<Created> =>
  sketchLine.change(...change).made;
