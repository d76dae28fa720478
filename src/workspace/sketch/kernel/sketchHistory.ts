// What undo takes back in a sketch, and redo makes again: what the user has done as one.
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import type { Way } from '../../commands/changeHistory.ts';
import { tellStep } from '../../commands/tellStep.ts';
import { KernelCommands } from '../../session/hub/KernelCommand.ts';
import { kernel } from '../../session/hub/kernel.ts';
import type { Change, Deed } from './Change.ts';

type TakenBack =
  /** It was drawn, and the kernel doesn't know of it yet. */
  | { kind: 'unsent'; deed: Deed; change: Change }
  | { kind: 'sent'; deed: Deed }
  /** The user hadn't done anything in this sketch. The kernel goes back to what was before, if there was anything. */
  | { kind: 'earlier'; deed?: undefined };

/** `since`: how many deeds there were by then. */
export type Undone = TakenBack & { since: number };

class SketchHistory {
  /** How many deeds there were. Each has its place among them as its number. */
  count = 0;
  /** The deeds that stand, and those of which nothing is left. */
  private done: Deed[] = [];
  /** What was taken back, the last one at the end. */
  private undone: Undone[] = [];
  /** The number of the newest deed that the kernel has made. What was taken back before it doesn't come again. */
  private newestMade = 0;

  /** The number of the deed that an undo would take back. */
  get newest(): number {
    return this.last?.number ?? 0;
  }

  private get last(): Deed | undefined {
    return this.done.findLast(({ leavesNothing }) => !leavesNothing);
  }

  /** The kernel has opened a sketch, in which it begins to count anew. */
  begin(): void {
    this.done = [];
    this.undone = [];
  }

  /** The sketch is finished or the document closes, and no redo leads to what was taken back before. */
  close(): void {
    this.undone = [];
  }

  /** The user has asked for a change. The first one begins the deed. */
  add(deed: Deed): void {
    if (deed.number) return;
    this.count += 1;
    deed.number = this.count;
    this.done.push(deed);
  }

  /** The kernel has answered a change. */
  settle({ deed: { leavesNothing, number } }: Change): void {
    if (!leavesNothing) this.newestMade = Math.max(this.newestMade, number);
  }

  /** The user hasn't taken it back. */
  stands(deed: Deed): boolean {
    return this.done.includes(deed);
  }

  /** The user takes back what the kernel doesn't know of yet. */
  takeBackUnsent(change: Change): void {
    this.note({ kind: 'unsent', deed: change.deed, change });
  }

  /** The user takes back the newest deed. */
  takeBack(): Undone {
    const { last: deed } = this;
    return this.note(deed ? { kind: 'sent', deed } : { kind: 'earlier' });
  }

  private note(back: TakenBack): Undone {
    const undone = { ...back, since: this.count };
    this.done = this.done.filter(deed => deed !== back.deed);
    this.undone.push(undone);
    return undone;
  }

  /** What a redo would make again. It is no longer among what was taken back. */
  takeUndone(): Undone | undefined {
    return this.undone.pop();
  }

  /** Whether the user has asked for nothing since. */
  isFresh({ since }: Undone): boolean {
    return since === this.count;
  }

  /** Whether the kernel has made something else since. */
  isLost({ since }: Undone): boolean {
    return since < this.newestMade;
  }

  /** It stands again. */
  restore({ deed }: Undone): void {
    if (deed) this.done.push(deed);
  }
}

export const sketchHistory = new SketchHistory();

/**
 * Goes a step back or forth, and on to the end of the deed where the kernel has made several steps of it. All that was done
 * before has to be answered.
 */
export async function goThrough(
  way: Way,
  { before = 0, after = 0, leavesNothing, outcome }: Partial<Deed> = {},
): Promise<void> {
  // The user has pressed before he could read of the refusal, and meant what is refused, not the deed before it.
  if (leavesNothing && outcome === 'refused') return;
  const isAtDeed = kernel.undoSteps === (way === 'undo' ? after : before);
  const isMidway = () => isAtDeed && before < kernel.undoSteps && kernel.undoSteps < after;
  while ((await goStep(way)) && isMidway());
}

/** Tells whether it has led to a state of a sketch. */
export async function goStep(way: Way): Promise<boolean> {
  const Commands = KernelCommands[way]();
  const answer = await kernel.ask('history', Commands);
  const { outcome, reply, isShared } = answer;
  if (outcome !== 'accepted') return false;
  tellStep(way, answer);
  if (isShared && !isInSketch(reply))
    kernel.record({ OperationType: way === 'undo' ? 'Undo' : 'Redo', OperationTarget: '', Commands });
  return ModelDataReader.getSketchWorkState(reply) === true;
}

/** The step led into a sketch, or changed one: leaving that sketch will be the recorded change. */
function isInSketch(reply: Message): boolean {
  const [first] =
    ModelDataReader.getFeatureDatasObjArray(ModelDataReader.getData<'IncrementalData'>(reply)) ?? [];
  if (!first || ModelDataReader.getType(first) !== 'Sketch') return false;
  const change = ModelDataReader.getOpt(first);
  return Boolean(change) && change !== 'Add' && change !== 'Delete';
}
