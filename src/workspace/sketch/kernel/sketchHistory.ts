// What undo takes back in a sketch, and redo makes again. Each deed of the user is one step of the kernel.
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import type { Way } from '../../commands/changeHistory.ts';
import { tellStep } from '../../commands/tellStep.ts';
import { KernelCommands } from '../../session/hub/KernelCommand.ts';
import { kernel } from '../../session/hub/kernel.ts';
import type { Change, Deed } from './Change.ts';

export interface Undone {
  /** The number of the deed. Missing where the user hadn't done anything in this sketch. */
  number: number | undefined;
  /** How many deeds there were by then. */
  since: number;
  /** It was drawn, and taken back before the kernel knew of it. */
  unsent: Change | undefined;
}

class SketchHistory {
  /** How many deeds there were. Each has its place among them as its number. */
  count = 0;
  /** The numbers of the deeds that stand. */
  private done: number[] = [];
  /** What was taken back, the last one at the end. */
  private undone: Undone[] = [];
  /** The number of the newest deed that the kernel has made. What was taken back before it doesn't come again. */
  private newestMade = 0;

  /** The number of the deed that an undo would take back. */
  get newest(): number {
    return this.done.at(-1) ?? 0;
  }

  /** The kernel has opened a sketch, in which it begins to count anew. */
  begin(): void {
    this.done = [];
    this.undone = [];
  }

  /** The document closes. */
  close(): void {
    this.undone = [];
  }

  /** The user has asked for a change. The first one begins the deed. */
  add(deed: Deed): void {
    if (deed.number) return;
    this.count += 1;
    deed.number = this.count;
    this.done.push(this.count);
  }

  /** The kernel has answered a change, and shows by its steps whether anything is left of the deed. */
  settle({ deed: { number, before = 0 } }: Change): void {
    if (kernel.undoSteps > before) this.newestMade = Math.max(this.newestMade, number);
    else this.done = this.done.filter(other => other !== number);
  }

  /** The user takes back the newest deed. */
  takeBack(unsent?: Change): void {
    this.undone.push({ number: this.done.pop(), since: this.count, unsent });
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
  restore({ number }: Undone): void {
    if (number) this.done.push(number);
  }
}

export const sketchHistory = new SketchHistory();

/** In a sketch, all that was done before has to be answered. */
export async function goStep(way: Way): Promise<void> {
  const Commands = KernelCommands[way]();
  const answer = await kernel.ask('history', Commands);
  const { outcome, reply, isShared } = answer;
  if (outcome !== 'accepted') return;
  tellStep(way, answer);
  if (isShared && !isInSketch(reply))
    kernel.record({ OperationType: way === 'undo' ? 'Undo' : 'Redo', OperationTarget: '', Commands });
}

/** The step led into a sketch, or changed one: leaving that sketch will be the recorded change. */
function isInSketch(reply: Message): boolean {
  const [first] =
    ModelDataReader.getFeatureDatasObjArray(ModelDataReader.getData<'IncrementalData'>(reply)) ?? [];
  if (!first || ModelDataReader.getType(first) !== 'Sketch') return false;
  const change = ModelDataReader.getOpt(first);
  return Boolean(change) && change !== 'Add' && change !== 'Delete';
}
