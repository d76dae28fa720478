import { type Message, ModelDataReader } from '../../modeldata/reader/ModelDataReader.ts';
import { KernelCommands } from '../session/hub/KernelCommand.ts';
import { kernel } from '../session/hub/kernel.ts';
import { runningCommand } from './runningCommand.ts';

/**
 * Changes that the user has made but that aren't with the kernel yet. Undo takes these back before the document's
 * last one.
 */
export const undoFirst = new Set<() => boolean>();
/** Makes such a change again, if it was the last thing that the user took back. */
export const redoFirst = new Set<() => boolean>();

type Way = 'undo' | 'redo';

/** A step of the user that takes the kernel two, such as a shape and what holds it together. */
export interface DoubleStep {
  /** Only one of the two is done. */
  readonly isHalf: boolean;
  /** The second has only taken back the first, so undo and redo pass over both. */
  readonly isIdle?: true;
}

/** Undo and redo don't stop in the middle of these. */
export const doubleSteps = new Set<DoubleStep>();

/**
 * Takes back the last step of the running command or, when it has none, the last change of the document; or makes it
 * again. In a sketch that concerns this user alone.
 */
export async function changeHistory(way: Way): Promise<void> {
  if (runningCommand[way]()) return;
  if ([...(way === 'undo' ? undoFirst : redoFirst)].some(go => go())) return;
  if (!runningCommand.outlivesHistory) runningCommand.end();
  await goStep(way);
}

/** Goes a step through the changes that the kernel has made. */
export async function goStep(way: Way): Promise<void> {
  // A step that was half done before was taken apart by the user himself. Only an idle one is passed over all the same.
  const before = [...doubleSteps].map(step => ({ step, wasHalf: step.isHalf }));
  const isBetween = () =>
    before.some(({ step, wasHalf }) => (wasHalf ? step.isIdle && !step.isHalf : step.isHalf));
  const Commands = KernelCommands[way]();
  const { outcome, reply, isShared } = await kernel.ask('history', Commands);
  if (outcome === 'accepted' && isBetween()) return goStep(way);
  if (outcome !== 'accepted' || !isShared || isInSketch(reply)) return;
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
