// Whatever changes the sketch waits in this line: what the user draws, cuts, drags and types, undo and redo, and the way
// out. It enters when his finger lifts, and is worked out when all before it is answered. So a sketch comes out the same,
// however fast it is drawn.
import { pause } from '../../../common/pause.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { goStep, type Way } from '../../commands/changeHistory.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { kernel } from '../../session/hub/kernel.ts';
import { unanswered } from '../../session/unanswered.ts';
import { Change, type ChangeOptions, type Created, showDrafts } from './Change.ts';

interface Entry {
  run(): Promise<unknown>;
  /** It goes through the steps that the kernel has made. */
  way?: Way;
}

interface Undone {
  number: number | undefined;
  /** A change that the kernel has never known, or a step of the kernel. */
  by: Change | Entry;
  /** How many deeds there were by then. */
  since: number;
}

class SketchQueue {
  /** The first one is being worked out. */
  private entries: Entry[] = [];
  private work: Promise<void> | undefined;
  /** How many deeds there were, and the numbers of those that stand. */
  count = 0;
  private standing: number[] = [];
  /** What was taken back, the last one at the end. */
  private undone: Undone[] = [];
  /** The number of the newest deed that the kernel has made. What was taken back before it doesn't come again. */
  private newestMade = 0;
  /** Undo and redo don't stop where the kernel has taken so many steps in this sketch: they lie within a single deed. */
  private readonly within = new Set<number>();
  private sketchId = sketchManager.sketchId;

  change(commands: ConstructorParameters<typeof Change>[0], options?: ChangeOptions): Change {
    const change = new Change(commands, options);
    if (change.deed.number === undefined) {
      this.count += 1;
      change.deed.number = this.count;
      this.standing.push(this.count);
    }
    this.add(change);
    return change;
  }

  /** The number of the deed that an undo would take back. */
  get newest(): number {
    return this.standing.at(-1) ?? 0;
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
  undo(): void {
    const [number, since] = [this.standing.pop(), this.count];
    const last = this.lastWaiting;
    if (last instanceof Change && last.drafts.length > 0) {
      this.undone.push({ number, by: last, since });
      this.entries.pop();
      last.hide();
      this.show();
    } else {
      const step: Entry = { run: () => this.go('undo'), way: 'undo' };
      this.undone.push({ number, by: step, since });
      this.enter(step);
    }
  }

  redo(): void {
    const last = this.undone.pop();
    // Whatever the user has asked for since may be refused. So this is decided when that has its answer.
    if (!last || last.since < this.count) {
      this.enter({ run: () => this.redoUnlessLost(last), way: 'redo' });
      return;
    }
    const { number, by } = last;
    if (number) this.standing.push(number);
    if (by instanceof Change && by.isOpen) this.add(by);
    // The kernel doesn't know of the undo yet. Where the user hadn't changed anything, there may be nothing to undo either.
    else if (number && by === this.lastWaiting) this.entries.pop();
    else this.enter({ run: () => this.go('redo'), way: 'redo' });
  }

  private async redoUnlessLost(last?: Undone): Promise<void> {
    const { number, by, since = 0 } = last ?? {};
    const isLost = since < this.newestMade;
    if (number && !isLost) this.standing.push(number);
    if (isLost || !(by instanceof Change && by.isOpen)) return this.go('redo');
    by.show();
    showDrafts();
    await by.run();
    this.join(by);
  }

  /** More will follow what is being worked out. */
  get isWaiting(): boolean {
    return this.entries.length > 1;
  }

  /** The redo will be worked out as soon as this is answered. */
  get isRedoNext(): boolean {
    return this.entries[1]?.way === 'redo';
  }

  /** Undefined if the kernel knows of all. */
  private get lastWaiting(): Entry | undefined {
    return this.entries.length > 1 ? this.entries.at(-1) : undefined;
  }

  /** The kernel has opened a sketch, in which it begins to count anew. */
  begin(): void {
    this.standing = [];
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
      await entry.run().catch(error => console.error('what stands in the line of a sketch fails', error));
      if (entry instanceof Change) this.join(entry);
      this.show();
      // Whoever has waited for it goes on before the next one is worked out.
      await pause(0);
      if (this.entries[0] === entry) this.entries.shift();
    }
    this.work = undefined;
  }

  /** To be called when its turn has come. */
  async go(way: Way): Promise<void> {
    const isWithin = (reply: Message | undefined) =>
      ModelDataReader.getSketchWorkState(reply) &&
      sketchManager.sketchId === this.sketchId &&
      this.within.has(kernel.undoSteps);
    while (isWithin(await goStep(way)));
  }

  private join({ deed, isIdle }: Change): void {
    // The last move of a drag may have changed nothing any more.
    deed.lasts ||= !isIdle;
    const { before = 0, number = 0, lasts } = deed;
    if (kernel.undoSteps > before) this.newestMade = Math.max(this.newestMade, number);
    if (!lasts) this.standing = this.standing.filter(other => other !== number);
    this.sketchId = sketchManager.sketchId;
    for (const steps of this.within) if (steps > before) this.within.delete(steps);
    // Where nothing is left of a change, undo passes over it to the one before.
    for (let steps = lasts ? before + 1 : before; steps < kernel.undoSteps; steps += 1)
      this.within.add(steps);
  }

  /** What waits comes last among the elements, and shows again after a way out of the sketch and back. */
  private show(): void {
    for (const entry of this.entries) if (entry instanceof Change) entry.show();
    showDrafts();
  }
}

export const sketchQueue = new SketchQueue();

/** Changes the open sketch when all before it is answered. Gives the elements that came. */
export const changeSketch = (...change: Parameters<SketchQueue['change']>): Promise<Created> =>
  sketchQueue.change(...change).made;
