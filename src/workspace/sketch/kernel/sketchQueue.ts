// Whatever changes the sketch waits in this queue: what the user draws, cuts, drags and types, undo and redo, and the way
// out. It enters when his finger lifts, and is worked out when all before it is answered. So a sketch comes out the same,
// however fast it is drawn.
import { pause } from '../../../common/pause.ts';
import type { Way } from '../../commands/changeHistory.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { unanswered } from '../../session/unanswered.ts';
import { Change, type ChangeOptions, type Created, type Deed, showDrafts } from './Change.ts';
import { goThrough, sketchHistory, type Undone } from './sketchHistory.ts';

interface Entry {
  run(): Promise<unknown>;
  /** It goes through the steps that the kernel has made. */
  way?: Way;
  /** What it takes back. */
  undone?: Deed | undefined;
}

class SketchQueue {
  /** What is being worked out. */
  private current: Entry | undefined;
  private waiting: Entry[] = [];
  private work: Promise<void> | undefined;

  change(commands: ConstructorParameters<typeof Change>[0], options?: ChangeOptions): Change {
    const change = new Change(commands, options);
    sketchHistory.add(change.deed);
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
  undo(): void {
    const last = this.waiting.at(-1);
    if (last instanceof Change && last.drafts.length > 0) {
      sketchHistory.takeBackUnsent(last);
      this.waiting.pop();
      last.hide();
      this.show();
    } else {
      const { deed } = sketchHistory.takeBack();
      this.enter({ run: () => goThrough('undo', deed), way: 'undo', undone: deed });
    }
  }

  redo(): void {
    const last = sketchHistory.takeUndone();
    // Whatever the user has asked for since may be refused. So this is decided when that has its answer.
    if (!last || !sketchHistory.isFresh(last)) {
      this.enter({ run: () => this.redoUnlessLost(last), way: 'redo' });
      return;
    }
    const again = this.restore(last);
    // The kernel doesn't know of the undo yet.
    if (last.kind === 'sent' && this.waiting.at(-1)?.way === 'undo') this.waiting.pop();
    else this.add(again);
  }

  private async redoUnlessLost(last?: Undone): Promise<void> {
    if (!last || sketchHistory.isLost(last)) return goThrough('redo');
    const again = this.restore(last);
    this.current = again;
    this.show();
    await again.run();
    if (again instanceof Change) sketchHistory.settle(again);
  }

  /** Gives what makes it again. */
  private restore(undone: Undone): Entry {
    sketchHistory.restore(undone);
    if (undone.kind === 'unsent' && undone.change.isOpen) return undone.change;
    return { run: () => goThrough('redo', undone.deed), way: 'redo' };
  }

  private get all(): readonly Entry[] {
    return this.current ? [this.current, ...this.waiting] : this.waiting;
  }

  /** More will follow what is being worked out. */
  get isWaiting(): boolean {
    return this.waiting.length > 0;
  }

  /** What still shows although the user has deleted it, or taken back what he had drawn. */
  get leaving(): readonly Element[] {
    const ids = this.all.flatMap(entry => {
      if (entry instanceof Change) return sketchHistory.stands(entry.deed) ? entry.deletes : [];
      return entry.undone && !sketchHistory.stands(entry.undone) ? entry.undone.draws : [];
    });
    return ids.flatMap(id => sketchManager.getElementById(id) ?? []);
  }

  /** The redo will be worked out as soon as this is answered. */
  get isRedoNext(): boolean {
    return this.waiting[0]?.way === 'redo';
  }

  /** The document closes: whatever still waits is sent at once, though the kernel may refuse some of it. */
  close(): void {
    this.current = undefined;
    for (const entry of this.waiting.splice(0)) entry.run();
    sketchHistory.close();
  }

  private add(entry: Entry): void {
    this.enter(entry);
    this.show();
  }

  private enter(entry: Entry): void {
    this.waiting.push(entry);
    this.work ??= unanswered.add(this.runAll());
  }

  private async runAll(): Promise<void> {
    for (let entry = this.next(); entry; entry = this.next()) {
      await entry.run().catch(error => console.error('what waits in the queue of a sketch fails', error));
      if (entry instanceof Change) sketchHistory.settle(entry);
      this.show();
      // Whoever has waited for it goes on before the next one is worked out.
      await pause(0);
    }
    this.work = undefined;
  }

  private next(): Entry | undefined {
    this.current = this.waiting.shift();
    return this.current;
  }

  /** What waits comes last among the elements, and shows again after a way out of the sketch and back. */
  private show(): void {
    for (const entry of this.all) if (entry instanceof Change) entry.show();
    showDrafts();
  }
}

export const sketchQueue = new SketchQueue();

/** Changes the open sketch when all before it is answered. Gives the elements that came. */
export const changeSketch = (...change: Parameters<SketchQueue['change']>): Promise<Created> =>
  sketchQueue.change(...change).made;
