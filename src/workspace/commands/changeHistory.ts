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

/**
 * For changes that take the kernel two steps, such as a shape and what holds it together. Each function is
 * called before an undo or a redo. What it returns is called afterwards and tells whether only one of the two steps was
 * taken: then the other follows.
 */
export const halfSteps = new Set<(way: Way) => () => boolean>();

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
  const checks = [...halfSteps].map(begin => begin(way));
  const Commands = KernelCommands[way]();
  const { outcome, reply, isShared } = await kernel.ask('history', Commands);
  if (outcome === 'accepted' && checks.some(isHalf => isHalf())) return goStep(way);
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
